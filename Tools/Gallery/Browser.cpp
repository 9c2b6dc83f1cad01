/*
 * Shows the gallery in one top-level window, with a strip of tabs, a button and the chosen page as
 * its children. Browse starts the window system, opens the browser and pumps messages until the
 * window is destroyed. A command from the tabs replaces only the page, while a change of dpi
 * rebuilds all the children; index_ carries the choice across both. The button opens the same page
 * a second time, in a modal dialog.
 */
#include "Gallery/Browser.h"

#include "Gallery/DrawnPage.h"
#include "Platform/Controls/Tabs.h"
#include "Platform/Drawing/Theme.h"
#include "Platform/Windows/X11Display.h"

#include <algorithm>
#include <cstdio>

namespace Gallery {

using namespace Platform;
using Drawing::Rect;
using Drawing::Size;
using Drawing::Theme::Scale;
using Windows::Code;
using Windows::Message;
using Windows::WindowRequest;
namespace Tabs = Controls::Tabs;

namespace {

constexpr int LeastWidth = 760;
// Holds the button, 100 wide, with a gap of 12 on either side.
constexpr int ButtonRoom = 124;

/// Pages may give their window a procedure of their own, so each one gets its own window.
Handle Add(const Page& page, Handle parent, int top) {
    const int dpi = Windows::GetDpi(parent);
    WindowRequest request;
    request.kind = WindowRequest::Kind::Child;
    request.parent = parent;
    request.position = {0, top};
    request.size = {Scale(page.size.width, dpi), Scale(page.size.height, dpi)};
    request.shown = true;
    request.program = RunButtons;
    const Handle window = Windows::Create(std::move(request));
    // A page without a fill function is a drawn one, and ShowDrawnPage then puts its own procedure
    // in the place of RunButtons.
    if (page.fill)
        page.fill(window);
    else
        ShowDrawnPage(page, window);
    return window;
}

class Browser {
public:
    bool Open(const Page& first);

private:
    void Build();
    void ShowPage(size_t index);
    void OpenAsDialog() const;
    int TabsHeight(int width) const;

    Handle window_ = 0;
    Handle tabs_ = 0;
    Handle button_ = 0;
    Handle page_ = 0;
    size_t index_ = 0;
};

bool Browser::Open(const Page& first) {
    if (!Windows::GetDisplay())
        return false;
    // The index is the distance from the start of the list, so first must be an element of Pages()
    // itself and not a copy.
    index_ = static_cast<size_t>(&first - Pages().data());
    WindowRequest request;
    request.text = "Gallery";
    // Only a placeholder: ShowPage, called through Build, gives the window its size before it is
    // shown.
    request.size = {1, 1};
    request.positioned = true;
    request.position = Windows::GetMonitorAt({}).work.Corner();
    request.program = [this](Handle window, const Message& message) -> intptr_t {
        if (message.code == Code::Destroy)
            Windows::PostQuit(0);
        // The buttons see each message first, and their answer is returned even when the page is
        // changed after it.
        const intptr_t answer = RunButtons(window, message);
        if (message.code == Code::DpiChanged)
            Build();
        else if (message.code == Code::Command && message.sender == tabs_)
            ShowPage(static_cast<size_t>(Tabs::GetSelection(tabs_)));
        return answer;
    };
    window_ = Windows::Create(std::move(request));
    Build();
    Windows::Show(window_, true);
    return true;
}

/// Everything anew, in the scale of now.
void Browser::Build() {
    for (const Handle child : Windows::GetChildren(window_))
        Windows::Destroy(child);
    tabs_ = Tabs::Create(window_);
    for (const Page& page : Pages())
        Tabs::Insert(tabs_, Tabs::Count(tabs_), page.name);
    Tabs::Select(tabs_, static_cast<int>(index_));
    button_ = AddButton(window_, "As dialog", {0, 0, 100, 25}, [this] { OpenAsDialog(); });
    ShowPage(index_);
}

int Browser::TabsHeight(int width) const {
    // Only the top of the place is used, so the height passed in just has to be large.
    return Tabs::GetPagePlace(tabs_, {0, 0, width, INT16_MAX}).top;
}

void Browser::ShowPage(size_t index) {
    index_ = index;
    Windows::Destroy(page_);
    const Page& page = Pages()[index];
    const int dpi = Windows::GetDpi(window_);
    const Size size{Scale(page.size.width, dpi), Scale(page.size.height, dpi)};
    // At 96 dpi a page 640 wide still gets a window of 760. The tabs then take 636, and the button
    // stands from 648 to 748.
    const int width = std::max(size.width, Scale(LeastWidth, dpi));
    const int tabsWidth = width - Scale(ButtonRoom, dpi);
    const int top = TabsHeight(tabsWidth);
    Windows::SetPlace(tabs_, {0, 0, tabsWidth, top});
    Windows::SetPlace(
        button_, Rect::At({tabsWidth + Scale(12, dpi), Scale(6, dpi)}, Windows::GetPlace(button_).Size()));

    page_ = Add(page, window_, top);
    Windows::SetPlace(window_, Rect::At(Windows::GetPlace(window_).Corner(), {width, top + size.height}));
    std::printf("page at %d, %d\n", 0, top);
    // Without the flush, a program reading this through a pipe would get the line late.
    std::fflush(stdout);
}

void Browser::OpenAsDialog() const {
    const Page& page = Pages()[index_];
    const int dpi = Windows::GetDpi(window_);
    WindowRequest request;
    request.parent = window_;
    request.text = page.name;
    request.size = {Scale(page.size.width, dpi), Scale(page.size.height, dpi)};
    request.sizable = false;
    request.modal = true;
    const Handle dialog = Windows::Create(std::move(request));
    Add(page, dialog, 0);
    RunModal(dialog);
}

} // namespace

int Browse(const Page& first) {
    const auto log = [](const std::string& text) { std::fprintf(stderr, "%s\n", text.c_str()); };
    Windows::Start(Windows::OpenX11Display(log));
    Browser browser;
    if (!browser.Open(first)) {
        std::fprintf(stderr, "There is no display.\n");
        return 1;
    }
    Message message;
    // Waits only when the queue is empty. Keys that move within a dialog are taken out before
    // dispatch; the quit posted on destruction ends the loop.
    while (message.code != Code::Quit)
        if (!Windows::NextMessage(message))
            Windows::WaitForMessages(-1);
        else if (!Windows::TranslateDialogKey(Windows::GetActive(), message))
            Windows::Dispatch(message);
    Windows::Stop();
    return 0;
}

} // namespace Gallery
