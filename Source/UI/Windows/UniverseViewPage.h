#pragma once

#include "UI/Support/Widgets/GxUiWindow.h"
#include "UI/Windows/UniverseView.h"

namespace UI::Windows {

/// What fills a view in one of its modes. It is as high as it needs to be, and the view shows a part of it.
class UniverseView::Page : public Support::GxUiWindow {
public:
    Page(Support::GxUiSpace& space, UniverseViewState& state) : GxUiWindow(space), state_(state) {}

    /// Places everything for a view of this width. Returns the height.
    virtual int32_t Arrange(int32_t width) = 0;

protected:
    /// The place on the page lies in the part that the view shows.
    bool IsInSight(const Support::Rectangle& place) const {
        const int32_t top = place.top + GetBounds().top;
        return top < state_.viewHeight && top + place.GetHeight() > 0;
    }

    UniverseViewState& state_;
};

} // namespace UI::Windows
