#pragma once

#include "Core/Windows/WindowHandle.h"

#include <memory>

namespace Core::Windows {

class DragAndDrop;

/// What a target answers to a drag over it. "Once": it is asked again only after the pointer was elsewhere.
struct DropEffect {
    enum : int32_t {
        RefuseOnce = 0,
        Refuse = 1,
        AcceptOnce = 2,
        AcceptSecondOnce = 3, ///< with the other cursor
        Accept = 4,
        AcceptSecond = 5
    };
};

/// A window or control as the source and as a target of drags. Points are in its client area; modifiers are
/// those of Platform/Windows/Display.h.
class DragAndDropWindow {
public:
    DragAndDropWindow();
    DragAndDropWindow(const DragAndDropWindow&) = delete;
    DragAndDropWindow& operator=(const DragAndDropWindow&) = delete;
    virtual ~DragAndDropWindow();

    virtual WindowHandle GetWindowHandle() const = 0;
    virtual int32_t OnDragHover(DragAndDrop& /*drag*/, Vector2i /*point*/, uint32_t /*modifiers*/) {
        return DropEffect::RefuseOnce;
    }
    virtual void OnDrop(DragAndDrop& /*drag*/, Vector2i /*point*/, uint32_t /*modifiers*/) {}
    virtual void OnDragLeave() {}

    /// From now on the drag gets the pointer and the keys of this window, until the left button is released.
    /// Nothing while another one runs.
    void StartDrag(std::unique_ptr<DragAndDrop> drag);
    bool IsDragging() const { return drag_ != nullptr; }

protected:
    /// What belongs to a drag, as source or as target. False: the window goes on with the message.
    bool HandleDrag(const Message& message, intptr_t& answer);

private:
    bool ContinueDrag(const Message& message);

    std::shared_ptr<DragAndDrop> drag_; ///< that began here
};

} // namespace Core::Windows
