/*
 * Drives a combo box through a simulated display and checks which item ends up selected and which
 * notices reach the parent. The fixture puts a box with four items into a window and gives it the
 * focus; the tests then send keys, wheel turns or clicks and read the outcome through Notices(),
 * which also empties the record, so a call covers just what happened since the one before. The
 * order of the letters counts: a choice from the open list reads "sc", leaving the list without a
 * choice reads "l".
 */
#include "Platform/Controls/ComboBox.h"

#include "Tests/Platform/Windows/Desk.h"

namespace Platform::Controls {

namespace {

class ComboBoxTest : public Windows::Desk {
protected:
    ComboBoxTest() {
        top = AddTop("top", {100, 100, 500, 400});
        box = ComboBox::Create(top);
        Windows::SetPlace(box, {10, 10, 110, 35});
        // Spot and Strobe share their first letter, which lets a typed s show where the search
        // begins.
        for (const char* item : {"Spot", "Wash", "Beam", "Strobe"})
            ComboBox::AddItem(box, item);
        ComboBox::Select(box, 0);
        Windows::SetFocus(box);
        // The messages of the set-up have to arrive before the record is cleared, or they would
        // show up in the first check of a test.
        Drain();
        notes.clear();
    }

    /// o: opens, s: selection, c: closed by a choice, l: left
    std::string Notices() {
        // Waiting messages are handled first, so that their notices are in the record before it is
        // read and emptied.
        Drain();
        std::string result;
        for (const Noted& note : notes) {
            const uint32_t notice = note.message.notification;
            if (note.message.code == Code::Command) {
                result += notice == Notice::ListOpens          ? "o"
                          : notice == Notice::SelectionChanged ? "s"
                          : notice == Notice::ListClosed       ? "c"
                          : notice == Notice::ListLeft         ? "l"
                                                               : "";
            }
        }
        notes.clear();
        return result;
    }

    Point Item(int index) const { // on the screen; rows are 21 high below the field
        return Windows::GetPlaceOnScreen(box).Corner() + Point{30, 25 + 1 + index * 21 + 10};
    }

    Handle top = 0;
    Handle box = 0;
};

TEST_F(ComboBoxTest, ClosedKeysAndWheelChooseAtOnce) {
    Press(Key::Down);
    EXPECT_EQ(ComboBox::GetSelection(box), 1);
    // The search begins behind the current item: from Wash at 1 it finds Strobe at 3, not Spot at
    // 0.
    display->Type(U"s");
    EXPECT_EQ(Notices(), "ss");
    EXPECT_EQ(ComboBox::GetSelection(box), 3);
    Press(Key::Down); // the end
    EXPECT_EQ(Notices(), "");
    display->PointAt(Windows::GetPlaceOnScreen(box).Centre());
    display->Turn(120);
    EXPECT_EQ(Notices(), "s");
    EXPECT_EQ(ComboBox::GetSelection(box), 2);
    // A selection made by the program is not told to the parent.
    ComboBox::Select(box, 0);
    EXPECT_EQ(Notices(), "");
}

TEST_F(ComboBoxTest, OpenedByKeys) {
    Press(Key::F4);
    // In the open list a key moves only the mark; the selection is told when Enter confirms it.
    Press(Key::Down);
    EXPECT_EQ(Notices(), "o");
    Press(Key::Enter);
    EXPECT_EQ(Notices(), "sc");
    EXPECT_EQ(ComboBox::GetSelection(box), 1);
    Press(Key::Down, Windows::ModifierAlt);
    Press(Key::End);
    // Escape drops the move to the last item, so item 1 stays selected.
    Press(Key::Escape);
    EXPECT_EQ(Notices(), "ol");
    EXPECT_EQ(ComboBox::GetSelection(box), 1);
}

TEST_F(ComboBoxTest, OpenedByThePointer) {
    display->Click(Windows::GetPlaceOnScreen(box).Centre());
    EXPECT_EQ(Notices(), "o");
    display->Click(Item(2));
    EXPECT_EQ(Notices(), "sc");
    EXPECT_EQ(ComboBox::GetSelection(box), 2);

    // In one gesture
    display->PointAt(Windows::GetPlaceOnScreen(box).Centre());
    display->Press();
    // The list must have opened under the held button before the pointer moves on to one of its
    // rows.
    Drain();
    display->PointAt(Item(1));
    display->Release();
    EXPECT_EQ(Notices(), "osc");
    EXPECT_EQ(ComboBox::GetSelection(box), 1);

    // A press outside reaches nobody, its release neither.
    display->Click(Windows::GetPlaceOnScreen(box).Centre());
    display->PointAt(Item(3));
    Drain();
    // This point lies inside the top window, which would note the press if the open list did not
    // swallow it.
    display->Click({450, 350});
    EXPECT_EQ(Last(Code::LeftDown), nullptr);
    EXPECT_EQ(Last(Code::LeftUp), nullptr);
    EXPECT_EQ(Notices(), "ol");
    EXPECT_EQ(ComboBox::GetSelection(box), 1);
    EXPECT_EQ(Windows::GetCapture(), 0u);
}

TEST_F(ComboBoxTest, ALongListScrollsAndStaysOnTheMonitor) {
    for (int i = 0; i < 100; ++i)
        ComboBox::AddItem(box, "Universe " + std::to_string(i));
    // The field now spans 1030 to 1055 on the screen, too low for a list below it, so the list has
    // to open upwards.
    Windows::SetPlace(top, {100, 800, 500, 1080});
    Windows::SetPlace(box, {10, 230, 110, 255});
    Drain();
    const Rect field = Windows::GetPlaceOnScreen(box);
    display->Click(field.Centre());
    Drain();
    const auto list = display->SurfaceAt({field.left + 10, field.top - 10});
    ASSERT_NE(list, 0u);
    const Rect place = display->State(list)->place;
    EXPECT_EQ(place.bottom, field.top);
    EXPECT_LE(place.Height(), 160);
    // The scroll bar takes the pointer and gives it back.
    display->PointAt({place.right - 5, place.top + 10});
    display->Press();
    // Dragging far past the end of the bar scrolls to the last rows; the bottom one is then item
    // 103, as 100 were added to the first 4.
    display->PointAt({place.right - 5, place.bottom + 100});
    display->Release();
    Drain();
    display->Click({place.left + 10, place.bottom - 10});
    EXPECT_EQ(Notices(), "osc");
    EXPECT_EQ(ComboBox::GetSelection(box), 103);
}

TEST_F(ComboBoxTest, TheListGoesWithItsBox) {
    Press(Key::F4);
    Windows::Show(box, false);
    EXPECT_EQ(Notices(), "ol");
    Windows::Show(box, true);
    ComboBox::ShowList(box, true);
    EXPECT_TRUE(ComboBox::IsListShown(box));
    Windows::Destroy(box);
    Drain();
    EXPECT_FALSE(ComboBox::IsListShown(box));
    // The one window left is top, so the list has been destroyed along with its box.
    EXPECT_EQ(Windows::GetTopLevels().size(), 1u);
    EXPECT_EQ(Windows::GetCapture(), 0u);
}

} // namespace

} // namespace Platform::Controls
