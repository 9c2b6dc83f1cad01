/*
 * Drives an edit box with clicks, keys and typed text, and checks its text, its caret and the
 * calls it makes to its handler. The fixture is that handler itself and appends a word to log for
 * each call, so that a test can compare the calls and their order in one string. Each test first
 * clicks into the box, which gives it the focus and selects the text that it holds.
 */
#include "UI/Support/Widgets/GxUiEditBox.h"

#include "Core/Windows/KeyBinding.h"
#include "UI/Support/WidgetFixture.h"

using namespace UI::Support;
using Core::Types::MakeRef;
using Core::Types::String;
using namespace Platform::Windows;

namespace {

class GxEditBox : public WidgetFixture, public GxUiEditBoxHandler {
protected:
    // The box needs its parent, so parent has to be declared before box below.
    GxEditBox() : parent(MakeRef<GxUiWindow>(*space)), box(MakeRef<GxUiEditBox>(*parent, *this)) {
        parent->SetBounds(Place(0, 0, 300, 100));
        box->SetBounds(Place(10, 10, 100, 16));
        box->SetText(U"25");
    }

    // Rejects just the text "x"; the commit test relies on that.
    bool IsEditBoxTextValid(GxUiEditBox&) override { return !(box->GetText() == String(U"x")); }
    void OnEditBoxCommitted(GxUiEditBox&) override { log += "committed "; }
    void OnEditBoxCancelled(GxUiEditBox&) override { log += "cancelled "; }
    void OnEditBoxFocusLost(GxUiEditBox&) override { log += "lost "; }
    void OnEditBoxTab(GxUiEditBox&, uint32_t) override { log += "tab "; }

    std::string GetText() const { return box->GetText().ToStdString(); }

    Ref<GxUiWindow> parent;
    Ref<GxUiEditBox> box;
    std::string log;
};

TEST_F(GxEditBox, EditsByWholeCharacters) {
    ClickAt({20, 15});
    // The accent is a code point of its own that combines with the e. Backspace has to take both,
    // or "ea" would be left.
    Type(U"e\u0301a"); // all was selected
    Press(Key::Left);
    Press(Key::Backspace);
    EXPECT_EQ(GetText(), "a");
    Press(Key::End);
    Type(U"bc\U0001F600"); // one code point, although UTF-16 has two units
    Press(Key::Left, ModifierShift);
    Press(Key::Left, ModifierShift);
    Press(Key::Delete);
    EXPECT_EQ(GetText(), "ab");
    // Selects "ab" from its end, which leaves the caret at the front. Right then drops the
    // selection and goes to its far end; one step from the caret would give "acb".
    Press(Key::Home, ModifierShift);
    Press(Key::Right); // to the end of what was selected
    Type(U"c");
    EXPECT_EQ(GetText(), "abc");
    Press(Key::Home);
    Press(Key::Delete);
    EXPECT_EQ(GetText(), "bc");
}

TEST_F(GxEditBox, CommitsAndRestores) {
    ClickAt({20, 15});
    Type(U"x");
    Press(Key::Enter);
    EXPECT_EQ(log, "") << "the handler rejects it";
    Type(U"y");
    Press(Key::Enter);
    // A commit keeps the focus, so Tab still arrives here. It also makes "xy" the text that Escape
    // brings back.
    Press(Key::Tab);
    Type(U"z");
    Press(Key::Escape);
    EXPECT_EQ(GetText(), "xy");
    EXPECT_EQ(log, "committed tab lost cancelled ");
    EXPECT_EQ(space->GetFocus(), nullptr);

    log = {};
    ClickAt({20, 15});
    Type(U"5");
    // A click elsewhere restores the text too, but reports just the lost focus and no cancel.
    ClickAt({200, 50}); // another widget
    EXPECT_EQ(GetText(), "xy");
    EXPECT_EQ(log, "lost ");
}

TEST_F(GxEditBox, TakesOnlyWhatIsAllowed) {
    box->allowedCharacters = U"0123456789";
    ClickAt({20, 15});
    // The letter is dropped alone; the digits around it still go in.
    Type(U"1a2");
    EXPECT_EQ(GetText(), "12");
}

/// Else the view behind would end what is being edited, at the press or at the release.
TEST_F(GxEditBox, KeepsEscapeForItself) {
    ClickAt({20, 15});
    EXPECT_TRUE(space->HandleKeyEvent(Core::Windows::KeyCode::Escape, true, 0));
    // The press is taken but changes nothing yet. The release ends the editing, and the loss of
    // focus is reported before the cancel.
    EXPECT_EQ(log, "");
    EXPECT_TRUE(space->HandleKeyEvent(Core::Windows::KeyCode::Escape, false, 0));
    EXPECT_EQ(log, "lost cancelled ");
    EXPECT_FALSE(space->HandleKeyEvent(Core::Windows::KeyCode::Escape, true, 0));

    // A release alone belongs to a menu that was closed by the press.
    ClickAt({20, 15});
    space->HandleKeyEvent(Core::Windows::KeyCode::Escape, false, 0);
    EXPECT_EQ(space->GetFocus(), box.Get());
}

TEST_F(GxEditBox, KeepsTheCaretInSight) {
    box->SetText(U"A text that is much longer than the box");
    ClickAt({20, 15});
    // End comes twice, so the text has to scroll back as well as forth. The box reaches from 10 to
    // 110, and the caret must stay inside at both ends.
    for (const Key key : {Key::End, Key::Home, Key::End}) {
        Press(key);
        PrimitiveBuffer buffer(false);
        space->RenderWindows(buffer, {400, 300});
        // The caret is the last that is drawn, one pixel wide.
        const auto& caret = buffer.GetTriangles().records.GetLast().vertices[1].position;
        EXPECT_EQ(caret.x, key == Key::Home ? 13 : 108);
        // Two triangles make up the rectangle of the caret, in a batch of its own.
        EXPECT_EQ(buffer.GetTriangles().batches.GetLast().count, 2u);
    }
}

} // namespace
