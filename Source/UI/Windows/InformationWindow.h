#pragma once

#include "Core/Windows/Window.h"

namespace UI::Windows {

/// A small sheet with some lines of text beside a button. A click on it, or anywhere else, closes it, and
/// so does Escape.
class InformationWindow : public Core::Windows::Window {
public:
    using String = Core::Types::String;
    using Vector2i = Core::Windows::Vector2i;
    using Vector2f = Core::Windows::Vector2f;

    /// Below the corner, and always whole on the screen. It belongs to the owner, and has the focus.
    static Core::Windows::WindowHandle Open(const Core::Windows::WindowHandle& owner, const String& text,
                                            Vector2i leftBottom);

    explicit InformationWindow(String text) : text_(std::move(text)) {}

    void OnFocusChanged(Event& event) override;
    void OnKey(Event& event, uint32_t keyCode, bool pressed, uint32_t modifiers) override;
    void OnMouse(Event& event, MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;
    void OnPaint(Event& event, Core::Windows::PaintContext& context) override;

private:
    const String text_;
};

} // namespace UI::Windows
