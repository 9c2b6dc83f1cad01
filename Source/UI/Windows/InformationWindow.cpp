/*
 * Shows a text in a small window fitted to it until the user turns away. `Open` cuts and measures
 * the text, creates the window around it and gives it the focus. From then on the window ends
 * itself: the loss of the focus, Escape and a left click all lead to `Destroy`.
 */
#include "UI/Windows/InformationWindow.h"

#include "Core/Windows/KeyBinding.h"

#include <algorithm>

namespace UI::Windows {

using Core::Types::Composite::Rectangle;
using Core::Windows::WindowFlags;
using Core::Windows::WindowHandle;

namespace {

// For 96 DPI

constexpr uint32_t Margin = 3;
constexpr uint32_t WidestText = 480;
constexpr uint32_t Gap = 4; ///< to the button

constexpr uint32_t MostLetters = 5000; ///< as many as a screen holds

} // namespace

WindowHandle InformationWindow::Open(const WindowHandle& owner, const String& wholeText,
                                     Vector2i leftBottom) {
    const String text = wholeText.Substring(0, std::min(wholeText.GetLength(), MostLetters));
    const auto scale = [&owner](uint32_t length) {
        return static_cast<int32_t>(Core::Windows::ScaleValue(length, owner));
    };
    const auto font = Core::Windows::Font::System(static_cast<int>(owner.GetDpi()));
    // The text wraps at `WidestText`, scaled for the owner, and the window adds a margin on each
    // side. At 96 DPI a text of 200 by 30 gives a window of 206 by 36, placed 4 below the corner.
    const Vector2i size =
        Core::Windows::MeasureWrappedText(text, font, static_cast<float>(scale(WidestText)));
    InformationWindow* const window =
        Create(std::make_unique<InformationWindow>(text), owner, U"",
               WindowFlags::Plain | WindowFlags::TopMost | WindowFlags::NoDpiScaling, leftBottom.x,
               leftBottom.y + scale(Gap), size.x + 2 * scale(Margin), size.y + 2 * scale(Margin));
    if (!window)
        return {};
    window->Show();
    // Without the focus there would be no loss of it, and a click elsewhere would leave the window
    // open.
    window->SetFocus();
    return *window;
}

void InformationWindow::OnFocusChanged(Event&) {
    if (!HasFocus())
        Destroy();
}

/// Else it would be the selection that goes.
void InformationWindow::OnKey(Event& event, uint32_t keyCode, bool pressed, uint32_t) {
    event.handled = pressed && keyCode == Core::Windows::KeyCode::Escape;
    if (event.handled)
        Destroy();
}

void InformationWindow::OnMouse(Event& event, MouseKind kind, Vector2i, Vector2f, uint32_t) {
    event.handled = kind == MouseKind::LeftDown;
    if (event.handled)
        Destroy();
}

void InformationWindow::OnPaint(Event&, Core::Windows::PaintContext& context) {
    namespace Theme = Core::Windows::Theme;
    const Vector2i size = GetClientSize();
    const auto margin = static_cast<int32_t>(Core::Windows::ScaleValue(Margin, *this));
    const Rectangle client = Rectangle::FromSize({0, 0}, size);
    context.canvas.Fill(Core::Windows::ToRect(client), Theme::Window);
    context.canvas.SetTextColor(Theme::Text);
    // Taking the margin off again gives the measured size, so the lines break as they did in
    // `Open`.
    context.DrawText(text_, client.GetInner(margin), Core::Windows::TextAlignment::Left,
                     Core::Windows::TextMode::Wrapped);
}

} // namespace UI::Windows
