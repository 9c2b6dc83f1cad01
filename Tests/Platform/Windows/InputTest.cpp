/*
 * Checks how raw input turns into window messages: who gets the pointer, how capture, locking and
 * focus move between windows, and what becomes of keys, characters and the wheel. The tests post
 * input to the memory display and then drain the queue, which is when it is translated and
 * delivered. Where a test holds the drain back, the unread input is the point of it. Expected
 * places are in the coordinates of the window that got the message, while places given to the
 * display are in those of the screen.
 */
#include "Tests/Platform/Windows/Desk.h"

namespace Platform::Windows {

namespace {

class InputTest : public Desk {
protected:
    /// Kinds and places of the pointer messages, in order.
    std::string Trace() const {
        // Other messages, such as those for focus, are left out, so the expected strings hold
        // pointer traffic alone.
        std::string trace;
        for (const auto& [name, message] : notes) {
            const char* kind = message.code == Code::LeftDown          ? "down"
                               : message.code == Code::LeftUp          ? "up"
                               : message.code == Code::LeftDoubleClick ? "double"
                               : message.code == Code::PointerMoved    ? "move"
                                                                       : nullptr;
            if (kind) {
                trace += name + " " + kind + " " + std::to_string(message.point.x) + "," +
                         std::to_string(message.point.y) + "; ";
            }
        }
        return trace;
    }
};

TEST_F(InputTest, MovesBetweenTwoLooksAreOneMessage) {
    const Handle top = AddTop("top", {100, 100, 500, 400});
    Drain();
    // The last step has i = 999, and 999 % 300 = 99, so the pointer ends at 199,110 on the screen,
    // which is 99,10 inside the window. The 999 moves before it are replaced while unread; the
    // press then separates this run from the next.
    for (int i = 0; i < 1000; ++i)
        display->PointAt({100 + i % 300, 110});
    display->Press();
    for (int i = 0; i < 1000; ++i)
        display->PointAt({100 + i % 300, 120});
    display->Release();
    Drain();
    EXPECT_EQ(Trace(), "top move 99,10; top down 99,10; top move 99,20; top up 99,20; ");
    EXPECT_EQ(GetCapture(), 0u);
    EXPECT_TRUE(Exists(top));
}

TEST_F(InputTest, TheDeepestEnabledWindowGetsThePointer) {
    const Handle top = AddTop("top", {100, 100, 500, 400});
    const Handle pane = AddChild(top, "pane", {10, 10, 110, 110});
    // On the screen the pane ends at x = 210, while this child's rectangle runs from 120 to 410. A
    // point at x = 250 is thus inside the child's rectangle but cut off by its parent, and belongs
    // to the top window.
    const Handle inner = AddChild(pane, "inner", {10, 10, 300, 50}); // reaches beyond its parent
    EXPECT_EQ(GetWindowAt({125, 125}), inner);
    EXPECT_EQ(GetWindowAt({250, 125}), top);
    Enable(inner, false);
    EXPECT_EQ(GetWindowAt({125, 125}), pane);
    // Disabling the top window shuts out its children too, although the pane itself is still
    // enabled.
    Enable(top, false);
    EXPECT_EQ(GetWindowAt({125, 125}), 0u);
    Enable(top, true);
    Enable(inner, true);

    // Three clicks at one place: the second press becomes a double click, and the third starts
    // counting anew as a plain press.
    display->Click({125, 125});
    display->Press();
    display->Release();
    display->Press();
    display->Release();
    Drain();
    EXPECT_EQ(Trace(), "inner move 5,5; inner down 5,5; inner up 5,5; inner double 5,5; inner up 5,5; "
                       "inner down 5,5; inner up 5,5; ");
}

/// It closes while it is still at work, and the user has clicked into it again.
TEST_F(InputTest, AClickIntoAWindowThatHasClosedReachesNobody) {
    // This window also lies under 250,250, so a click passed on to whatever is below the closed
    // dialog would show up in the notes.
    AddTop("back", {100, 100, 500, 400});
    const Handle dialog = AddTop("dialog", {200, 200, 300, 300});
    Drain();
    display->Click({250, 250});
    IsCloseWaiting(dialog); // Long work asks, and so the click is read before the dialog goes.
    Destroy(dialog);
    Drain();
    EXPECT_EQ(Who(Code::LeftDown) + Who(Code::LeftUp), "");
}

TEST_F(InputTest, CaptureReachesOutsideAndEndsWithItsWindow) {
    const Handle top = AddTop("top", {100, 100, 500, 400});
    const Handle pane = AddChild(top, "pane", {10, 10, 110, 110});
    SetCapture(pane);
    display->PointAt({50, 60});
    Drain();
    // The pane's corner is at 110,110 on the screen, so 50,60 becomes -60,-50: with capture,
    // places left of and above the window are negative.
    EXPECT_EQ(Trace(), "pane move -60,-50; ");
    Enable(top, false); // a dialog opens inside a handler
    // There is no drain in between: the pane hears of the loss within the call that disables its
    // parent.
    EXPECT_EQ(Who(Code::CaptureLost), "pane");
    Enable(top, true);
    SetCapture(pane);
    Destroy(pane);
    EXPECT_EQ(GetCapture(), 0u);
}

TEST_F(InputTest, ALockedPointerRunsFreelyAndComesBack) {
    AddTop("back", {0, 0, 1920, 1080});
    const Handle top = AddTop("top", {100, 100, 500, 400});
    // This is where the pointer must return to when the lock ends; inside the window it is
    // 200,200.
    display->PointAt({300, 300});
    Drain();
    notes.clear();
    LockPointer(top);
    // The 200 steps of 20 pixels make 4000, on a screen 1920 wide. The reported x must still grow
    // without a stop, from 220 to 4200, so the pointer is put back while the moves are added up.
    for (int i = 0; i < 200; ++i) { // twice the screen, as a hand moves: from where the pointer is now
        display->PointAt(display->Pointer() + Point{20, 0});
        Drain();
        EXPECT_EQ(Last(Code::PointerMoved)->point.x, 200 + 20 * (i + 1));
    }
    // Each note adds "top" and a space between two names: 200 * 3 + 199 = 799 characters, so there
    // were exactly 200 messages.
    EXPECT_EQ(Who(Code::PointerMoved).size(), 200 * 4 - 1u); // the moves back are nobody's
    display->PointAt(display->Pointer() + Point{5, 0});      // under way while the lock ends
    UnlockPointer(top);
    Drain();
    EXPECT_EQ(display->Pointer(), (Point{300, 300}));
    // The move of 5 pixels was still unread when the lock ended. What is reported last is the
    // restored place, not that move.
    EXPECT_EQ(Last(Code::PointerMoved)->point, (Point{200, 200}));
    EXPECT_FALSE(GetPointerLock(top).anchored);
}

/// Tablets, remote desktops and virtual machines, which don't care where the pointer was put.
TEST_F(InputTest, ALockedPointerFollowsDevicesThatTellPlaces) {
    const Handle top = AddTop("top", {0, 0, 1920, 1080});
    display->PointAt({1800, 300});
    Drain();
    LockPointer(top);
    // The window covers the screen from 0,0, so the place told and the place reported are the
    // same. The places near the edge, the repeated 1919 and the long jumps to 900 and 5 must not
    // be taken for distances from where the pointer was put.
    for (const int x : {1860, 1880, 1900, 1919, 1919, 1840, 900, 5}) {
        display->PointAt({x, 300});
        Drain();
        EXPECT_EQ(Last(Code::PointerMoved)->point, (Point{x, 300}));
    }
    UnlockPointer(top);
    EXPECT_EQ(display->Pointer(), (Point{1800, 300}));
}

/// On Wayland, to put it anywhere while the button is held would let nothing come any more from such devices.
TEST_F(InputTest, APointerThatTheDisplayHoldsIsOnlyPutBack) {
    const Handle top = AddTop("top", {0, 0, 1920, 1080});
    display->PointAt({1800, 300});
    Drain();
    display->holdsPointer = true;
    SetCapture(top);
    LockPointer(top);
    // These places lie partly far off the screen, and the pointer stays at each of them: nothing
    // moves it back before the lock ends.
    for (const int x : {1900, 2500, 9000, -700}) {
        display->PointAt({x, 300});
        Drain();
        EXPECT_EQ(Last(Code::PointerMoved)->point, (Point{x, 300}));
        EXPECT_EQ(display->Pointer(), (Point{x, 300}));
    }
    UnlockPointer(top);
    EXPECT_EQ(display->Pointer(), (Point{1800, 300}));
}

TEST_F(InputTest, FocusReturnsWithTheWindow) {
    const Handle first = AddTop("first");
    const Handle field = AddChild(first, "field", {0, 0, 50, 50});
    Drain();
    EXPECT_EQ(GetFocus(), first);
    SetFocus(field);
    const Handle second = AddTop("second", {600, 100, 700, 200});
    EXPECT_EQ(GetFocus(), second);
    // The sender of this message is the window that takes the focus.
    EXPECT_EQ(Last(Code::FocusLost)->sender, second);
    // Focusing a child of an inactive window activates its top window as well.
    SetFocus(field);
    Drain();
    EXPECT_EQ(GetActive(), first);
    EXPECT_EQ(GetFocus(), field);

    display->LeaveProgram();
    Drain();
    EXPECT_EQ(GetFocus(), 0u);
    SetFocus(second); // in the background nothing may push forward
    EXPECT_EQ(GetActive(), 0u);
    display->Click({610, 110});
    Drain();
    EXPECT_EQ(GetFocus(), second);
    // With this window gone the first one becomes active again and gives the focus to the child
    // that had it last, not to itself.
    Destroy(second);
    Drain();
    EXPECT_EQ(GetFocus(), field);
    // A hidden window can't keep the focus, so it passes to the parent.
    Show(field, false);
    EXPECT_EQ(GetFocus(), first);
}

/// Long work ends, and its dialog closes, before the program reads any input.
TEST_F(InputTest, ADialogThatClosesTakesTheFocusFromNoOtherProgram) {
    const Handle top = AddTop("top");
    const Handle dialog = AddTop("dialog", {200, 200, 300, 300}, top);
    Drain();
    // The display's notice of this is still unread when the dialog goes and the focus is set. Both
    // calls must take it into account, or they would pull the program to the front.
    display->LeaveProgram();
    Destroy(dialog);
    SetFocus(top);
    Drain();
    EXPECT_EQ(GetActive(), 0u);
}

TEST_F(InputTest, KeysGiveCharactersUnlessTheyAreDropped) {
    const Handle top = AddTop("top");
    Drain();
    // One press may carry several characters. Each becomes a message of its own holding a whole
    // code point, even one beyond 16 bits.
    display->Press(Key::None, 0, U"é\U0001F600");
    display->Press(static_cast<Key>('A'), ModifierCtrl, U"\x01");
    Drain();
    EXPECT_EQ(Who(Code::Character), "top top"); // no control characters for windows of the program
    EXPECT_EQ(Last(Code::Character)->character, U'\U0001F600');

    // This procedure replaces the one that takes notes, so it has to note messages itself.
    // Dropping happens while the key message is handled, before the characters of that press are
    // delivered.
    SetProgram(top, [&](Handle window, const Message& message) -> intptr_t {
        if (message.code == Code::KeyDown)
            DropCharacters();
        notes.push_back({"top", message});
        return CallDefault(window, message);
    });
    notes.clear();
    display->Type(U"x");
    display->Press(static_cast<Key>('X'), ModifierAlt, U"x"); // default handling only
    Drain();
    EXPECT_EQ(Who(Code::Character), "");
    // Just the typed key counts here; the one with Alt comes under another code.
    EXPECT_EQ(Who(Code::KeyDown), "top");
}

TEST_F(InputTest, AltAloneOpensTheMenuBar) {
    const Handle top = AddTop("top");
    SetMenuBar(top, AddChild(top, "bar", {0, 0, 10, 10}));
    Drain();
    // Clearing the notes after reading them lets each case below start from nothing.
    const auto count = [&] {
        Drain();
        const std::string names = Who(Code::MenuKey);
        notes.clear();
        return names;
    };
    display->Press(Key::Alt, ModifierAlt);
    display->Release(Key::Alt);
    EXPECT_EQ(count(), "bar");
    // Alt opens the bar on its release, and only if nothing came in between: this click, the F4
    // key and the moved window below each cancel it, as does a Shift key that was down before.
    display->Press(Key::Alt, ModifierAlt);
    display->Press(Button::Left, ModifierAlt);
    display->Release(Button::Left, ModifierAlt);
    display->Release(Key::Alt);
    EXPECT_EQ(count(), "");
    display->Press(Key::Alt, ModifierAlt);
    display->Press(Key::F4, ModifierAlt);
    display->Release(Key::F4, ModifierAlt);
    display->Release(Key::Alt);
    EXPECT_EQ(count(), "");
    display->Press(Key::Alt, ModifierAlt);
    Input moved; // by the desktop
    moved.kind = Input::Kind::Placed;
    moved.surface = 1;
    // The size stays 400 by 300 and only x changes by 10: a mere move of the window is enough to
    // cancel.
    moved.place = {110, 100, 510, 400};
    display->PostInput(moved);
    display->Release(Key::Alt);
    EXPECT_EQ(count(), "");
    display->Press(Key::Shift, ModifierShift);
    display->Press(Key::Alt, ModifierShift | ModifierAlt); // changes the keyboard's layout
    display->Release(Key::Alt, ModifierShift);
    EXPECT_EQ(count(), "");
    // F10 acts on the press already, so no release is needed.
    display->Press(Key::F10);
    EXPECT_EQ(count(), "bar");
}

TEST_F(InputTest, WheelAndMenuGoUpToWhoeverWantsThem) {
    const Handle top = AddTop("top", {100, 100, 500, 400});
    const Handle pane = AddChild(top, "pane", {10, 10, 110, 110});
    AddChild(pane, "inner", {10, 10, 60, 60});
    Drain();
    display->PointAt({125, 125});
    display->Turn(-120);
    DrainModal(top);
    // The modal loop starts with the window under the pointer. The default handling passes the
    // message on to the parent, so it climbs until someone keeps it.
    EXPECT_EQ(Who(Code::Wheel), "inner pane top");
    // The last note is that of the top window, and its point is in that window's coordinates: 125
    // - 100 = 25.
    EXPECT_EQ(Last(Code::Wheel)->point, (Point{25, 25}));
    notes.clear();
    display->Turn(120);
    Drain(); // the main loop gives it to the focus; the program may send it elsewhere
    EXPECT_EQ(Who(Code::Wheel), "top");
    display->Press(Button::Right);
    display->Release(Button::Right);
    Drain();
    EXPECT_EQ(Who(Code::ContextMenu), "inner pane top");
}

TEST_F(InputTest, ADisabledWindowCannotBeClosedAndRaisesTheModalOne) {
    const Handle top = AddTop("top", {100, 100, 500, 400});
    WindowRequest request;
    request.parent = top;
    request.modal = true;
    request.positioned = true;
    request.position = {300, 300};
    request.size = {100, 100};
    request.shown = true;
    const Handle modal = Create(request);
    Enable(top, false);
    Drain();
    display->Close(1);
    // This point is in the disabled window and outside the modal one, which starts at 300,300. The
    // click is dropped but brings the modal window to the front.
    display->Click({110, 110});
    Drain();
    EXPECT_TRUE(Exists(top));
    EXPECT_EQ(Who(Code::LeftDown), "");
    EXPECT_EQ(GetActive(), modal);
    EXPECT_EQ(GetWindowAt({350, 350}), modal);
}

TEST_F(InputTest, LongWorkHearsThatItsWindowWillClose) {
    const Handle top = AddTop("top");
    const Handle other = AddTop("other");
    display->Close(1);
    // The request to close is held back, not lost: it counts again once the window is enabled.
    // Asking doesn't use it up either, since the drain below still closes the window.
    Enable(top, false);
    EXPECT_FALSE(IsCloseWaiting(top));
    Enable(top, true);
    EXPECT_TRUE(IsCloseWaiting(top));
    EXPECT_FALSE(IsCloseWaiting(other));
    Drain();
    EXPECT_FALSE(Exists(top));
    EXPECT_FALSE(IsCloseWaiting(top));
}

TEST_F(InputTest, DialogKeys) {
    const Handle dialog = AddTop("dialog");
    const Handle first = AddChild(dialog, "first", {0, 0, 10, 10}, true);
    // The group is no tab stop itself, but the walk goes through it to its children, so the order
    // is first, second, ok.
    const Handle group = AddChild(dialog, "group", {0, 20, 100, 100});
    const Handle second = AddChild(group, "second", {0, 0, 10, 10}, true);
    const Handle third = AddChild(dialog, "ok", {20, 0, 30, 10}, true, 1);
    Drain();
    const auto press = [&](Key key, uint32_t modifiers = 0) {
        display->Press(key, modifiers);
        DrainModal(dialog);
        return GetFocus();
    };
    EXPECT_EQ(press(Key::Tab), first);
    EXPECT_EQ(press(Key::Tab), second);
    // Arrows follow the same order as Tab here and also leave the group.
    EXPECT_EQ(press(Key::Down), third);
    EXPECT_EQ(press(Key::Tab), first);
    EXPECT_EQ(press(Key::Tab, ModifierShift), third);
    // Disabled controls are skipped: going left from the last one now leads past this one to the
    // first.
    Enable(second, false);
    EXPECT_EQ(press(Key::Left), first);

    press(Key::Enter);
    EXPECT_EQ(Last(Code::Command)->id, 1u);
    // Escape sends the command 2 although no child has that id, whereas Enter needs the button
    // with id 1 to be enabled, as the end of this test shows.
    press(Key::Escape);
    EXPECT_EQ(Last(Code::Command)->id, 2u);
    notes.clear();
    Enable(third, false);
    press(Key::Enter);
    EXPECT_EQ(Who(Code::Command), "");
}

} // namespace

} // namespace Platform::Windows
