/*
 * Arranges items in a row or a column. Along and Across pick the coordinate, so one code serves
 * both directions. Preferred sizes are summed up from the items; Place goes the other way, takes
 * margins and gaps off the given size, has Distribute divide the rest and hands each item its
 * part. Hidden items count in neither.
 */
#include "Core/Windows/BoxLayout.h"

#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/PaintContext.h"
#include "Core/Windows/TableLayout.h"

#include <algorithm>
#include <numeric>

namespace Core::Windows {
namespace {

// One item along the box: least is its preferred length, a stretch of 0 fixes it there, and length
// is the result.
struct Share {
    int32_t least;
    int32_t stretch;
    int32_t length = 0;
};

int32_t Round(float length) {
    return static_cast<int32_t>(length + 0.5f);
}

// Multiplies as float, since the product of two lengths might not fit into 32 bits. The whole must
// not be 0; the callers see to that.
float GetPart(int32_t part, int32_t whole, int32_t length) {
    return static_cast<float>(part) * static_cast<float>(length) / static_cast<float>(whole);
}

/// Items that need more than their share keep what they need; the others make up for it.
void Stretch(std::vector<Share>& shares, int32_t length) {
    // With a length of 120 and items of least 20, 70 and 10 and stretch 0, 1 and 1, the fixed one
    // leaves 100, so the others first get 50 each. The second lacks 20 and is raised to 70; the
    // third makes up for it and ends at 30.
    int32_t stretch = 0;
    for (const Share& share : shares) {
        stretch += share.stretch;
        length -= share.stretch == 0 ? share.least : 0;
    }
    int32_t remaining = stretch;
    int32_t missing = 0;
    for (Share& share : shares) {
        share.length = share.stretch == 0 ? share.least : Round(GetPart(share.stretch, stretch, length));
        if (share.length >= share.least)
            continue;
        missing += share.least - share.length;
        // An item raised to its least length can't give anything, so its stretch no longer counts
        // when the missing length is divided.
        remaining -= share.stretch;
        share.length = share.least;
    }
    // Either nobody lacks anything or nobody is left to give; the latter would also divide by 0
    // below.
    if (missing == 0 || remaining == 0)
        return;
    // Fixed items and those just raised have exactly their least length and are passed over.
    for (Share& share : shares)
        if (share.length > share.least)
            share.length = std::max(share.length - Round(GetPart(share.stretch, remaining, missing)), 0);
}

// Where room is short, stretch is ignored and fixed items shrink too, in proportion to their
// preferred lengths: 30 and 60 in a length of 45 become 15 and 30.
void Distribute(std::vector<Share>& shares, int32_t length) {
    const int32_t needed = std::accumulate(shares.begin(), shares.end(), 0,
                                           [](int32_t sum, const Share& share) { return sum + share.least; });
    if (length >= needed)
        return Stretch(shares, length);
    for (Share& share : shares)
        share.length = Round(GetPart(share.least, needed, length));
}

} // namespace

BoxLayout::BoxLayout(Orientation orientation)
    : spacing(orientation == Orientation::Vertical ? 7 : 6),
      isUpright_(orientation == Orientation::Vertical) {}

LayoutWindowItem* BoxLayout::AddWindow(const WindowHandle& child, Vector2i preferredSize, Stretch stretch,
                                       uint32_t alignment) {
    auto* const item = Add(std::make_unique<LayoutWindowItem>(child, alignment));
    item->preferredSize = preferredSize;
    item->stretch = stretch;
    return item;
}

void BoxLayout::AddButtonPair(const Controls::PushButton& first, const Controls::PushButton& second) {
    // Without stretch the buttons don't grow; spare room goes to the items that have some.
    AddWindow(first, first.GetPreferredSize(), {0, 0});
    AddWindow(second, second.GetPreferredSize(), {0, 0});
}

BoxLayout* BoxLayout::AddBoxLayout(Orientation orientation) {
    auto* const box = Add(std::make_unique<BoxLayout>(orientation));
    // The outer box keeps the edge already; a second margin would indent the inner items.
    box->margin = 0;
    return box;
}

TableLayout* BoxLayout::AddTableLayout(uint32_t columns, uint32_t rows) {
    auto* const table = Add(std::make_unique<TableLayout>(columns, rows));
    table->margin = 0;
    return table;
}

LayoutWindowItem* BoxLayout::AddSpacer(Vector2i preferredSize, Stretch stretch) {
    // A spacer is a window item with an empty handle, so it is measured and placed like the
    // others.
    return AddWindow({}, preferredSize, stretch);
}

// Overwrites the state of every item: showing the box again also shows items that had been hidden
// one by one.
void BoxLayout::SetHidden(bool hidden) {
    LayoutItem::SetHidden(hidden);
    for (const auto& item : items_)
        item->SetHidden(hidden);
}

Vector2i BoxLayout::GetPreferredSize(const WindowHandle& window) const {
    if (IsHidden())
        return {};
    const std::vector<LayoutItem*> items = GetVisibleItems();
    Vector2i sum;
    // The count is made signed before the subtraction, so that no items give -1 and not a huge
    // number. An empty column without margin thus measures -7 at 96 DPI.
    Along(sum) = (static_cast<int32_t>(items.size()) - 1) * static_cast<int32_t>(ScaleValue(spacing, window));
    for (const LayoutItem* item : items) {
        Vector2i size = item->GetPreferredSize(window);
        Along(sum) += Along(size);
        Across(sum) = std::max(Across(sum), Across(size));
    }
    const auto margins = static_cast<int32_t>(2 * ScaleValue(margin, window));
    return {sum.x + margins, sum.y + margins};
}

void BoxLayout::Place(const WindowHandle& window, Vector2i position, Vector2i size) {
    const std::vector<LayoutItem*> items = GetVisibleItems();
    // Runs parallel to items: the share at an index belongs to the item at the same index.
    std::vector<Share> shares;
    for (const LayoutItem* item : items) {
        Vector2i preferred = item->GetPreferredSize(window);
        shares.push_back({Along(preferred), isUpright_ ? item->stretch.vertical : item->stretch.horizontal});
    }
    const auto edge = static_cast<int32_t>(ScaleValue(margin, window));
    const auto gap = static_cast<int32_t>(ScaleValue(spacing, window));
    const int32_t gaps = std::max(static_cast<int32_t>(items.size()) - 1, 0) * gap;
    // Margins and gaps may exceed the size; Distribute needs a length that isn't negative.
    Distribute(shares, std::max(Along(size) - 2 * edge - gaps, 0));

    Vector2i place{position.x + edge, position.y + edge};
    Vector2i room;
    Across(room) = std::max(Across(size) - 2 * edge, 0);
    for (size_t i = 0; i < items.size(); ++i) {
        Along(room) = shares[i].length;
        items[i]->Place(window, place, room);
        // An empty column of length -7 in another column adds -7 + 7, so the next item stands
        // where it would without it.
        Along(place) += shares[i].length + gap;
    }
}

// The pointers are borrowed; the items still belong to items_.
std::vector<LayoutItem*> BoxLayout::GetVisibleItems() const {
    std::vector<LayoutItem*> items;
    for (const auto& item : items_)
        if (!item->IsHidden())
            items.push_back(item.get());
    return items;
}

} // namespace Core::Windows
