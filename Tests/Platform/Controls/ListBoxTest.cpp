/*
 * Checks selection, key handling and scrolling in a list of twenty rows, each 20 high. The list is
 * 202 by 102 with an edge of 1, so five rows fit into the 100 inside, and the bar on the right
 * takes 14 of the 200 in width. The tests lean on these numbers.
 */
#include "Platform/Controls/ListBox.h"

#include "Tests/Platform/Windows/Desk.h"

namespace Platform::Controls {

namespace {

class ListBoxTest : public Windows::Desk {
protected:
    ListBoxTest() {
        top = AddTop("top", {100, 100, 500, 400});
        list = ListBox::Create(top);
        Windows::SetPlace(list, {0, 0, 202, 102});
        ListBox::SetRowHeight(list, 20);
        // A row carries a pointer, here the address of its element, so rows must outlive the
        // list's use of it.
        for (int& row : rows)
            ListBox::AddRow(list, &row);
        Windows::SetFocus(list);
        Drain();
        notes.clear();
    }

    Handle top = 0;
    Handle list = 0;
    int rows[20] = {};
};

TEST_F(ListBoxTest, KeysAndPointerSelect) {
    Press(Key::Down);
    // A page is five rows, so this goes from row 0 to 5, which becomes the last one in view: 5 *
    // 20 less 20 scrolled is 80.
    Press(Key::PageDown);
    EXPECT_EQ(ListBox::GetSelection(list), 5);
    EXPECT_EQ(ListBox::GetRowPlace(list, 5), (Rect{0, 80, 186, 100}));
    EXPECT_EQ(Last(Code::Command)->notification, Notice::SelectionChanged);
    notes.clear();
    ListBox::Select(list, 0);
    EXPECT_EQ(Last(Code::Command), nullptr);
    // Selecting row 0 scrolled back to the top, so 29 below the inner edge is row 1.
    display->Click({150, 130});
    display->Press();
    display->Release();
    Drain();
    EXPECT_EQ(ListBox::GetSelection(list), 1);
    EXPECT_EQ(Last(Code::Command)->notification, Notice::DoubleClicked);
}

TEST_F(ListBoxTest, TheParentSeesKeysFirst) {
    Windows::SetProgram(top, [&](Handle window, const Message& message) -> intptr_t {
        // Anything but 0 means that the parent has used the key and the list must leave it alone.
        return message.code == ControlCode::KeyInList && message.key == Key::Down
                   ? 1
                   : Windows::CallDefault(window, message);
    });
    Press(Key::Down);
    EXPECT_EQ(ListBox::GetSelection(list), -1);
    Press(Key::End);
    EXPECT_EQ(ListBox::GetSelection(list), 19);
}

TEST_F(ListBoxTest, WideContentScrollsSideways) {
    EXPECT_EQ(Windows::GetClientSize(list).height, 100);
    // 186 is just what the bar on the right leaves, so no second bar is needed. At 400 one appears
    // and takes 14 of the height.
    ListBox::SetContentWidth(list, 186);
    EXPECT_EQ(Windows::GetClientSize(list).height, 100);
    ListBox::SetContentWidth(list, 400);
    EXPECT_EQ(Windows::GetClientSize(list).height, 86);
    EXPECT_EQ(ListBox::GetRowPlace(list, 0).Width(), 400);
}

} // namespace

} // namespace Platform::Controls
