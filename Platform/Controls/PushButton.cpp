/*
 * Draws a button whose look depends on its state and on which control has the focus. Without a
 * focused push button in the window, the one with ConfirmId is highlighted as the default; a
 * focused one takes that over. So each change of focus also repaints the ConfirmId button, and
 * Paint asks ChooseLook anew.
 */
#include "Platform/Controls/PushButton.h"

#include "Platform/Drawing/Theme.h"

namespace Platform::Controls {

namespace {

namespace Theme = Drawing::Theme;

constexpr uint32_t ConfirmId = 1;

/// A step from one colour towards another.
constexpr Color Mix(Color from, Color to, int percent) {
    Color mixed = 0;
    // Each byte is mixed by itself, with signed numbers as the step may go down: from 200 to 100
    // at 12 percent gives 188. The percentage must lie within 0 to 100, or a byte could spill into
    // its neighbour.
    for (const int shift : {0, 8, 16}) {
        const int first = from >> shift & 0xFF;
        const int second = to >> shift & 0xFF;
        mixed |= static_cast<Color>(first + (second - first) * percent / 100) << shift;
    }
    return mixed;
}

constexpr Color HighlightHover = Mix(Theme::Highlight, Theme::Window, 12);
constexpr Color HighlightPressed = Mix(Theme::Highlight, Theme::Window, 40);

} // namespace

Handle PushButton::Create(Handle parent, std::string caption, uint32_t id) {
    Windows::WindowRequest request;
    request.text = std::move(caption);
    return Control::Create(std::make_shared<PushButton>(), parent, id, std::move(request));
}

intptr_t PushButton::OnMessage(const Message& message) {
    switch (message.code) {
    case Code::KeysWanted:
        return Windows::IsPushButton;
    case Code::FocusGained:
    case Code::FocusLost:
        RepaintDefault();
        break;
    default:
        break;
    }
    return Button::OnMessage(message);
}

bool PushButton::IsDefault() const {
    if (HasFocus())
        return true;
    const Handle focus = Windows::GetFocus();
    // The focused control is asked only if it is in the same window; its answer to KeysWanted
    // tells whether it is a push button.
    const bool isOther = Windows::GetRoot(focus) == Windows::GetRoot(Window()) &&
                         Windows::Send(focus, Code::KeysWanted) & Windows::IsPushButton;
    return Windows::GetId(Window()) == ConfirmId && !isOther;
}

void PushButton::RepaintDefault() const {
    Windows::Invalidate(Windows::FindChild(Windows::GetRoot(Window()), ConfirmId));
}

PushButton::Look PushButton::ChooseLook() const {
    // Comes first, so that a disabled default button isn't highlighted.
    if (!IsEnabled())
        return {Theme::DisabledFace, Theme::Line, Theme::DisabledText};
    if (IsDefault()) {
        const Color face = IsDown() ? HighlightPressed : IsUnderPointer() ? HighlightHover : Theme::Highlight;
        return {face, face, Theme::HighlightText};
    }
    return {FaceColor(), Theme::Border, Theme::Text};
}

void PushButton::Paint(Canvas& canvas) {
    const Look look = ChooseLook();
    const Rect client = Client();
    const int line = Theme::LineWidth(canvas.Dpi());
    const int radius = Scale(Theme::ButtonRadius);
    // The round face leaves the corners open, so the parent's background goes beneath it.
    FillFromParent(canvas, Code::LabelColors);
    canvas.FillRound(client, radius, look.face);
    canvas.FrameRound(client, radius, look.edgeWidth * line, look.edge);
    // The ring's radius shrinks with its inset to stay parallel to the edge: a line of 1 and a
    // radius of 4 give 2.
    if (HasFocus() && IsEnabled() && look.text == Theme::HighlightText)
        canvas.FrameRound(client.Shrunk(2 * line), std::max(radius - 2 * line, 0), line, look.text);
    canvas.SetTextColor(look.text);
    PaintContent(canvas, client.Shrunk(line));
}

void PushButton::PaintContent(Canvas& canvas, const Rect& inside) {
    PaintLine(canvas, Windows::GetText(Window()), inside, Drawing::TextCentred);
}

} // namespace Platform::Controls
