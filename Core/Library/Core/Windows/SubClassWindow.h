#pragma once

#include "Core/Types/String.h"
#include "Core/Windows/DragAndDropWindow.h"
#include "Core/Windows/PaintContext.h"

#include <memory>

namespace Core::Windows {

/// Stands for a native control (Platform/Controls): sees each of its messages first, and hands on what it
/// doesn't want.
///
///     auto button = std::make_unique<PushButton>();
///     return Wrap(std::move(button), Platform::Controls::PushButton::Create(parent.GetHandle(), ...));
///
/// The object belongs to the control and dies with it, but never while it handles a message.
class SubClassWindow : public WindowHandle, public DragAndDropWindow {
public:
    /// Null, and the object is gone, when the control is 0 because it couldn't be made.
    template <typename T>
    static T* Wrap(std::unique_ptr<T> window, Platform::Windows::Handle control) {
        T* const wrapper = window.get();
        return Attach(std::move(window), control) ? wrapper : nullptr;
    }

    /// Empty for a control without text.
    Types::String GetText() const;
    void SetText(const Types::String& text);

    /// The parent has prepared the canvas for this control's text. Sets what shall differ.
    virtual void ChooseColors(Canvas& /*canvas*/) const {}

    WindowHandle GetWindowHandle() const override { return *this; }

protected:
    /// The default is what the control does by itself.
    virtual intptr_t HandleMessage(const Message& message);

private:
    static bool Attach(std::shared_ptr<SubClassWindow> window, Platform::Windows::Handle control);
    intptr_t Receive(const Message& message);
};

/// The object of a control; null for other windows.
SubClassWindow* GetControlObject(const WindowHandle& control);

} // namespace Core::Windows
