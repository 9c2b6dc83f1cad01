#pragma once

#include "Core/Windows/Orientation.h"
#include "UI/Support/Widgets/GxUiWindow.h"

#include <vector>

namespace UI::Support {

using Core::Windows::Orientation;

/// Places the children of a widget in a row or in a column. Each gets its preferred length and its share of
/// the rest; where room is short, all shrink alike. Invisible ones take no room. Lengths are for 96 DPI.
class GxUiLayout : public Core::ReferenceCounted {
public:
    GxUiLayout(GxUiSpace& space, Orientation orientation) : space_(&space), orientation_(orientation) {}

    // The shares of the rest are to each other as the numbers `stretch` are; 0 gets none.

    /// The widget is only known. When it dies, it leaves its parent's layout by itself.
    void AddWindow(GxUiWindow& window, int32_t stretch = 0);
    void AddLayout(Ref<GxUiLayout> layout, int32_t stretch = 0);
    void AddSpacing(int32_t length, int32_t stretch = 0);
    /// Also from the layouts in this one.
    void RemoveWindowItem(const GxUiWindow& window);

    /// In pixels.
    Vector2i GetPreferredSize() const;
    /// In the widget that has the layout.
    void Arrange(const Rectangle& rectangle);

    int32_t margin = 0;  ///< on all four sides
    int32_t spacing = 0; ///< between visible items
    int32_t minimumWidth = 0;
    int32_t minimumHeight = 0;

private:
    /// A widget, a layout, or just room.
    struct Item {
        GxUiWindow* window = nullptr;
        Ref<GxUiLayout> layout;
        int32_t length = 0;
        int32_t stretch = 0;

        bool IsVisible() const { return !window || window->IsVisible(); }
    };

    Vector2i GetPreferredSize(const Item& item) const;
    int32_t& Along(Vector2i& size) const { return orientation_ == Orientation::Vertical ? size.y : size.x; }
    int32_t& Across(Vector2i& size) const { return orientation_ == Orientation::Vertical ? size.x : size.y; }

    const Ref<GxUiSpace> space_;
    const Orientation orientation_;
    std::vector<Item> items_;
};

} // namespace UI::Support
