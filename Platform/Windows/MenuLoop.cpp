/*
 * Runs an open menu as a message loop of its own and returns what was chosen. RunPopup and the two
 * RunBar methods prepare the first view, then Run takes the capture and hands each message to Take
 * until IsDone. The open lists form a stack in popups_: keys go to the last one, the pointer to
 * the frontmost one under it, and the bar stands below them all. Activate stores the choice and
 * closes; every other way out leaves choice_ at zero. After Close the stack is empty, so handlers
 * check isClosed_ before they use Top.
 */
#include "Platform/Windows/MenuLoop.h"

#include <algorithm>
#include <ranges>

namespace Platform::Windows {

namespace {

// Timers of the window that has the pointer
constexpr uint32_t HoverTimer = 0xFFF1;
constexpr int HoverDelay = 200;
constexpr uint32_t ScrollTimer = 0xFFF2;
constexpr int ScrollPeriod = 60;

} // namespace

MenuChoice ShowMenu(Handle owner, std::shared_ptr<const Menu> menu, Point screen) {
    if (!GetDisplay() || !menu || menu->items.empty())
        return {};
    return MenuLoop(owner, nullptr).RunPopup(std::move(menu), screen);
}

MenuChoice MenuLoop::RunPopup(std::shared_ptr<const Menu> menu, Point screen) {
    // The empty rectangle stands for a point, which lets ChoosePlace use the whole height of the
    // screen.
    popups_.push_back(std::make_unique<MenuPopup>(owner_, std::move(menu), Rect::At(screen, {}), false));
    return Run(Exists(owner_) ? owner_ : popups_.front()->GetWindow());
}

MenuChoice MenuLoop::RunBar(int opened) {
    // The button that opened the list is still down. IsDone waits for its release, so that the
    // release is taken here too.
    isPressed_ = true;
    OpenOfBar(opened, false);
    return Run(bar_->GetWindow());
}

MenuChoice MenuLoop::RunBar(Key key) {
    bar_->Step(-1, 1);
    if (IsLetter(key))
        ChooseLetter(static_cast<char32_t>(key));
    return Run(bar_->GetWindow());
}

MenuChoice MenuLoop::Run(Handle capture) {
    capture_ = capture;
    // Capture, active window and DPI are noted for IsDone, which ends the loop when one of them
    // changes. The pointer's place is noted so that a move message without a real move does
    // nothing in TakeMove.
    active_ = GetActive();
    dpi_ = GetDpi(owner_);
    pointer_ = GetPointer();
    SetCapture(capture);
    SetCursor({});
    RunLoop([this] { return IsDone(); }, [this](const Message& message) { return Take(message); });
    // Needed when the loop ended by a disturbance, with lists still open. A choice already made
    // stays in choice_.
    Close();
    StopTimer(capture_, HoverTimer);
    StopTimer(capture_, ScrollTimer);
    // Another window may have taken the capture meanwhile, and then it keeps it.
    if (GetCapture() == capture_)
        ReleaseCapture();
    RefreshPointer();
    return choice_;
}

bool MenuLoop::IsDone() const {
    const bool isDisturbed = GetCapture() != capture_ || GetActive() != active_ || GetDpi(owner_) != dpi_;
    // A disturbance ends the loop at once, even with a button down; an ordinary close waits for
    // the release.
    return isDisturbed || (isClosed_ && !isPressed_);
}

void MenuLoop::Close() {
    isClosed_ = true;
    popups_.clear();
    if (bar_)
        bar_->Select(-1);
}

MenuView* MenuLoop::ViewAt(Point screen) const {
    // From the last opened to the first, because a submenu may overlap the list it came from.
    for (const auto& popup : popups_ | std::views::reverse)
        if (GetPlace(popup->GetWindow()).Contains(screen))
            return popup.get();
    return bar_ && bar_->ItemAt(screen) >= 0 ? bar_ : nullptr;
}

MenuView& MenuLoop::Top() const {
    // Without a bar there must be an open popup here. Escape therefore closes the whole menu
    // instead of removing its last list.
    return popups_.empty() ? static_cast<MenuView&>(*bar_) : *popups_.back();
}

void MenuLoop::CloseBehind(const MenuView& view) {
    // The bar is not in popups_, so passing it closes every list.
    while (!popups_.empty() && popups_.back().get() != &view)
        popups_.pop_back();
}

void MenuLoop::OpenOfBar(int index, bool isByKey) {
    bar_->Select(index);
    Open(*bar_, index, isByKey);
}

/// The submenu of an item, if it has one, in place of those that were open.
void MenuLoop::Open(MenuView& from, int index, bool isByKey) {
    const Menu::Item* item = from.GetItem(index);
    const Menu* submenu = item && item->isEnabled ? item->submenu.get() : nullptr;
    const auto isOpen = [&](const auto& popup) { return &popup->GetMenu() == submenu; };
    // This submenu is already open, as the address of its Menu shows. It stays as it is, with its
    // selection and whatever was opened from it.
    if (submenu && std::ranges::any_of(popups_, isOpen))
        return;
    // Comes before the check for a submenu, so that going to a plain item also closes the submenu
    // of its neighbour.
    CloseBehind(from);
    if (!submenu || submenu->items.empty())
        return;
    const Rect place = from.Places()[static_cast<size_t>(index)];
    const Rect onScreen = Rect::At(ToScreen(from.GetWindow(), place.Corner()), place.Size());
    // From the bar a list opens below or above its item, from a popup beside it.
    popups_.push_back(std::make_unique<MenuPopup>(owner_, item->submenu, onScreen, &from != bar_));
    if (isByKey)
        popups_.back()->Step(-1, 1);
}

/// The selected item was clicked, or Enter was pressed.
void MenuLoop::Activate(MenuView& view, bool isByKey) {
    const Menu::Item* item = view.GetItem(view.Selected());
    if (!item || !item->isEnabled)
        return;
    if (item->submenu) {
        Open(view, view.Selected(), isByKey);
        return;
    }
    // Copied before Close, which destroys the popups; after that a view that was a popup must not
    // be used.
    choice_ = {item->id, item->pointer};
    Close();
}

bool MenuLoop::Take(const Message& message) {
    switch (message.code) {
    case Code::PointerMoved:
        TakeMove(message);
        return true;
    case Code::LeftDown:
    case Code::LeftDoubleClick:
    case Code::MiddleDown:
    case Code::RightDown:
        TakePress(message);
        return true;
    case Code::LeftUp:
    case Code::MiddleUp:
    case Code::RightUp:
        TakeRelease(message);
        return true;
    case Code::Wheel:
        // With only the bar marked, the wheel goes to the window under the pointer. Otherwise it
        // scrolls the popup there by three rows, and is dropped over anything else.
        if (popups_.empty() && !isClosed_)
            PassOn(GetWindowAt(message.screen), message);
        else if (auto* popup = dynamic_cast<MenuPopup*>(ViewAt(message.screen)))
            popup->Scroll(message.wheel > 0 ? -3 : 3);
        return true;
    case Code::KeyDown:
        TakeKey(message);
        return true;
    case Code::KeyUp:
        return true;
    case Code::MenuKey:
        if (IsLetter(message.key))
            TakeLetter(message);
        else
            Close();
        return true;
    case Code::Timer:
        // Other timers are left alone, even those of the same window.
        if (message.window == capture_ && (message.id == HoverTimer || message.id == ScrollTimer)) {
            TakeTimer();
            return true;
        }
        return false;
    default:
        return false;
    }
}

void MenuLoop::TakeMove(const Message& message) {
    if (isClosed_ || std::exchange(pointer_, message.screen) == message.screen)
        return;
    hasMoved_ = true;
    MenuView* view = ViewAt(pointer_);
    if (!view) {
        // Off the menu a popup loses its selection, but the bar keeps its mark.
        if (Top().Selected() >= 0 && &Top() != bar_)
            Top().Select(-1);
        return;
    }
    const int item = view->ItemAt(pointer_);
    if (view == bar_) {
        // A move along the bar changes lists only when one is open; before that it just moves the
        // mark.
        if (item != bar_->Selected())
            popups_.empty() ? bar_->Select(item) : OpenOfBar(item, false);
        return;
    }
    if (item != view->Selected()) {
        view->Select(item);
        // The submenu waits for TakeTimer, so crossing other items on the way to an open submenu
        // doesn't close it at once.
        StartTimer(capture_, HoverTimer, HoverDelay);
    }
    if (static_cast<MenuPopup*>(view)->ScrollAt(pointer_) != 0)
        StartTimer(capture_, ScrollTimer, ScrollPeriod);
}

/// The pointer has rested on an item, or on the end of a long menu.
void MenuLoop::TakeTimer() {
    // Hovering counts once, while the scroll timer goes on until the pointer leaves the strip or
    // the end is reached.
    StopTimer(capture_, HoverTimer);
    auto* popup = dynamic_cast<MenuPopup*>(ViewAt(pointer_));
    if (isClosed_ || !popup) {
        StopTimer(capture_, ScrollTimer);
        return;
    }
    if (const int direction = popup->ScrollAt(pointer_)) {
        popup->Scroll(direction);
        return;
    }
    StopTimer(capture_, ScrollTimer);
    // Keys may have moved the selection since the timer began; then nothing opens.
    if (popup->ItemAt(pointer_) == popup->Selected() && popup->Selected() >= 0)
        Open(*popup, popup->Selected(), false);
}

void MenuLoop::TakePress(const Message& message) {
    MenuView* view = isClosed_ ? nullptr : ViewAt(message.screen);
    if (!view && !isClosed_ && popups_.empty()) {
        PassOn(GetWindowAt(message.screen), message);
        return;
    }
    // Also set when the press closes the menu, which keeps the loop alive until the release has
    // been swallowed.
    isPressed_ = true;
    hasMoved_ = true;
    const int item = view ? view->ItemAt(message.screen) : -1;
    // A second press on the bar item whose list is open closes the menu.
    const bool isOpen = view && view == bar_ && item == bar_->Selected() && !popups_.empty();
    if (!view || isOpen) {
        Close();
    } else if (view == bar_) {
        OpenOfBar(item, false);
    } else if (item >= 0) {
        view->Select(item);
        Open(*view, item, false);
    }
}

/// While only an item of the bar is marked, nobody sees that the bar takes the input.
void MenuLoop::PassOn(Handle window, Message message) {
    Close();
    // Losing the capture makes IsDone true even while a button is down, so the loop doesn't wait
    // for a release.
    ReleaseCapture();
    message.point = ToClient(window, message.screen);
    Post(window, std::move(message));
}

void MenuLoop::TakeRelease(const Message& message) {
    isPressed_ = false;
    // Without a move or a new press this is the release of the click that opened the menu, and it
    // must not choose the item that happens to lie under it.
    MenuView* view = isClosed_ || !hasMoved_ ? nullptr : ViewAt(message.screen);
    const Menu::Item* item = view && view != bar_ ? view->GetItem(view->ItemAt(message.screen)) : nullptr;
    if (item && !item->submenu) {
        view->Select(view->ItemAt(message.screen));
        Activate(*view, false);
    }
}

void MenuLoop::TakeKey(const Message& message) {
    if (isClosed_)
        return;
    const bool isShortcut =
        message.modifiers & ModifierCtrl || (message.key >= Key::F1 && message.key != Key::F10);
    if (popups_.empty() && isShortcut) {
        PassOn(message.window, message);
        return;
    }
    MenuView& top = Top();
    switch (message.key) {
    case Key::Up:
    case Key::Down:
        if (&top == bar_) {
            Activate(top, true);
        } else {
            const bool isDown = message.key == Key::Down;
            // With nothing selected, Up starts from item 0 and steps back, just as End does, to
            // reach the last item.
            top.Step(top.Selected() < 0 && !isDown ? 0 : top.Selected(), isDown ? 1 : -1);
        }
        return;
    case Key::Home:
        return top.Step(-1, 1);
    case Key::End:
        return top.Step(0, -1);
    case Key::Left:
        return MoveSideways(-1);
    case Key::Right:
        return MoveSideways(1);
    case Key::Enter:
        return Activate(top, true);
    case Key::Escape:
        // With a bar, Escape on its list leaves the bar marked, and a second Escape closes it.
        // Without a bar, the last list closes the menu.
        if (popups_.size() > 1 || (bar_ && !popups_.empty()))
            popups_.pop_back();
        else
            Close();
        return;
    case Key::F10:
        return Close();
    default:
        return TakeLetter(message);
    }
}

/// Right opens a submenu, left closes it; beyond them they lead along the bar.
void MenuLoop::MoveSideways(int by) {
    MenuView& top = Top();
    const Menu::Item* item = top.GetItem(top.Selected());
    if (by > 0 && &top != bar_ && item && item->submenu) {
        Open(top, top.Selected(), true);
    } else if (by < 0 && popups_.size() > 1) {
        popups_.pop_back();
    } else if (bar_) {
        const bool wasOpen = !popups_.empty();
        bar_->Step(bar_->Selected(), by);
        // Moving along the bar keeps its state: an open list is replaced by the neighbour's, a
        // mere mark stays a mark.
        if (wasOpen)
            OpenOfBar(bar_->Selected(), true);
    }
}

/// Where the layout has no Latin letters, or Alt is still held, the key itself says which one is meant.
void MenuLoop::TakeLetter(const Message& message) {
    if (isClosed_ || message.modifiers & ModifierCtrl)
        return;
    const bool isFound = !message.characters.empty() && ChooseLetter(message.characters[0]);
    if (!isFound && IsLetter(message.key))
        ChooseLetter(static_cast<char32_t>(message.key));
}

/// False: no item begins with it.
bool MenuLoop::ChooseLetter(char32_t letter) {
    MenuView& top = Top();
    bool isOnly = false;
    const int found = top.FindLetter(letter, isOnly);
    if (found < 0)
        return false;
    top.Select(found);
    // When several items begin with the letter, it only selects one and Enter has to confirm it.
    if (isOnly)
        Activate(top, true);
    return true;
}

} // namespace Platform::Windows
