#pragma once

#include "Platform/Windows/Window.h"

namespace Platform::Windows {

/// A menu as data. Bars and popups paint from it and don't change it. Its owner may, also while it is open;
/// the next painting shows it.
struct Menu {
    struct Item {
        std::string text; ///< "&" is an ordinary character
        std::string keys; ///< at the right: the key binding that does the same
        bool isSeparator = false;
        bool isEnabled = true;
        bool isChecked = false;
        uint32_t id = 0;
        void* pointer = nullptr;             ///< what the item stands for, as the program likes
        std::shared_ptr<const Menu> submenu; ///< null: the item can be chosen
    };

    std::vector<Item> items;
};

/// Makes a bar for SetMenuBar. The choice comes to the window as MenuChosen, after the menu is gone.
Handle CreateMenuBar(Handle window, std::shared_ptr<const Menu> menu);

struct MenuChoice {
    uint32_t id = 0;
    void* pointer = nullptr;

    bool operator==(const MenuChoice&) const = default;
};

/// Opens the menu with its top left at a place of the screen, or where there is room, and waits. Both values
/// are 0 when nothing was chosen.
MenuChoice ShowMenu(Handle owner, std::shared_ptr<const Menu> menu, Point screen);

} // namespace Platform::Windows
