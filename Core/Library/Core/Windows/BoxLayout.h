#pragma once

#include "Core/Windows/LayoutWindowItem.h"
#include "Core/Windows/Orientation.h"

#include <memory>
#include <vector>

namespace Core::Windows {

namespace Controls {
class PushButton;
}
class TableLayout;

/// Items beside or below each other. Where room is short, all shrink alike.
class BoxLayout : public LayoutItem {
public:
    explicit BoxLayout(Orientation orientation);

    // What is added belongs to the box. Boxes and tables in a box have no margin.

    LayoutWindowItem* AddWindow(const WindowHandle& child, Vector2i preferredSize, Stretch stretch,
                                uint32_t alignment = LayoutFill);
    void AddButtonPair(const Controls::PushButton& first, const Controls::PushButton& second);
    BoxLayout* AddBoxLayout(Orientation orientation);
    TableLayout* AddTableLayout(uint32_t columns, uint32_t rows);
    LayoutWindowItem* AddSpacer(Vector2i preferredSize, Stretch stretch);
    template <typename T>
    T* Add(std::unique_ptr<T> item) {
        T* const added = item.get();
        items_.push_back(std::move(item));
        return added;
    }

    void SetHidden(bool hidden) override;
    /// A box without visible items measures minus one spacing: that cancels the gap before or after it.
    Vector2i GetPreferredSize(const WindowHandle& window) const override;
    void Place(const WindowHandle& window, Vector2i position, Vector2i size) override;

    // Lengths for 96 DPI
    uint32_t margin = 12; ///< on all four sides
    uint32_t spacing;     ///< between visible items: 6 in a row, 7 in a column

private:
    std::vector<LayoutItem*> GetVisibleItems() const;
    int32_t& Along(Vector2i& size) const { return isUpright_ ? size.y : size.x; }
    int32_t& Across(Vector2i& size) const { return isUpright_ ? size.x : size.y; }

    bool isUpright_;
    std::vector<std::unique_ptr<LayoutItem>> items_;
};

} // namespace Core::Windows
