#pragma once

#include "UI/Support/Widgets/GxUiWindow.h"
#include "UI/Windows/Universes/UniverseView.h"

namespace UI::Windows {

/// What fills a view in one of its modes. It is as high as it needs to be, and the view shows a part of it.
class UniverseView::Page : public Support::GxUiWindow {
public:
    Page(Support::GxUiSpace& space, UniverseViewState& state) : GxUiWindow(space), state_(state) {}

    /// Shows the present devices in a view of this width. Returns the height.
    virtual int32_t Arrange(int32_t width) = 0;
    /// The levels are new, or the user may set them now, or no longer.
    virtual void FollowLevels() {}

    void SetBounds(const Support::Rectangle& bounds) override;

protected:
    /// The place on the page lies in the part that the view shows.
    bool IsInSight(const Support::Rectangle& place) const;

    UniverseViewState& state_;
    std::vector<Ref<GxUiWindow>> parts_; ///< What can be clicked.
};

} // namespace UI::Windows
