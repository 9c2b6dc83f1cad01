/*
 * Checks editing in a text field: moving, selecting, erasing, undo, the clipboard, scrolling, line
 * wrapping and colours. The fixture creates a box with an edge and gives it the focus, and Add()
 * can put another in its place, as the test for several lines does. Input goes through the display
 * like that of a user, and the results are read from the text, the selection, the notices to the
 * parent and single pixels. Selections are offsets in bytes of UTF-8, not counts of characters.
 */
#include "Platform/Controls/EditBox.h"

#include "Platform/Drawing/Theme.h"
#include "Tests/Platform/Windows/Desk.h"

namespace Platform::Controls {

namespace {

using Drawing::TextRange;
using Windows::ModifierCtrl;
using Windows::ModifierShift;

class EditBoxTest : public Windows::Desk {
protected:
    EditBoxTest() {
        top = AddTop("top", {100, 100, 500, 400});
        box = Add(EditBox::HasEdge, {10, 10, 210, 34});
    }

    Handle Add(uint32_t style, Rect place) {
        const Handle added = EditBox::Create(top, style);
        Windows::SetPlace(added, place);
        Windows::SetFocus(added);
        Drain();
        return added;
    }

    void PressCtrl(char letter) {
        // Ctrl with a letter also delivers a control character, its distance from '@': 'A' gives
        // 1, 'V' gives 22, 'Z' gives 26.
        Press(static_cast<Key>(letter), ModifierCtrl, std::u32string(1, static_cast<char32_t>(letter - '@')));
    }
    void Type(std::u32string_view text) {
        display->Type(text);
        Drain();
    }
    void Backspace() { Press(Key::Backspace, 0, U"\b"); }

    std::string Text() const { return Windows::GetText(box); }
    TextRange Selection() const { return EditBox::GetSelection(box); }

    int CountChanges() {
        const auto isChange = [](const Noted& note) {
            return note.message.code == Code::Command && note.message.notification == Notice::Edited;
        };
        const auto count = std::ranges::count_if(notes, isChange);
        // Clearing makes each call count only the changes since the previous one.
        notes.clear();
        return static_cast<int>(count);
    }

