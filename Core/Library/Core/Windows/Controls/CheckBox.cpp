/*
 * Wraps the platform's check box in a window object. The state lives only in the native control,
 * which is asked each time, so no copy can get out of step.
 */
#include "Core/Windows/Controls/CheckBox.h"

#include "Core/Windows/Controls/ControlText.h"
#include "Core/Windows/Window.h"
#include "Platform/Controls/CheckBox.h"

namespace Core::Windows::Controls {

namespace Native = Platform::Controls::CheckBox;

CheckBox* CheckBox::Create(const WindowHandle& parent, const Types::String& caption, uint32_t id) {
    const Window* const window = GetWindowObject(parent);
    // Determined once, at creation. A parent without a window object counts as having no window
    // background.
    const bool hasBackground = window && window->GetFlags() & WindowFlags::WindowBackground;
    return Wrap(std::make_unique<CheckBox>(hasBackground),
                Native::Create(parent.GetHandle(), caption.ToStdString(), id));
}

void CheckBox::SetChecked(bool checked) {
    Native::SetChecked(handle_, checked);
}

bool CheckBox::IsChecked() const {
    return Native::IsChecked(handle_);
}

Vector2i CheckBox::GetPreferredSize() const {
    return ToLayoutSize(*this, Native::GetIdealSize(handle_));
}

void CheckBox::ChooseColors(Canvas& canvas) const {
    // Otherwise the canvas keeps the background it came with.
    if (hasWindowBackground_)
        canvas.SetBackground(Theme::Window);
}

} // namespace Core::Windows::Controls
