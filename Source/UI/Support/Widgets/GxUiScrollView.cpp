/*
 * Moves a content window behind a clipping viewport and keeps two scrollbars in step with both.
 * Another size of the view or of the content leads to PlaceBars, which decides on the bars, sizes
 * the viewport and ends in PlaceContent. The bars hold the scroll position as a fraction of the
 * surplus; PlaceContent turns it into pixels, and both the wheel and a dragged bar end up there.
 */
#include "UI/Support/Widgets/GxUiScrollView.h"

#include <algorithm>

namespace UI::Support {

using Core::Types::MakeRef;
using Core::Windows::Orientation;

/// Tells its view when it has another size.
class GxUiScrollView::ContentWindow : public GxUiWindow {
public:
    ContentWindow(GxUiWindow& viewport, GxUiScrollView& view) : GxUiWindow(viewport, Plain), view_(view) {}

    void SetBounds(const Rectangle& bounds) override {
        const Vector2i size{GetWidth(), GetHeight()};
        GxUiWindow::SetBounds(bounds);
        // PlaceContent moves the content through here as well. A mere move leaves the bars as they
        // are, so only another size has them placed anew.
        if (size != Vector2i{GetWidth(), GetHeight()})
            view_.PlaceBars();
    }

private:
    GxUiScrollView& view_;
};

// The viewport has to exist before the content, which is its child. The bars are children of the
// view itself, so the viewport doesn't clip them.
GxUiScrollView::GxUiScrollView(GxUiWindow& parent)
    : GxUiWindow(parent, Plain), viewport_(MakeRef<GxUiWindow>(*this, Clip)),
      content_(MakeRef<ContentWindow>(*viewport_, *this)),
      verticalBar_(new GxUiScrollbar(*this, Orientation::Vertical, *this)),
      horizontalBar_(new GxUiScrollbar(*this, Orientation::Horizontal, *this)) {}

int32_t GxUiScrollView::GetRequiredWidth(int32_t height) const {
    const bool needsBar = height < content_->GetHeight();
    return content_->GetWidth() + (needsBar ? verticalBar_->GetPreferredSize().x : 0);
}

void GxUiScrollView::SetBounds(const Rectangle& bounds) {
    GxUiWindow::SetBounds(bounds);
    PlaceBars();
}

/// A bar takes room, which may make the other one necessary.
void GxUiScrollView::PlaceBars() {
    const int32_t thickness = verticalBar_->GetPreferredSize().x;
    const int32_t width = content_->GetWidth();
    const int32_t height = content_->GetHeight();
    bool isTall = height > GetHeight();
    const bool isWide = width > GetWidth() - (isTall ? thickness : 0);
    // With a view of 100 by 100, bars of 10 and a content of 105 by 95, the height fits at first.
    // The width doesn't, and its bar leaves a height of 90, so both bars are needed. isWide needs
    // no second look, as isTall can only become true here when isWide already is.
    isTall = height > GetHeight() - (isWide ? thickness : 0);
    const Vector2i view{GetWidth() - (isTall ? thickness : 0), GetHeight() - (isWide ? thickness : 0)};
    viewport_->SetBounds(Rectangle::FromSize({0, 0}, view));

    const auto placeBar = [](GxUiScrollbar& bar, bool isNeeded, int32_t page, int32_t whole,
                             const Rectangle& bounds) {
        bar.SetVisible(isNeeded);
        bar.isEnabled = isNeeded;
        if (!isNeeded)
            return;
        bar.pageFraction = std::min(static_cast<float>(page) / static_cast<float>(whole), 1.0f);
        bar.SetBounds(bounds);
    };
    placeBar(*verticalBar_, isTall, view.y, height, Rectangle::FromSize({view.x, 0}, {thickness, view.y}));
    placeBar(*horizontalBar_, isWide, view.x, width, Rectangle::FromSize({0, view.y}, {view.x, thickness}));
    // Comes last, because the surplus depends on the viewport's new size.
    PlaceContent();
}

Vector2i GxUiScrollView::GetSurplus() const {
    return {std::max(content_->GetWidth() - viewport_->GetWidth(), 0),
            std::max(content_->GetHeight() - viewport_->GetHeight(), 0)};
}

void GxUiScrollView::PlaceContent() {
    const Vector2i surplus = GetSurplus();
    const auto shift = [](int32_t length, const GxUiScrollbar& bar) {
        // Half a pixel is added to round: a surplus of 200 at position 0.25 gives -50. Without a
        // surplus the result is 0, whatever position a hidden bar has kept.
        return -static_cast<int32_t>(static_cast<float>(length) * bar.position + 0.5f);
    };
    const Rectangle place =
        Rectangle::FromSize({shift(surplus.x, *horizontalBar_), shift(surplus.y, *verticalBar_)},
                            {content_->GetWidth(), content_->GetHeight()});
    if (place != content_->GetBounds())
        content_->SetBounds(place);
}

void GxUiScrollView::OnScrollbarMoved(GxUiScrollbar&) {
    PlaceContent();
}

/// Content that fits has nowhere to go.
bool GxUiScrollView::OnMouse(MouseKind kind, Vector2i, Vector2f wheel, uint32_t) {
    if (kind != MouseKind::Wheel)
        return false;
    const auto surplus = static_cast<float>(GetSurplus().y);
    const float top = static_cast<float>(content_->GetBounds().top) + 10 * wheel.y * GetSpace().GetScale();
    // Turns pixels back into a fraction: at scale 1, a top of -50 and a wheel of -3 give -80,
    // which for a surplus of 200 is 0.4. Content that fits would mean a division by zero.
    verticalBar_->position = surplus > 0 ? std::clamp(-top / surplus, 0.0f, 1.0f) : 0;
    PlaceContent();
    return true;
}

} // namespace UI::Support
