#include "Core/Windows/Controls/TabWindow.h"

#include "Platform/Controls/Tabs.h"

namespace Core::Windows::Controls {

namespace Native = Platform::Controls::Tabs;

TabWindow* TabWindow::Create(const WindowHandle& parent) {
    return Window::Create(std::make_unique<TabWindow>(), parent, U"",
                          WindowFlags::Child | WindowFlags::Plain);
}

WindowHandle TabWindow::MakeControl() {
    return Native::Create(handle_);
}

bool TabWindow::AddTab(const WindowHandle& page, const Types::String& title) {
    const int index = static_cast<int>(pages_.size());
    if (Native::Insert(GetControl().GetHandle(), index, title.ToStdString()) < 0)
        return false;
    pages_.push_back(page);
    page.Show(current_ < 0);
    if (current_ < 0)
        current_ = 0;
    PlacePages(); // one more tab may need one more line
    return true;
}

void TabWindow::SelectTab(int32_t index) {
    if (index < 0 || index >= static_cast<int32_t>(pages_.size()))
        return;
    Native::Select(GetControl().GetHandle(), index);
    ShowPage(index);
}

void TabWindow::ShowPage(int32_t index) {
    if (index < 0 || index == current_)
        return;
    pages_[static_cast<size_t>(current_)].Show(false);
    current_ = index;
    pages_[static_cast<size_t>(current_)].Show();
}

void TabWindow::PlacePages() {
    const Vector2i size = GetContentSize();
    const auto place = Native::GetPagePlace(GetControl().GetHandle(), {0, 0, size.x, size.y});
    for (const WindowHandle& page : pages_)
        page.Move({place.left, place.top}, {place.Width(), place.Height()});
}

void TabWindow::OnSize(Event& event, uint32_t width, uint32_t height) {
    ControlHost::OnSize(event, width, height);
    PlacePages();
}

void TabWindow::OnCommand(Event&, const WindowHandle& sender, uint32_t, uint32_t) {
    if (sender == GetControl())
        ShowPage(Native::GetSelection(sender.GetHandle()));
}

} // namespace Core::Windows::Controls
