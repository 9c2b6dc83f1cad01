#pragma once

#include "Core/Destructable.h"
#include "Core/Windows/DragAndDropWindow.h"
#include "Platform/Windows/Display.h"

#include <cstdint>

namespace Core::Windows {

/// Something that the user drags from one of the program's windows to another. Subclasses carry it.
///
/// The window in which it began holds it (`DragAndDropWindow::StartDrag`) until the left button is released
/// or Escape is pressed.
class DragAndDrop : public Destructable {
public:
    class DropHandler {
    public:
        virtual void OnDropped(DragAndDrop& /*drag*/) {}
        virtual void OnDragEnded(DragAndDrop& /*drag*/) {} ///< dropped or not

    protected:
        ~DropHandler() = default;
    };

    /// Targets test the kind before they accept.
    explicit DragAndDrop(uint32_t kind) : kind_(kind) {}

    uint32_t GetKind() const { return kind_; }
    WindowHandle GetSource() const { return source_; }
    void SetDropHandler(DropHandler* handler) { handler_ = handler; }

    // For the window that holds it.

    void Start(const WindowHandle& source);
    /// Asks what is under the pointer now, and shows the answer as the cursor.
    void Track();
    void Finish(); ///< drops it where it is accepted
    void Cancel();

private:
    int32_t AskUnderPointer();
    intptr_t SendToTarget(uint32_t code);
    void LeaveTarget();
    void ShowCursor() const;
    void End();

    bool IsAccepted() const {
        return effect_ >= DropEffect::AcceptOnce && effect_ <= DropEffect::AcceptSecond;
    }

    uint32_t kind_;
    DropHandler* handler_ = nullptr;
    WindowHandle source_; ///< null before it begins and after it has ended
    WindowHandle target_; ///< the window that was asked last
    int32_t effect_ = DropEffect::Refuse;
};

} // namespace Core::Windows
