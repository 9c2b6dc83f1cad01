#include "Core/Windows/Controls/Static.h"

#include "Core/Windows/Controls/ControlText.h"
#include "Core/Windows/Window.h"
#include "Platform/Controls/Label.h"

#include <algorithm>
#include <cmath>

namespace Core::Windows::Controls {

namespace Native = Platform::Windows;

Static* Static::Create(const WindowHandle& parent, const Types::String& text, uint32_t flags) {
    const Window* const window = GetWindowObject(parent);
    if (window && window->GetFlags() & WindowFlags::WindowBackground)
        flags |= WindowBackground;
    Static* const label =
        Wrap(std::make_unique<Static>(flags),
             Platform::Controls::Label::Create(parent.GetHandle(), text.ToStdString(), flags & AlignRight));
    if (label)
        label->SetSystemFont();
    return label;
}

void Static::SetTextColor(Platform::Drawing::Color color) {
    textColor_ = color;
    Repaint();
}

void Static::SetFontScale(float scale) {
    fontScale_ = scale;
    SetSystemFont();
}

void Static::SetSystemFont() {
    Font font = Font::System(static_cast<int>(GetDpi()), flags_ & Bold);
    font.height = static_cast<int>(std::lround(static_cast<float>(font.height) * fontScale_));
    Native::SetFont(handle_, font);
}

Vector2i Static::GetPreferredSize() const {
    const Types::String text = GetText();
    const Vector2i own = MeasureInOwnFont(*this, text);
    const Vector2i size = fontScale_ == 1 ? MeasureControlText(text, flags_ & Bold) : own;
    return {std::max(size.x + 2, own.x), size.y + 1};
}

void Static::ChooseColors(Canvas& canvas) const {
    if (flags_ & WindowBackground)
        canvas.SetBackground(Theme::Window);
    canvas.SetTextColor(textColor_);
}

intptr_t Static::HandleMessage(const Message& message) {
    if (message.code == Native::Code::DpiChangedBeforeParent)
        SetSystemFont();
    return SubClassWindow::HandleMessage(message);
}

} // namespace Core::Windows::Controls
