#include "Core/Windows/Controls/WebBrowser.h"

#include "Core/Windows/Controls/HtmlPage.h"

#include <algorithm>

namespace Core::Windows::Controls {

namespace Native = Platform::Windows;
using Native::Code;
using Native::Key;

namespace {

constexpr int LineStep = 40; ///< for 96 DPI: of an arrow key, and of half a notch of the wheel

} // namespace

WebBrowser::WebBrowser() = default;
WebBrowser::~WebBrowser() = default;

void WebBrowser::Prepare(Native::WindowRequest& request) {
    request.scrollUpright = true;
    request.scrollLevel = true;
    request.tabStop = true;
}

bool WebBrowser::ShowHtml(const Types::String& html) {
    if (html.IsNull() || !Exists())
        return false;
    html_ = html.ToStdString();
    MakePage();
    ScrollTo(true, 0);
    ScrollTo(false, 0);
    return true;
}

void WebBrowser::MakePage() {
    page_ = std::make_unique<HtmlPage>(html_, static_cast<int>(GetDpi()));
    LayOut();
}

/// The upright bar takes room from the page. When the page fits only without it, it comes and stays.
void WebBrowser::LayOut() {
    if (!page_ || isLayingOut_)
        return;
    isLayingOut_ = true;
    for (int pass = 0; pass < 2; ++pass) {
        const Vector2i client = GetClientSize();
        const Platform::Drawing::Size size = page_->LayOut(client.x);
        for (const bool isUpright : {true, false}) {
            Native::ScrollRange range = Native::GetScroll(handle_, isUpright);
            range.maximum = (isUpright ? size.height : size.width) - 1;
            range.page = isUpright ? client.y : client.x;
            Native::SetScroll(handle_, isUpright, range);
        }
        if (GetClientSize() == client)
            break;
    }
    isLayingOut_ = false;
    Repaint();
}

void WebBrowser::ScrollTo(bool isUpright, int64_t position) {
    Native::ScrollRange range = Native::GetScroll(handle_, isUpright);
    range.position = static_cast<int>(std::clamp<int64_t>(position, 0, std::max(range.maximum, 0)));
    Native::SetScroll(handle_, isUpright, range);
    Repaint();
}

void WebBrowser::OnMouse(Event&, MouseKind kind, Vector2i, Vector2f wheel, uint32_t) {
    if (kind == MouseKind::LeftDown)
        SetFocus();
    else if (kind == MouseKind::Wheel)
        ScrollTo(true, Native::GetScroll(handle_, true).position -
                           Theme::Scale(static_cast<int>(wheel.y * LineStep), static_cast<int>(GetDpi())));
}

bool WebBrowser::PressKey(Key key) {
    const int line = Theme::Scale(LineStep, static_cast<int>(GetDpi()));
    const Native::ScrollRange upright = Native::GetScroll(handle_, true);
    const int page = std::max(upright.page - line, line);
    const auto scroll = [&](bool isUpright, int delta) {
        ScrollTo(isUpright, int64_t{Native::GetScroll(handle_, isUpright).position} + delta);
        return true;
    };
    switch (key) {
    case Key::Up:
        return scroll(true, -line);
    case Key::Down:
        return scroll(true, line);
    case Key::Left:
        return scroll(false, -line);
    case Key::Right:
        return scroll(false, line);
    case Key::PageUp:
        return scroll(true, -page);
    case Key::PageDown:
    case Key::Space:
        return scroll(true, page);
    case Key::Home:
        return scroll(true, -upright.position);
    case Key::End:
        return scroll(true, upright.maximum);
    default:
        return false;
    }
}

void WebBrowser::OnContextMenu(Event&, Vector2i) {
    if (handler_)
        handler_->OnContextMenuRequested(*this);
}

void WebBrowser::OnSize(Event&, uint32_t, uint32_t) {
    LayOut();
}

void WebBrowser::OnPaint(Event&, PaintContext& context) {
    const Vector2i size = GetClientSize();
    context.canvas.Fill({0, 0, size.x, size.y}, Theme::Window);
    if (page_)
        page_->Paint(context.canvas, {-Native::GetScroll(handle_, false).position,
                                      -Native::GetScroll(handle_, true).position});
}

intptr_t WebBrowser::DefaultProcedure(const Message& message) {
    switch (message.code) {
    case Code::KeysWanted:
        return Native::NeedsArrows;
    case Code::KeyDown:
        return PressKey(message.key) ? 0 : Window::DefaultProcedure(message);
    case Code::Scrolled:
        Repaint();
        return 0;
    case Code::Wheel:
        return 0; // nothing around the page turns with it
    case Code::DpiChangedBeforeParent:
        if (page_)
            MakePage();
        return Window::DefaultProcedure(message);
    default:
        return Window::DefaultProcedure(message);
    }
}

} // namespace Core::Windows::Controls
