/*
 * Tells which item of a displayed menu lies under a point, comes next by key or begins with a
 * letter, using the item places and the window that the derived bar or popup supplies.
 */
#include "Platform/Windows/MenuView.h"

#include <glib.h>

namespace Platform::Windows {

const Menu::Item* MenuView::GetItem(int index) const {
    const std::vector<Menu::Item>& items = menu_->items;
    return index >= 0 && index < static_cast<int>(items.size()) ? &items[static_cast<size_t>(index)]
                                                                : nullptr;
}

Rect MenuView::Visible() const {
    return Rect::At({}, GetClientSize(GetWindow()));
}

int MenuView::ItemAt(Point screen) const {
    const Point point = ToClient(GetWindow(), screen);
    if (!Visible().Contains(point))
        return -1;
    const std::vector<Rect> places = Places();
    // The index found among the places is used on the items too, so Places() has to keep their
    // order.
    for (size_t i = 0; i < places.size(); ++i)
        if (places[i].Contains(point))
            return menu_->items[i].isSeparator ? -1 : static_cast<int>(i);
    return -1;
}

void MenuView::Select(int index) {
    if (selected_ != index) {
        selected_ = index;
        Invalidate(GetWindow());
    }
}

void MenuView::Step(int from, int by) {
    const int count = static_cast<int>(menu_->items.size());
    for (int tried = 0, next = from; tried < count; ++tried) {
        // Adding count keeps the remainder from going negative: with 5 items, from 0 by -1 gives
        // 4. After count tries it gives up, so a menu of separators alone changes nothing.
        next = (next + by + count) % count;
        if (!GetItem(next)->isSeparator) {
            Select(next);
            return;
        }
    }
}

int MenuView::FindLetter(char32_t letter, bool& isOnly) const {
    const int count = static_cast<int>(menu_->items.size());
    const auto matches = [&](int index) {
        const gunichar first = g_utf8_get_char_validated(GetItem(index)->text.c_str(), -1);
        return !GetItem(index)->isSeparator && g_unichar_tolower(first) == g_unichar_tolower(letter);
    };
    int found = -1;
    int matching = 0;
    for (int i = 1; i <= count; ++i) {
        // The selected item comes last, at i == count, so the same letter pressed again moves on
        // to the next match. With nothing selected, -1 + 1 + count gives index 0.
        const int index = (selected_ + i + count) % count;
        if (matches(index)) {
            found = found < 0 ? index : found;
            ++matching;
        }
    }
    isOnly = matching == 1;
    return found;
}

} // namespace Platform::Windows
