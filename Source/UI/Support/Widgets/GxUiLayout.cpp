/*
 * Measures and places widgets, nested layouts and blank lengths one after another along an axis.
 * GetPreferredSize adds up the visible items along it and takes the largest across it. Arrange
 * starts from that size, shrinks the lengths if room is short, shares out what is left by stretch
 * and goes on into nested layouts. Along and Across pick the coordinate, so the same code serves
 * rows and columns.
 */
#include "UI/Support/Widgets/GxUiLayout.h"

#include <algorithm>

namespace UI::Support {

void GxUiLayout::AddWindow(GxUiWindow& window, int32_t stretch) {
    items_.push_back({.window = &window, .layout = nullptr, .stretch = stretch});
}

void GxUiLayout::AddLayout(Ref<GxUiLayout> layout, int32_t stretch) {
    items_.push_back({.layout = std::move(layout), .stretch = stretch});
}

void GxUiLayout::AddSpacing(int32_t length, int32_t stretch) {
    items_.push_back({.layout = nullptr, .length = length, .stretch = stretch});
}

void GxUiLayout::RemoveWindowItem(const GxUiWindow& window) {
    std::erase_if(items_, [&](const Item& item) { return item.window == &window; });
    for (const Item& item : items_)
        if (item.layout)
            item.layout->RemoveWindowItem(window);
}

Vector2i GxUiLayout::GetPreferredSize(const Item& item) const {
    if (item.window)
        return item.window->GetPreferredSize();
    if (item.layout)
        return item.layout->GetPreferredSize();
    Vector2i size;
    Along(size) = space_->Scale(item.length);
    return size;
}

Vector2i GxUiLayout::GetPreferredSize() const {
    const int32_t margins = space_->Scale(2 * margin);
    Vector2i sum;
    int32_t count = 0;
    for (const Item& item : items_) {
        if (!item.IsVisible())
            continue;
        Vector2i size = GetPreferredSize(item);
        Along(sum) += Along(size);
        Across(sum) = std::max(Across(sum), Across(size));
        ++count;
    }
    // Three visible items have two gaps; the maximum keeps an empty layout from getting a negative
    // one.
    Along(sum) += std::max(count - 1, 0) * space_->Scale(spacing);
    return {std::max(sum.x + margins, space_->Scale(minimumWidth)),
            std::max(sum.y + margins, space_->Scale(minimumHeight))};
}

void GxUiLayout::Arrange(const Rectangle& rectangle) {
    Vector2i room{rectangle.GetWidth(), rectangle.GetHeight()};
    Vector2i preferred = GetPreferredSize();
    // With room for 150 and a preferred length of 200 the factor is 0.75, so a length of 40
    // becomes 30.
    const float shrink = Along(room) < Along(preferred)
                             ? static_cast<float>(Along(room)) / static_cast<float>(Along(preferred))
                             : 1;
    const auto shorten = [shrink](int32_t length) {
        return static_cast<int32_t>(static_cast<float>(length) * shrink);
    };
    const int32_t rest = Along(room) - shorten(Along(preferred));
    int32_t stretch = 0;
    for (const Item& item : items_)
        stretch += item.IsVisible() ? item.stretch : 0;

    const int32_t edge = space_->Scale(margin);
    const int32_t gap = space_->Scale(shorten(spacing));
    Vector2i place{rectangle.left, rectangle.top};
    Along(place) += shorten(edge);
    // Only lengths along the axis shrink; across it the margin stays whole.
    Across(place) += edge;
    Vector2i size;
    Across(size) = std::max(Across(room) - 2 * edge, 0);
    for (size_t i = 0; i < items_.size(); ++i) { // widgets may change the list while they are placed
        // A copy, since a change of the list could move or destroy the entry while it is in use.
        // Its reference also keeps a nested layout alive meanwhile.
        const Item item = items_[i];
        if (!item.IsVisible())
            continue;
        Vector2i wanted = GetPreferredSize(item);
        // With a rest of 100, stretches of 1 and 3 get 25 and 75. The division rounds down, so
        // three equal ones get 33 each and a pixel stays free at the end. The test avoids dividing
        // by zero when nothing stretches.
        Along(size) = shorten(Along(wanted)) + (stretch != 0 ? rest * item.stretch / stretch : 0);
        if (item.window)
            item.window->SetBounds(Rectangle::FromSize(place, size));
        if (item.layout)
            item.layout->Arrange(Rectangle::FromSize(place, size));
        Along(place) += Along(size) + gap;
    }
}

} // namespace UI::Support
