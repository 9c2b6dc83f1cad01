/*
 * Gives an item's fixed size in pixels, or no size while it is hidden.
 */
#include "Core/Windows/LayoutItem.h"

#include "Core/Windows/PaintContext.h"

namespace Core::Windows {

Vector2i LayoutItem::GetPreferredSize(const WindowHandle& window) const {
    return isHidden_ ? Vector2i() : ScaleSize(preferredSize, window);
}

} // namespace Core::Windows
