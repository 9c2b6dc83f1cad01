#pragma once

#include "Core/Windows/Window.h"

#include <memory>

namespace Core::Windows::Controls {

class HtmlPage;
class WebBrowser;

class WebBrowserHandler {
public:
    virtual void OnContextMenuRequested(WebBrowser& browser) = 0;

protected:
    ~WebBrowserHandler() = default;
};

/// Shows a page that the program has made. It loads nothing, links do nothing, and there are no scripts.
///
///     auto browser = Window::Create(std::make_unique<WebBrowser>(), *this, U"", WindowFlags::Child);
///     browser->ShowHtml(text);
class WebBrowser : public Window {
public:
    WebBrowser();
    ~WebBrowser() override;

    /// False when there is no text or no window.
    bool ShowHtml(const Types::String& html);
    void SetHandler(WebBrowserHandler* handler) { handler_ = handler; }

    void OnMouse(Event& event, MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;
    void OnContextMenu(Event& event, Vector2i point) override;
    void OnSize(Event& event, uint32_t width, uint32_t height) override;
    void OnPaint(Event& event, PaintContext& context) override;
    intptr_t DefaultProcedure(const Message& message) override;

protected:
    void Prepare(Platform::Windows::WindowRequest& request) override;

private:
    void MakePage();
    void LayOut();
    bool PressKey(Platform::Windows::Key key);
    void ScrollTo(bool isUpright, int64_t position);

    WebBrowserHandler* handler_ = nullptr;
    std::string html_;
    std::unique_ptr<HtmlPage> page_;
    bool isLayingOut_ = false; ///< a scroll bar that comes or goes changes the size
};

} // namespace Core::Windows::Controls
