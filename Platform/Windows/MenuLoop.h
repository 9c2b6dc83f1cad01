#pragma once

#include "Platform/Windows/MenuBarView.h"
#include "Platform/Windows/MenuPopup.h"

namespace Platform::Windows {

/// Takes all input while a menu is open. A press outside closes the menu and reaches nobody, its release
/// neither. When no list is open, it reaches what lies there, and so do the wheel and shortcuts.
class MenuLoop {
public:
    MenuLoop(Handle owner, MenuBarView* bar) : owner_(owner), bar_(bar) {}

    MenuChoice RunBar(int opened); ///< by the pointer
    MenuChoice RunBar(Key key);    ///< a letter opens its menu
    MenuChoice RunPopup(std::shared_ptr<const Menu> menu, Point screen);

private:
    MenuChoice Run(Handle capture);
    bool IsDone() const;
    void Close(); ///< without a choice

    void Open(MenuView& from, int index, bool isByKey);
    void OpenOfBar(int index, bool isByKey);
    void CloseBehind(const MenuView& view); ///< the submenus that were opened from it
    void Activate(MenuView& view, bool isByKey);

    bool Take(const Message& message);
    void TakeMove(const Message& message);
    void TakePress(const Message& message);
    void PassOn(Handle window, Message message);
    void TakeRelease(const Message& message);
    void TakeTimer();
    void TakeKey(const Message& message);
    void TakeLetter(const Message& message);
    bool ChooseLetter(char32_t letter);
    void MoveSideways(int by);

    MenuView* ViewAt(Point screen) const;
    MenuView& Top() const;

    Handle owner_;
    MenuBarView* bar_;
    std::vector<std::unique_ptr<MenuPopup>> popups_; ///< each opened from the one before
    Handle capture_ = 0;
    Handle active_ = 0; ///< the active window when it began: the menu closes when it changes
    int dpi_ = 96;

    Point pointer_;
    bool hasMoved_ = false; ///< or was pressed: so a release means the item under it
    bool isPressed_ = false;
    bool isClosed_ = false;
    MenuChoice choice_;
};

} // namespace Platform::Windows
