/*
 * Operates small controls with a simulated pointer and keyboard, and checks their state, their
 * pixels and the notices that their parent gets. Each control sits in a top window whose corner is
 * at 100, 100 on the display, so pointer places are the control's own plus 100. Input only takes
 * effect once Drain has handled it. Notices are counted since the last count, so the order of the
 * checks matters.
 */
#include "Platform/Controls/CheckBox.h"
#include "Platform/Controls/ImageButton.h"
#include "Platform/Controls/StatusBar.h"
#include "Platform/Controls/Tabs.h"
#include "Platform/Controls/TrackBar.h"
#include "Platform/Drawing/Theme.h"
#include "Tests/Platform/Windows/Desk.h"

namespace Platform::Controls {

namespace {

class ChoicesTest : public Windows::Desk {
protected:
    // Gives the control the focus, so that keys reach it, and then drops the notes that the
    // preparation caused.
    void Place(Handle control, Rect place) {
        Windows::SetPlace(control, place);
        Windows::SetFocus(control);
        Drain();
        notes.clear();
    }
    // Forgets the notes after counting, so that the next call covers only what happened since.
    int CountNotices() {
        const auto count = std::ranges::count_if(
            notes, [](const Noted& note) { return note.message.code == Code::Command; });
        notes.clear();
        return static_cast<int>(count);
    }

    Handle top = AddTop("top", {100, 100, 500, 400});
};

TEST_F(ChoicesTest, ACheckBoxHasChangedWhenItNotifies) {
    const Handle box = CheckBox::Create(top, "Grid", 5);
    bool seen = false;
    Windows::SetProgram(top, [&](Handle window, const Message& message) {
        // Keeps the state as it was during the latest notice. Passing the message on to Note is
        // what lets CountNotices still see it.
        seen = message.code == Code::Command ? CheckBox::IsChecked(box) : seen;
        return Note("top")(window, message);
    });
    Place(box, Rect::At({10, 10}, CheckBox::GetIdealSize(box)));
    display->Click({115, 118});
    Drain();
    EXPECT_TRUE(seen);
    EXPECT_EQ(display->PixelAt({112, 113}), Drawing::Theme::Highlight);
    Press(Key::Space);
    EXPECT_FALSE(seen);
    EXPECT_EQ(CountNotices(), 2);
    CheckBox::SetChecked(box, true);
    // Only the user's changes are notified, not those made by the program.
    EXPECT_EQ(CountNotices(), 0);
    Windows::Destroy(top); // before what its procedure looks at
}

TEST_F(ChoicesTest, ATrackBarStaysInItsRange) {
    const Handle bar = TrackBar::Create(top);
    Place(bar, {0, 0, 216, 24}); // the thumb can travel 200
    // The maximum is limited to 65535.
    TrackBar::SetRange(bar, 0, 70000);
    EXPECT_EQ(TrackBar::GetMaximum(bar), 65535);
    TrackBar::SetRange(bar, 0, 100);
    TrackBar::SetPosition(bar, -5);
    EXPECT_EQ(TrackBar::GetPosition(bar), 0);
    // The thumb is 16 wide, so its middle travels from 8 to 208. A click 100 along that way means
    // 50 of 100.
    display->Click({100 + 8 + 100, 112});
    Drain();
    EXPECT_EQ(TrackBar::GetPosition(bar), 50);
    // The pointer still rests on the thumb, so this begins a drag. Another 20 pixels are worth 10,
    // which makes 60.
    display->Press();
    Drain();
    display->PointAt({100 + 8 + 120, 112});
    display->Release();
    Drain();
    EXPECT_EQ(TrackBar::GetPosition(bar), 60);
    EXPECT_EQ(CountNotices(), 2);
    Press(Key::Right);
    // The two keys add 21 together.
    Press(Key::PageUp);
    EXPECT_EQ(TrackBar::GetPosition(bar), 81);
    Press(Key::End);
    // The second End changes nothing and so isn't notified: two notices for the keys before, and
    // one for the first End.
    Press(Key::End);
    EXPECT_EQ(CountNotices(), 3);
    EXPECT_EQ(TrackBar::GetThumbPlace(bar), (Rect{200, 4, 216, 20}));
}

TEST_F(ChoicesTest, TabsWrapIntoRows) {
    const Handle tabs = Tabs::Create(top);
    Place(tabs, {0, 0, 300, 200});
    EXPECT_EQ(Tabs::GetSelection(tabs), -1);
    for (const char* title : {"General", "Network & more", "Keys"})
        Tabs::Insert(tabs, Tabs::Count(tabs), title);
    // The first tab selects itself, and without a notice, as the count below shows.
    EXPECT_EQ(Tabs::GetSelection(tabs), 0);
    EXPECT_EQ(Tabs::GetPagePlace(tabs, {0, 0, 300, 200}), (Rect{0, 29, 300, 200}));
    // A row is 29 high. At half the width the three titles need a row each, so the page begins at
    // 87.
    EXPECT_EQ(Tabs::GetPagePlace(tabs, {0, 0, 150, 200}), (Rect{0, 87, 150, 200}));
    EXPECT_EQ(CountNotices(), 0);
    display->Click({200, 115});
    Drain();
    EXPECT_EQ(Tabs::GetSelection(tabs), 1);
    Press(Key::Right);
    // Already at the last tab, this neither wraps round nor notifies.
    Press(Key::Right);
    EXPECT_EQ(Tabs::GetSelection(tabs), 2);
    EXPECT_EQ(CountNotices(), 2);
}

TEST_F(ChoicesTest, TheGripOfAStatusBarResizesTheWindow) {
    Place(StatusBar::Create(top), {0, 277, 400, 300});
    // Five pixels inside the lower right corner of the window. Dragging by 50 and 30 has to move
    // that corner by just as much, and leave the upper left one alone.
    display->PointAt({495, 395});
    display->Press();
    Drain();
    display->PointAt({545, 425});
    display->Release();
    Drain();
    EXPECT_EQ(Windows::GetPlace(top), (Rect{100, 100, 550, 430}));
}

TEST_F(ChoicesTest, APictureStandsAboveItsCaption) {
    std::vector<uint32_t> red(20 * 10, 0xFFFF0000);
    const Handle button = ImageButton::Create(top, "Vertical", 5);
    ImageButton::SetPicture(button, {red.data(), 20, 10, 20}, true);
    const Size size = ImageButton::GetIdealSize(button);
    Place(button, Rect::At({10, 10}, size));
    EXPECT_GT(size.width, 33 + 20);
    // The picture, a line of text and 4 pixels of margin: 10 + 17 + 4 = 31.
    EXPECT_EQ(size.height, 10 + Drawing::Canvas(96).LineHeight() + 4);
    // Half the width across; down, a margin of 2 and half the picture's height. Twelve pixels
    // further down is past its end.
    const Point middle{110 + size.width / 2, 110 + 2 + 5};
    EXPECT_EQ(display->PixelAt(middle), 0xFF0000u);
    EXPECT_NE(display->PixelAt(middle + Point{0, 12}), 0xFF0000u);
    Windows::Enable(button, false);
    Drain();
    EXPECT_LT(display->PixelAt(middle) >> 16, 0x80u) << "pale";
    Windows::SetText(button, "");
    // Without a caption there is no ideal size, even though the picture is still set.
    EXPECT_EQ(ImageButton::GetIdealSize(button), Size{});
}

} // namespace

} // namespace Platform::Controls
