#pragma once

#include "Platform/Windows/MenuView.h"

namespace Platform::Windows {

/// A column of items in a window of its own: tick, text, key name, arrow of a submenu. Where the monitor is
/// too low for it, strips with arrows at both ends scroll it.
class MenuPopup : public MenuView {
public:
    /// Stands at the left bottom of `beside`, or above it; at its right or left when `isSubmenu`.
    MenuPopup(Handle owner, std::shared_ptr<const Menu> menu, const Rect& beside, bool isSubmenu);
    ~MenuPopup() override;

    Handle GetWindow() const override { return window_; }
    std::vector<Rect> Places() const override;
    Rect Visible() const override;
    void Select(int index) override; ///< and brings it into view

    int ScrollAt(Point screen) const; ///< -1 or 1 over a strip that has more to show, else 0
    void Scroll(int rows);

private:
    struct Columns {
        int text = 0;
        int keys = 0;
    };

    int Scale(int length) const;
    int RowHeight() const;
    int ContentHeight() const;
    int Border() const;
    int MostOffset() const { return std::max(ContentHeight() - Visible().Height(), 0); }
    Columns MeasureColumns() const;
    Rect ChoosePlace(const Rect& beside, bool isSubmenu) const;

    void Paint(Drawing::Canvas& canvas) const;
    void PaintItem(Drawing::Canvas& canvas, const Menu::Item& item, const Rect& row, bool isSelected) const;
    void PaintStrips(Drawing::Canvas& canvas) const;

    Handle window_ = 0;
    bool isScrolling_ = false;
    int offset_ = 0; ///< what has been scrolled away at the top, in pixels
};

} // namespace Platform::Windows
