#pragma once

#include "Core/Windows/Controls/ControlHost.h"

#include <vector>

namespace Core::Windows::Controls {

/// Pages of which one is shown, with a tab for each.
class TabWindow : public ControlHost {
public:
    static TabWindow* Create(const WindowHandle& parent);

    /// The page is a child of this window. The first one is shown.
    bool AddTab(const WindowHandle& page, const Types::String& title);
    void SelectTab(int32_t index);
    int32_t GetSelectedTab() const { return current_; } ///< -1: there are none

    void OnSize(Event& event, uint32_t width, uint32_t height) override;
    void OnCommand(Event& event, const WindowHandle& sender, uint32_t notification, uint32_t id) override;

protected:
    WindowHandle MakeControl() override;

private:
    void PlacePages();
    void ShowPage(int32_t index);

    std::vector<WindowHandle> pages_;
    int32_t current_ = -1;
};

} // namespace Core::Windows::Controls
