#pragma once

#include "Core/Windows/LayoutItem.h"

#include <functional>

namespace Core::Windows {

/// How a child window stands in the room that it gets: it fills it, or any of these.
enum LayoutAlignment : uint32_t {
    LayoutFill = 0,
    LayoutLimitWidth = 1, ///< at most the preferred width, at the left
    LayoutLimitHeight = 2 ///< at most the preferred height, in the middle
};

/// Puts a child window in its place. Without a window it is a spacer.
class LayoutWindowItem : public LayoutItem {
public:
    explicit LayoutWindowItem(const WindowHandle& child = {}, uint32_t alignment = LayoutFill)
        : child_(child), alignment_(alignment) {}

    /// Asked at each measuring, in place of the fixed size. For 96 DPI, too.
    void SetSizeFunction(std::function<Vector2i()> function) { sizeFunction_ = std::move(function); }

    void SetHidden(bool hidden) override;
    Vector2i GetPreferredSize(const WindowHandle& window) const override;
    void Place(const WindowHandle& window, Vector2i position, Vector2i size) override;

private:
    WindowHandle child_;
    uint32_t alignment_;
    std::function<Vector2i()> sizeFunction_;
};

} // namespace Core::Windows
