#pragma once

#include "Core/Destructable.h"
#include "Core/Windows/WindowHandle.h"

namespace Core::Windows {

/// A part of the arrangement of a window: a box, a table, a child window or a space.
///
///     layout_.AddWindow(*field, {100, 24}, {1, 0});             // once, in lengths for 96 DPI
///     layout_.GetPreferredSize(*this);                          // pixels, in the scale of the window
///     layout_.Place(*this, {}, GetContentSize());               // from OnSize
class LayoutItem : public Destructable {
public:
    /// Shares of the room that is left over; 0 keeps the preferred length.
    struct Stretch {
        int32_t horizontal = 1;
        int32_t vertical = 1;
    };

    /// A hidden item takes no room and no spacing, and the windows in it are hidden.
    virtual void SetHidden(bool hidden) { isHidden_ = hidden; }
    bool IsHidden() const { return isHidden_; }

    virtual Vector2i GetPreferredSize(const WindowHandle& window) const;
    virtual void Place(const WindowHandle& window, Vector2i position, Vector2i size) = 0;

    Stretch stretch;
    Vector2i preferredSize;  ///< for 96 DPI. Boxes and tables measure what is in them instead
    uint32_t columnSpan = 1; ///< of a table's cell; it must not reach beyond the last column

private:
    bool isHidden_ = false;
};

} // namespace Core::Windows
