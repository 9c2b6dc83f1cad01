#pragma once

#include "Platform/Windows/Menu.h"

namespace Platform::Windows {

/// A menu on the screen, as a bar or as a popup. One of its items may be selected; -1 is none.
class MenuView {
public:
    explicit MenuView(std::shared_ptr<const Menu> menu) : menu_(std::move(menu)) {}
    virtual ~MenuView() = default;
    MenuView(const MenuView&) = delete;
    MenuView& operator=(const MenuView&) = delete;

    const Menu& GetMenu() const { return *menu_; }
    const Menu::Item* GetItem(int index) const; ///< null when there is none

    virtual Handle GetWindow() const = 0;
    virtual std::vector<Rect> Places() const = 0; ///< of the items, in the window's coordinates
    /// Where items can be seen and pointed at.
    virtual Rect Visible() const;

    int ItemAt(Point screen) const; ///< separators are none
    int Selected() const { return selected_; }
    virtual void Select(int index);
    void Step(int from, int by); ///< to the next item that is no separator, round and round
    /// The next item that begins with the letter; `isOnly`: there is no other.
    int FindLetter(char32_t letter, bool& isOnly) const;

private:
    std::shared_ptr<const Menu> menu_;
    int selected_ = -1;
};

} // namespace Platform::Windows