    Handle top = 0;
    Handle box = 0;
};

TEST_F(EditBoxTest, KeysMoveSelectAndErase) {
    struct Step {
        Key key;
        uint32_t modifiers;
        TextRange selection;
        const char* text;
    };
    const char* const text = "one two, three";
    Windows::SetText(box, text);
    EXPECT_EQ(Selection(), (TextRange{0, 0}));
    // The steps build on each other, so their order matters. An arrow without Shift only collapses
    // a selection to its end on that side: Right goes from {4, 7} to 7, not 8. Ctrl+Delete erases
    // up to the next word, here "ne " with its space.
    for (const Step& step : std::initializer_list<Step>{
             {Key::Right, ModifierCtrl, {4, 4}, text},
             {Key::Right, ModifierCtrl | ModifierShift, {4, 7}, text}, // the comma stands for itself
             {Key::Right, 0, {7, 7}, text},
             {Key::End, 0, {14, 14}, text},
             {Key::Left, ModifierCtrl, {9, 9}, text},
             {Key::Home, ModifierShift, {0, 9}, text},
             {Key::Left, 0, {0, 0}, text},
             {Key::Delete, 0, {0, 0}, "ne two, three"},
             {Key::Delete, ModifierCtrl, {0, 0}, "two, three"},
             {Key::End, ModifierShift, {0, 10}, "two, three"},
             {Key::Delete, 0, {0, 0}, ""},
         }) {
        Press(step.key, step.modifiers);
        EXPECT_EQ(Selection(), step.selection);
        EXPECT_EQ(Text(), step.text);
    }
    // One change for each of the three Delete steps; moving and selecting tell nothing.
    EXPECT_EQ(CountChanges(), 3);
}

TEST_F(EditBoxTest, CharactersAreThoseThatPeopleSee) {
    const std::string family = "\U0001F468\u200D\U0001F469\u200D\U0001F467"; // three people, one picture
    Windows::SetText(box, "e\u0301" + family + "x");
    Press(Key::Right);
    // The e takes one byte and the accent two; a single step passes both.
    EXPECT_EQ(Selection().from, 3u);
    Press(Key::Right);
    // The picture is five code points in 18 bytes, yet one step passes it and one Backspace erases
    // it whole.
    EXPECT_EQ(Selection().from, 3 + family.size());
    Backspace();
    EXPECT_EQ(Text(), "e\u0301x");
    Backspace();
    EXPECT_EQ(Text(), "x");
}

TEST_F(EditBoxTest, EveryChangeByTheUserIsTold) {
    Windows::SetText(box, "level");
    // A text set by the program is not told as a change.
    EXPECT_EQ(CountChanges(), 0);
    PressCtrl('A');
    PressCtrl('C');
    EXPECT_EQ(display->ReadClipboard(), "level");
    EXPECT_EQ(CountChanges(), 0);
    PressCtrl('X');
    EXPECT_EQ(Text(), "");
    display->WriteClipboard("first\r\nsecond");
    PressCtrl('V');
    // A box with a single line takes a pasted text only up to its first line break.
    EXPECT_EQ(Text(), "first");
    Press(Key::Insert, ModifierShift);
    EXPECT_EQ(Text(), "firstfirst");
    PressCtrl('Z');
    EXPECT_EQ(Text(), "first");
    Type(U" & ü");
    EXPECT_EQ(Text(), "first & ü");
    // Cut, two pastes and the undo make 4, and the four typed characters 4 more. Copying does not
    // count.
    EXPECT_EQ(CountChanges(), 8);
    PressCtrl('Z'); // what was typed in one go
    EXPECT_EQ(Text(), "first");
    // Undoing twice brings the text back: the second time undoes the first.
    PressCtrl('Z');
    EXPECT_EQ(Text(), "first & ü");
}

TEST_F(EditBoxTest, TheLengthIsLimitedAndWhatIsPastedIsMended) {
    display->WriteClipboard(std::string(40000, 'a'));
    PressCtrl('V');
    // Pasting fills the box up to its limit and drops the rest instead of refusing it all.
    EXPECT_EQ(Text().size(), 32767u);
    Type(U"b");
    EXPECT_EQ(Text().size(), 32767u);
    PressCtrl('A');
    display->WriteClipboard("a\xFF\xC3");
    PressCtrl('V');
    // The byte FF can never occur in UTF-8 and C3 lacks its second byte; each becomes one
    // replacement character.
    EXPECT_EQ(Text(), "a\uFFFD\uFFFD");
}

TEST_F(EditBoxTest, ReadOnlyTextCanBeSelectedAndCopied) {
    Windows::SetText(box, "fixed");
    EditBox::SetReadOnly(box, true);
    Type(U"x");
    Backspace();
    Press(Key::Delete);
    PressCtrl('V');
    PressCtrl('A');
    // Cutting from a read-only box still copies but leaves the text, which is why the clipboard
    // holds it afterwards.
    PressCtrl('X');
    EXPECT_EQ(Text(), "fixed");
    EXPECT_EQ(display->ReadClipboard(), "fixed");
    EXPECT_EQ(CountChanges(), 0);
}

TEST_F(EditBoxTest, ThePointerSelects) {
    Windows::SetText(box, "alpha beta");
    const Point start = Windows::GetPlaceOnScreen(box).Corner() + Point{7, 12};
    display->PointAt(start);
    display->Press();
    Drain();
    // The box is 200 wide, so it must keep the pointer while the button is down to see this move
    // and select to the end.
    display->PointAt(start + Point{400, 0}); // far outside
    display->Release();
    Drain();
    EXPECT_EQ(Selection(), (TextRange{0, 10}));
    const Point word = start + Point{8, 0};
    // The second press follows at the same place and makes a double click, which selects the word
    // "alpha".
    display->Click(word);
    display->Press();
    display->Release();
    Drain();
    EXPECT_EQ(Selection(), (TextRange{0, 5}));
    // The pixel is six above the middle of the line, within the painted background of the
    // selection.
    EXPECT_EQ(display->PixelAt(start + Point{0, -6}), Drawing::Theme::Highlight);
}

TEST_F(EditBoxTest, ALongTextScrollsWithTheCaret) {
    Windows::SetText(box, std::string(200, 'm').append("|"));
    // Counts light pixels in the last 14 columns of one line near the top of the field. The letter
    // m does not reach that high, but the bar and the caret do, so a count above zero means that
    // the end of the text is in view.
    const auto countLight = [&] {
        Drain();
        const Rect place = Windows::GetPlaceOnScreen(box).Shrunk(4);
        int count = 0;
        for (int x = place.right - 14; x < place.right; ++x)
            count += (display->PixelAt({x, place.top + 1}) & 0xFF) > 0x80;
        return count;
    };
    EXPECT_EQ(countLight(), 0); // only letters without ascender
    EditBox::SelectAll(box);   // still shows the beginning
    Windows::SetPlace(box, {10, 10, 220, 34});
    // Left collapses the selection to its beginning, so the view must not have moved to the end
    // when the place changed.
    Press(Key::Left);
    EXPECT_EQ(countLight(), 0);
    Press(Key::End);
    EXPECT_GT(countLight(), 0); // the last sign and the caret
}

TEST_F(EditBoxTest, ATextThatIsSetBeforeThePlaceBeginsAtTheEdge) {
    // Returns the screen column where the first letter begins. The search starts 4 inside the left
    // edge, at 100 + 10 + 4, on the middle line of the field, at 100 + 60 + 12, and goes right
    // until the background ends.
    const auto firstColumn = [&](const char* text, bool placedFirst) {
        const Rect place{10, 60, 60, 84};
        const Handle added = EditBox::Create(top, EditBox::HasEdge);
        Windows::SetPlace(added, placedFirst ? place : Rect{});
        Windows::SetText(added, text);
        Windows::SetPlace(added, place);
        Drain();
        int x = 104 + 10;
        while (display->PixelAt({x, 172}) == Drawing::Theme::Window)
            ++x;
        // Both fields use the same place, so the first must be gone before the second is looked
        // at.
        Windows::Destroy(added);
        return x;
    };
    const char* const text = "IIIIIIIIIIIIIIIIIIIIIIIIIIIIII";
    // A text set while the box had no width must not stay scrolled once it gets one.
    EXPECT_EQ(firstColumn(text, false), firstColumn(text, true));
}

TEST_F(EditBoxTest, LinesWrapAndScroll) {
    box = Add(EditBox::HasEdge | EditBox::HasLines, {10, 50, 130, 110});
    Windows::SetText(box, "one\r\ntwo");
    // Line breaks are kept as a single \n, so "two" begins at 4.
    EXPECT_EQ(Text(), "one\ntwo");
    Press(Key::Down);
    EXPECT_EQ(Selection().from, 4u);
    Press(Key::End);
    Press(Key::Enter, 0, U"\r");
    Type(U"several words that need more than one line");
    EXPECT_EQ(Text(), "one\ntwo\nseveral words that need more than one line");
    Press(Key::Home); // of the line on the screen
    // The third line begins at 8. A larger offset shows that Home stopped at the beginning of a
    // wrapped line instead.
    EXPECT_GT(Selection().from, 8u);
    EXPECT_GT(Windows::GetScroll(box, true).position, 0);
    Press(Key::Home, ModifierCtrl);
    EXPECT_EQ(Windows::GetScroll(box, true).position, 0);
    display->PointAt(Windows::GetPlaceOnScreen(box).Centre());
    display->Turn(-120);
    Drain();
    EXPECT_GT(Windows::GetScroll(box, true).position, 0);
}

TEST_F(EditBoxTest, TheParentChoosesTheColours) {
    Windows::SetText(box, "text");
    // Repaints the box and tells whether the parent was asked for colours with this code; the
    // record is cleared first so that earlier paintings do not count.
    const auto asked = [&](uint32_t code) {
        notes.clear();
        Windows::Invalidate(box);
        Drain();
        return Last(code) != nullptr;
    };
    EXPECT_TRUE(asked(Code::FieldColors));
    EditBox::SetReadOnly(box, true);
    EXPECT_FALSE(asked(Code::FieldColors));
    // A read-only box asks for the colours of a label instead of those of a field.
    EXPECT_TRUE(asked(Code::LabelColors));
    EditBox::SetReadOnly(box, false);
    Windows::Enable(box, false);
    EXPECT_FALSE(asked(Code::FieldColors));
}

} // namespace

} // namespace Platform::Controls
