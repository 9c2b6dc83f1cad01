#include "Platform/Controls/Button.h"

#include "Platform/Drawing/Theme.h"

namespace Platform::Controls {

intptr_t Button::OnMessage(const Message& message) {
    switch (message.code) {
    case Code::Click:
        if (Windows::IsEnabled(Window()))
            Clicked();
        return 0;
    case Code::FocusLost:
        spaceHeld_ = false;
        break;
    case Code::KeyDown:
        if (message.key == Key::Space) {
            spaceHeld_ = true;
            Repaint();
            return 0;
        }
        break;
    case Code::KeyUp:
        if (message.key == Key::Space && spaceHeld_) {
            spaceHeld_ = false;
            Repaint();
            Clicked();
            return 0;
        }
        break;
    default:
        break;
    }
    return Control::OnMessage(message);
}

Color Button::FaceColor() const {
    namespace Theme = Drawing::Theme;
    return IsDown() ? Theme::Pressed : IsUnderPointer() ? Theme::Hover : Theme::Window;
}

} // namespace Platform::Controls
