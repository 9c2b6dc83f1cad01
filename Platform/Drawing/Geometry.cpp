/*
 * Keeps a set of pixels as rectangles that share none. Both ways to change the set rest on
 * Rect::Cut: Remove splits whatever the given rectangle meets, and Add first removes the new area
 * and then appends it whole, so no overlap can arise.
 */
#include "Platform/Drawing/Geometry.h"

#include <algorithm>

namespace Platform::Drawing {

namespace {

/// Beyond this, one rectangle around everything is cheaper to paint than its parts.
constexpr size_t MostRects = 32;

} // namespace

Rect Rect::Cut(const Rect& other) const {
    const Rect both{std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
                    std::min(bottom, other.bottom)};
    return both.IsEmpty() ? Rect{} : both;
}

void Region::Add(const Rect& rect) {
    if (rect.IsEmpty())
        return;
    Remove(rect);
    rects_.push_back(rect);
    // The 33rd rectangle folds the set into its bounds, which may take in pixels that nobody
    // added.
    if (rects_.size() > MostRects)
        rects_ = {Bounds()};
}

void Region::Remove(const Rect& rect) {
    std::vector<Rect> rest;
    for (const Rect& old : rects_) {
        const Rect cut = old.Cut(rect);
        if (cut.IsEmpty()) {
            rest.push_back(old);
            continue;
        }
        // Full-width strips above and below, and what is left beside the hole. {0,0,10,10} without
        // {2,3,5,6} gives {0,0,10,3}, {0,3,2,6}, {5,3,10,6} and {0,6,10,10}; strips without area
        // are dropped.
        const Rect parts[] = {{old.left, old.top, old.right, cut.top},
                              {old.left, cut.top, cut.left, cut.bottom},
                              {cut.right, cut.top, old.right, cut.bottom},
                              {old.left, cut.bottom, old.right, old.bottom}};
        std::copy_if(std::begin(parts), std::end(parts), std::back_inserter(rest),
                     [](const Rect& part) { return !part.IsEmpty(); });
    }
    rects_ = std::move(rest);
}

Rect Region::Bounds() const {
    if (rects_.empty())
        return {};
    Rect bounds = rects_.front();
    for (const Rect& rect : rects_) {
        bounds = {std::min(bounds.left, rect.left), std::min(bounds.top, rect.top),
                  std::max(bounds.right, rect.right), std::max(bounds.bottom, rect.bottom)};
    }
    return bounds;
}

} // namespace Platform::Drawing
