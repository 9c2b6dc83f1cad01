#include "Platform/Controls/PushButton.h"

#include "Platform/Drawing/Theme.h"

namespace Platform::Controls {

namespace {

namespace Theme = Drawing::Theme;

constexpr uint32_t ConfirmId = 1;

struct Look {
    Color face = Theme::Window;
    Color edge = Theme::Border;
    Color text = Theme::Text;
};

Look ChooseLook(bool isEnabled, bool isDefault, bool isPressed, bool isUnderPointer) {
    if (!isEnabled) {
        return {Theme::DisabledFace, Theme::Line, Theme::DisabledText};
    }
    if (isDefault) {
        return {Theme::Highlight, Theme::Highlight, Theme::HighlightText};
    }
    if (isPressed) {
        return {Theme::Pressed, Theme::Border, Theme::Text};
    }
    return {isUnderPointer ? Theme::Hover : Theme::Window, Theme::Border, Theme::Text};
}

} // namespace

Handle PushButton::Create(Handle parent, std::string caption, uint32_t id) {
    Windows::WindowRequest request;
    request.parent = parent;
    request.text = std::move(caption);
    request.id = id;
    request.tabStop = true;
    return Control::Create(std::make_shared<PushButton>(), std::move(request));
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
    if (HasFocus()) {
        return true;
    }
    const Handle focus = Windows::Focus();
    const bool isOther = Windows::Root(focus) == Windows::Root(Window()) &&
                         Windows::Send(focus, Code::KeysWanted) & Windows::IsPushButton;
    return Windows::Id(Window()) == ConfirmId && !isOther;
}

void PushButton::RepaintDefault() const {
    Windows::Invalidate(Windows::ChildWithId(Windows::Root(Window()), ConfirmId));
}

void PushButton::Paint(Canvas& canvas) {
    const Look look = ChooseLook(IsEnabled(), IsDefault(), IsDown(), IsUnderPointer());
    const Rect client = Client();
    const int dpi = canvas.Dpi();
    const int line = Theme::LineWidth(dpi);
    const int radius = Scale(Theme::ButtonRadius);
    FillFromParent(canvas, Code::LabelColors);
    canvas.FillRound(client, radius, look.face);
    canvas.FrameRound(client, radius, line, look.edge);
    if (HasFocus() && IsEnabled()) {
        canvas.FrameRound(client.Shrunk(2 * line), std::max(radius - 2 * line, 0), line, look.text);
    }
    canvas.SetTextColor(look.text);
    PaintContent(canvas, client.Shrunk(line));
}

void PushButton::PaintContent(Canvas& canvas, const Rect& inside) {
    PaintLine(canvas, Windows::Text(Window()), inside, Drawing::TextCentred);
}

} // namespace Platform::Controls
