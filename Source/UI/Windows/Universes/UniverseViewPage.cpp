/*
 * Moves a page within its view and hides those clickable parts that then lie wholly above or below
 * the visible height.
 */
#include "UI/Windows/Universes/UniverseViewPage.h"

namespace UI::Windows {

/// What the user can't see isn't drawn.
void UniverseView::Page::SetBounds(const Support::Rectangle& bounds) {
    GxUiWindow::SetBounds(bounds);
    for (const Ref<GxUiWindow>& part : parts_)
        part->SetVisible(IsInSight(part->GetBounds()));
}

bool UniverseView::Page::IsInSight(const Support::Rectangle& place) const {
    // Places count from the top of the page: one at 300 on a page whose top is -250 stands at 50
    // in the view.
    const int32_t top = place.top + GetBounds().top;
    return top < state_.viewHeight && top + place.GetHeight() > 0;
}

} // namespace UI::Windows
