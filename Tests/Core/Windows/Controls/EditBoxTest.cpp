/*
 * Types into edit boxes and text windows through the display and checks which characters they
 * take, what values they give and what they tell their handlers. Notes turns each callback into a
 * word, so one string shows both which calls came and in what order. Show gives a box the focus
 * and then empties the notes; Take reads and empties them, so an expectation covers just what
 * happened since. Later tests put the boxes where others also want the keys or the last word: in a
 * list, in a dialog and under handlers that destroy them.
 */
#include "Core/Windows/Controls/EditBox.h"

#include "Core/Windows/Controls/IntEditBoxFormatter.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Controls/TextWindow.h"
#include "Core/Windows/WindowFixture.h"
#include "Platform/Controls/ListView.h"

#include <string>

namespace Core::Windows::Controls {

using Platform::Windows::Key;
using Types::MakeRef;
using Types::String;
using Types::Expression::Kind;

namespace {

struct Notes : EditBoxHandler, TextWindowHandler {
    void OnCancel(EditBox&) override { text += "cancel "; }
    void OnTextChanged(EditBox&) override { text += "changed "; }
    void OnTextChanged(TextWindow&) override { text += "changed "; }
    bool OnCommit(EditBox&, bool byEnter) override {
        text += byEnter ? "enter " : "commit ";
        // The answer to a commit. With false a test plays a handler that turns down a valid text.
        return accepts;
    }
    void OnReject(EditBox&) override { text += "reject "; }

    std::string Take() { return std::exchange(text, {}); }

    std::string text;
    bool accepts = true;
};

class EditBoxes : public WindowFixture {
protected:
    EditBoxes() { Settle(); }
    // The members of this class, notes among them, are destroyed before those of the base class,
    // so the system has to end here.
    ~EditBoxes() override { system.reset(); } // boxes tell their handler until the end

    template <typename T>
    T* Show(T* box) {
        box->Move({10, 10}, {200, 24});
        box->SetFocus();
        Settle();
        // Taking the focus may have made another box commit into the same notes.
        notes.Take();
        return box;
    }
    // The keys go to whatever has the focus and the box is only read, so it must have been shown
    // before.
    std::string Type(const SubClassWindow& box, std::u32string_view text) {
        display->Type(text);
        Settle();
        return box.GetText().ToStdString();
    }

