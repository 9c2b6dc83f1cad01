/*
 * Measures a child window and moves it into the room that a layout gives it.
 */
#include "Core/Windows/LayoutWindowItem.h"

#include "Core/Windows/PaintContext.h"

#include <algorithm>

namespace Core::Windows {

void LayoutWindowItem::SetHidden(bool hidden) {
    LayoutItem::SetHidden(hidden);
    child_.Show(!hidden);
}

Vector2i LayoutWindowItem::GetPreferredSize(const WindowHandle& window) const {
    if (sizeFunction_ && !IsHidden())
        return ScaleSize(sizeFunction_(), window);
    return LayoutItem::GetPreferredSize(window);
}

void LayoutWindowItem::Place(const WindowHandle&, Vector2i position, Vector2i size) {
    if (child_.IsNull())
        return;
    // A child that fills its room needs no measuring, as neither limit below applies to it.
    const Vector2i preferred = alignment_ == LayoutFill ? size : GetPreferredSize(child_);
    if (alignment_ & LayoutLimitWidth)
        size.x = std::min(size.x, preferred.x);
    if (alignment_ & LayoutLimitHeight && preferred.y < size.y) {
        // A child that prefers a height of 24 in a room of 40 moves down by 8.
        position.y += (size.y - preferred.y) / 2;
        size.y = preferred.y;
    }
    child_.Move(position, size);
}

} // namespace Core::Windows
