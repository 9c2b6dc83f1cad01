/*
 * Checks how a dialog moves the focus and presses its buttons from the keyboard, and that its
 * controls survive being destroyed by the parent they report to. The fixture creates one control
 * of each kind and keeps those that Tab can reach in stops, whose indices the tests use. Press()
 * sends a key through the dialog's own message handling and returns the ids of the buttons clicked
 * by it, so an empty string means that the key pressed none.
 */
#include "Platform/Controls/CheckBox.h"
#include "Platform/Controls/ComboBox.h"
#include "Platform/Controls/EditBox.h"
#include "Platform/Controls/Label.h"
#include "Platform/Controls/ListView.h"
#include "Platform/Controls/PushButton.h"
#include "Platform/Controls/Tabs.h"
#include "Platform/Controls/TrackBar.h"
#include "Tests/Platform/Windows/Desk.h"

namespace Platform::Controls {

namespace {

/// A dialog with every control, worked with the keys alone.
class DialogTest : public Windows::Desk {
protected:
    DialogTest() {
        dialog = AddTop("dialog");
        // The order of creation is the order in which Tab visits the controls. Index 1 is the box
        // with lines, 3 the combo box, 7 and 8 are OK and Cancel.
        stops = {EditBox::Create(dialog, EditBox::HasEdge),
                 EditBox::Create(dialog, EditBox::HasEdge | EditBox::HasLines),
                 CheckBox::Create(dialog, "Grid", 5),
                 ComboBox::Create(dialog),
                 TrackBar::Create(dialog),
                 Tabs::Create(dialog),
                 ListView::Create(dialog),
                 PushButton::Create(dialog, "OK", 1),
                 PushButton::Create(dialog, "Cancel", 2)};
        // The label is not among the stops: Tab has to pass over it.
        Label::Create(dialog, "A label");
        for (const char* item : {"One", "Two"})
            ComboBox::AddItem(stops[3], item);
        Windows::SetText(stops[0], "name");
        Drain();
        notes.clear();
    }

    /// The ids of the commands that it leads to.
    std::string Press(Key key, uint32_t modifiers = 0, std::u32string characters = {}) {
        display->Press(key, modifiers, std::move(characters));
        display->Release(key, modifiers);
        // Tab, Enter and Escape get their meaning for the dialog here, which a plain Drain() would
        // not give them.
        DrainModal(dialog);
        std::string ids;
        for (const Noted& note : notes) {
            const bool isClick =
                note.message.code == Code::Command && note.message.notification == Notice::Clicked;
            ids += isClick ? std::to_string(note.message.id) : "";
        }
        notes.clear();
        return ids;
    }

    Handle dialog = 0;
    std::vector<Handle> stops;
};

TEST_F(DialogTest, TabGoesRoundAllStops) {
    for (const Handle stop : stops) {
        // Nothing has been given the focus yet, so the first Tab leads to the first stop.
        Press(Key::Tab);
        EXPECT_EQ(Windows::GetFocus(), stop);
    }
    Press(Key::Tab);
    EXPECT_EQ(Windows::GetFocus(), stops.front());
    // Arriving by Tab selects the whole text, the four letters of "name".
    EXPECT_EQ(EditBox::GetSelection(stops.front()), (Drawing::TextRange{0, 4}));
    Press(Key::Tab, Windows::ModifierShift);
    EXPECT_EQ(Windows::GetFocus(), stops.back());
}

TEST_F(DialogTest, EnterAndEscapePressTheRightButtons) {
    for (size_t i = 0; i < stops.size(); ++i) {
        Windows::SetFocus(stops[i]);
        const bool hasLines = i == 1;
        const bool isCancel = i == 8;
        // Enter presses OK from wherever the focus is, with two exceptions: the box with lines
        // keeps it as a line break, and Cancel presses itself. The check box with id 5 is not
        // clicked either.
        EXPECT_EQ(Press(Key::Enter, 0, U"\r"), hasLines ? "" : isCancel ? "2" : "1") << i;
        EXPECT_EQ(Press(Key::Escape), "2") << i;
    }
    EXPECT_EQ(Windows::GetText(stops[1]), "\n");

    // An open list keeps both; Tab takes its choice along.
    Windows::SetFocus(stops[3]);
    Press(Key::F4);
    Press(Key::Down);
    // Escape closes just the list, so no Cancel is told, and the move made by Down is dropped.
    EXPECT_EQ(Press(Key::Escape), "");
    EXPECT_EQ(ComboBox::GetSelection(stops[3]), -1);
    Press(Key::F4);
    Press(Key::End);
    Press(Key::Tab);
    EXPECT_EQ(ComboBox::GetSelection(stops[3]), 1);
    EXPECT_EQ(Windows::GetFocus(), stops[4]);

    Windows::Enable(stops[7], false);
    Windows::SetFocus(stops[0]);
    // With OK disabled, Enter must not press it.
    EXPECT_EQ(Press(Key::Enter, 0, U"\r"), "");
}

TEST_F(DialogTest, WhoIsToldMayDestroyTheControl) {
    // Without a row and a second tab these two controls would have nothing to select and so
    // nothing to tell.
    ListView::AddColumn(stops[6], "Name", 50);
    ListView::InsertRow(stops[6], 0, nullptr);
    Tabs::Insert(stops[5], 0, "One");
    Tabs::Insert(stops[5], 1, "Two");
    // The sender is destroyed while it is still inside the call that tells its parent, so a
    // control must not touch its own state after a notice without checking that it still exists.
    Windows::SetProgram(dialog, [](Handle window, const Message& message) -> intptr_t {
        if (message.code == Code::Command) {
            Windows::Destroy(message.sender);
            return 0;
        }
        return Windows::CallDefault(window, message);
    });
    for (const Handle stop : stops) {
        Windows::SetPlace(stop, {10, 10, 110, 60});
        Windows::BringToTop(stop);
        Windows::SetFocus(stop);
        display->Click({150, 130});
        Drain();
        // Between them the click and these keys, with the letter a for the edit boxes, bring each
        // kind of control to send a command. Once the control is gone, the remaining input must do
        // no harm.
        for (const Key key : {Key::Space, Key::Down, Key::Right, Key::F4}) {
            display->Press(key, 0, U"a");
            display->Release(key);
            Drain();
        }
        EXPECT_FALSE(Windows::Exists(stop));
    }
}

} // namespace

} // namespace Platform::Controls