    Notes notes;
    Window* window = Open();
};

} // namespace

TEST(IntEditBoxFormatters, AcceptNumbersInTheirRange) {
    const IntEditBoxFormatter natural(0, 100);
    // Spaces around the number and a plus sign are allowed, and both ends of the range belong to
    // it.
    for (const char32_t* const text : {U"42", U"  42 ", U"0", U"100", U"+7"})
        EXPECT_TRUE(natural.Validate(String::FromUtf32(text)));
    // The last number is 2^64 + 1, which would pass as 1 if the sum wrapped around in 64 bits.
    for (const char32_t* const text :
         {U"", U" ", U"-", U"-1", U"101", U"42a", U"4 2", U"12345678901", U"18446744073709551617"})
        EXPECT_FALSE(natural.Validate(String::FromUtf32(text)));
    EXPECT_FALSE(natural.Validate(nullptr));
    const IntEditBoxFormatter all(INT32_MIN, INT32_MAX);
    EXPECT_TRUE(all.Validate(U"-2147483648"));
    // One above INT32_MAX, which 32 bits would turn into the allowed minimum.
    EXPECT_FALSE(all.Validate(U"2147483648"));
}

TEST_F(EditBoxes, TakeOnlyTheCharactersOfTheirKind) {
    EXPECT_EQ(Type(*Show(EditBox::Create(*window, &notes)), U"a1-é"), "a1-é");
    // Characters are judged one by one, not the text as a whole: the minus stays although "1-2" is
    // no integer.
    EXPECT_EQ(Type(*Show(EditBox::CreateInteger(*window, &notes)), U"a1-b2"), "1-2");
    EXPECT_EQ(Type(*Show(EditBox::CreateMeasure(*window, &notes, Kind::Length)), U"1.5xm!"), "1.5m");
    const auto formatted = [&](int minimum) {
        return Show(EditBox::CreateFormatted(*window, &notes, MakeRef<IntEditBoxFormatter>(minimum, 100)));
    };
    // A minus is of no use where the minimum is 0, so the box drops it. With a minimum of -5 it
    // stays.
    EXPECT_EQ(Type(*formatted(0), U"-12a"), "12");
    EXPECT_EQ(Type(*formatted(-5), U"-12a"), "-12");
    Press(Key::Backspace, 0, U"\b");
    // Three characters were taken and one was deleted. The refused letter is no change.
    EXPECT_EQ(notes.Take(), "changed changed changed changed ");
}

TEST_F(EditBoxes, GiveTheirValues) {
    EditBox* const length = EditBox::CreateMeasure(*window, nullptr, Kind::Length);
    float value = 7;
    // Half an inch is 0.5 * 0.0254 = 0.0127 metres, and 5 feet 6 inches are 66 inches or 1.6764
    // metres.
    for (const auto& [text, expected] :
         {std::pair{U"1/2\"", 0.0127f}, {U"1.5m", 1.5f}, {U"5' 6\"", 1.6764f}}) {
        length->SetText(String::FromUtf32(text));
        EXPECT_TRUE(length->GetMeasureValue(value));
        EXPECT_NEAR(value, expected, 1e-6f);
    }
    // A mass is no length. The call fails and leaves the variable at the value from the last
    // round, while EvaluateMeasure answers 0.
    length->SetText(U"1.5kg");
    EXPECT_FALSE(length->GetMeasureValue(value));
    EXPECT_NEAR(value, 1.6764f, 1e-6f);
    EXPECT_EQ(length->EvaluateMeasure(), 0);
    EXPECT_FALSE(length->IsValid());
    length->SetMeasureValue(2.5f);
    EXPECT_EQ(length->EvaluateMeasure(), 2.5f);

    EditBox* const number = EditBox::CreateInteger(*window, nullptr);
    // Reading is lenient: it skips the space in front, stops at the first character that doesn't
    // belong to the number, gives 0 where there is none and stops at INT32_MAX where it is too
    // large.
    for (const auto& [text, expected] :
         {std::pair{U" -42 apples", -42}, {U"x", 0}, {U"99999999999", INT32_MAX}}) {
        number->SetText(String::FromUtf32(text));
        EXPECT_EQ(number->GetIntValue(), expected);
    }
}

TEST_F(EditBoxes, TellOfEveryChangeThatTheUserMakes) {
    // Setting the text from code is not reported, only what the user does.
    Show(EditBox::Create(*window, &notes))->SetText(U"abc");
    Settle();
    EXPECT_EQ(notes.Take(), "");
    Press(Key::Delete);
    EXPECT_EQ(notes.Take(), "changed ");
    display->WriteClipboard("x");
    // Pasting counts as one change, like a key.
    display->Press(Key::Insert, Platform::Windows::ModifierShift);
    Settle();
    EXPECT_EQ(notes.Take(), "changed ");
    Press(Key::Left);
    EXPECT_EQ(notes.Take(), "");
}

TEST_F(EditBoxes, CommitValidTextsOnly) {
    // It has no handler, so the notes hold just the words of the other box.
    EditBox* const other = EditBox::Create(*window, nullptr);
    EditBox* const box = EditBox::CreateFormatted(*window, &notes, MakeRef<IntEditBoxFormatter>(1, 9),
                                                  EditBox::WantsEnterAndEscape);
    // Gives the box the focus and takes it away again. Show empties the notes in between, so the
    // answer is what leaving alone has caused.
    const auto leave = [&] {
        Show(box);
        other->SetFocus();
        return notes.Take();
    };
    box->SetText(U"5");
    Show(box);
    Press(Key::Enter, 0, U"\r");
    Press(Key::Escape, 0, U"\x1B");
    EXPECT_EQ(notes.Take(), "enter cancel ");
    EXPECT_EQ(leave(), "commit ");
    notes.accepts = false;
    // A handler that answers false is told to reject right after its commit.
    EXPECT_EQ(leave(), "commit reject ");
    // 50 is outside 1 to 9. Enter then tells nothing, and leaving rejects the text without asking
    // for a commit.
    box->SetText(U"50");
    Show(box);
    Press(Key::Enter);
    EXPECT_EQ(notes.Take(), "");
    EXPECT_EQ(leave(), "reject ");
    // Destroying a box takes its focus away. SetClosing comes first, so that this isn't reported
    // as leaving.
    Show(box)->SetClosing();
    box->Destroy();
    EXPECT_EQ(notes.Take(), "");
}

/// As in-place editors are, when their value is taken.
TEST_F(EditBoxes, MayBeDestroyedByTheirHandlers) {
    struct Destroyer : EditBoxHandler {
        bool OnCommit(EditBox& box, bool) override {
            // The box is gone after this call. The false returned next would otherwise lead to
            // OnReject, which must not be called for it.
            OnTextChanged(box);
            return false;
        }
        void OnTextChanged(EditBox& box) override {
            box.SetClosing();
            box.Destroy();
        }
        void OnReject(EditBox&) override { ADD_FAILURE(); }
    } destroyer;
    const WindowHandle other = *EditBox::Create(*window, nullptr);
    // Enter, the loss of focus and a typed character reach the handler in three ways, and it
    // destroys the box in each.
    for (const auto& act : std::initializer_list<std::function<void()>>{
             [&] { Press(Key::Enter); }, [&] { other.SetFocus(); }, [&] { display->Type(U"a"); }}) {
        // A handle is kept instead of the pointer, since it can still be asked once the box object
        // is gone.
        const WindowHandle box = *Show(EditBox::Create(*window, &destroyer, EditBox::WantsEnterAndEscape));
        act();
        Settle();
        EXPECT_FALSE(box.Exists());
    }
}

/// A list as in property tables, with an editor in it.
struct List : SubClassWindow {
    intptr_t HandleMessage(const Message& message) override {
        // The base class sets its colours first; MarkInvalid has to come after it to change the
        // text colour of the canvas.
        const intptr_t answer = SubClassWindow::HandleMessage(message);
        if (message.code == Platform::Windows::Code::FieldColors) {
            EditBox::MarkInvalid(message);
            color = message.canvas->TextColor();
        }
        return answer;
    }
    Platform::Drawing::Color color = 0;
};

TEST_F(EditBoxes, AreRedInListsWhileTheyAreNotValid) {
    List* const list = SubClassWindow::Wrap(std::make_unique<List>(),
                                            Platform::Controls::ListView::Create(window->GetHandle()));
    list->Move({}, {300, 200});
    EditBox* const box = Show(EditBox::CreateMeasure(*list, &notes, Kind::Length, 0));
    Type(*box, U"1.5");
    EXPECT_EQ(list->color, Theme::Text);
    // The letter can be typed into a length, but "1.5d" is none. "1.5" alone is valid, so deleting
    // the letter brings the usual colour back.
    Type(*box, U"d");
    EXPECT_EQ(list->color, Theme::InvalidText);
    Press(Key::Backspace, 0, U"\b");
    EXPECT_EQ(list->color, Theme::Text);
}

struct EditDialog : Window {
    // The dialog is destroyed when it ends, so it writes to a string that the test keeps.
    explicit EditDialog(std::string& notes) : notes(notes) {}
    bool OnCreate(Event&) override {
        // Tab follows the order of creation: edit box, text window, button.
        edit = EditBox::Create(*this, nullptr);
        text = TextWindow::Create(*this, TextWindow::HasEdge);
        confirm = PushButton::Create(*this, U"OK", 1);
        edit->SetFocus();
        return true;
    }
    void OnCommand(Event&, const WindowHandle&, uint32_t, uint32_t id) override {
        notes += std::to_string(id);
    }
    std::string& notes;
    EditBox* edit = nullptr;
    TextWindow* text = nullptr;
    PushButton* confirm = nullptr;
};

TEST_F(EditBoxes, LeaveEnterToTheDialogAndTextWindowsKeepIt) {
    std::string commands;
    auto made = std::make_unique<EditDialog>(commands);
    EditDialog& dialog = *made;
    // The steps are handed over before RunModal, which doesn't return until the last of them ends
    // the dialog. The reference stays good meanwhile, as moving the pointer doesn't move the
    // dialog.
    Play({[&] { display->Press(Key::Enter, 0, U"\r"); },
          [&] {
              EXPECT_EQ(commands, "1");
              // With the button disabled, Enter must give no second command.
              dialog.confirm->Enable(false);
              display->Press(Key::Enter, 0, U"\r");
              display->Press(Key::Tab, 0, U"\t");
          },
          [&] {
              EXPECT_EQ(commands, "1");
              EXPECT_TRUE(dialog.text->HasFocus());
              display->Type(U"a");
              // A text window takes Enter as a line break, so the button isn't pressed.
              display->Press(Key::Enter, 0, U"\r");
              display->Type(U"b");
          },
          [&] {
              EXPECT_EQ(dialog.text->GetText(), String(U"a\nb"));
              // A disabled button can't take the focus, so it is enabled before Tab leaves the
              // text window.
              dialog.confirm->Enable(true);
              display->Press(Key::Tab, 0, U"\t");
          },
          [&] {
              EXPECT_TRUE(dialog.confirm->HasFocus());
              dialog.EndModal();
          }});
    Window::RunModal(std::move(made), {}, U"Dialog", 0, 300, 200);
}

TEST_F(EditBoxes, TextWindowsTellOfTypingEvenWhereItIsRefused) {
    TextWindow* const text = TextWindow::Create(*window, TextWindow::IsReadOnly);
    text->SetHandler(&notes);
    Show(text)->SetText(U"fixed");
    EXPECT_EQ(Type(*text, U"x"), "fixed");
    // The one word comes from the refused key; SetText added none.
    EXPECT_EQ(notes.Take(), "changed ");
}

} // namespace Core::Windows::Controls
