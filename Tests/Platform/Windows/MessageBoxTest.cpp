/*
 * Checks which answer a message box gives for keys, how it treats its owner, where it opens and
 * what it does without a display. ShowMessageBox returns only after the box has closed, so a test
 * can't act on it from outside. Ask therefore posts the action beforehand, and the box's own loop
 * runs it. Such an action has to end the box, by a key or by destroying its owner.
 */
#include "Platform/Windows/MessageBox.h"

#include "Tests/Platform/Windows/Desk.h"

#include <functional>

namespace Platform::Windows {

namespace {

class MessageBoxTest : public Desk {
protected:
    /// Opens a box and does something to it as soon as it is there; the box is the newest surface.
    uint32_t Ask(uint32_t buttons, const std::function<void()>& act, uint32_t standard = AnswerNone,
                 Handle owner = 0, std::string text = "Two lines\nof text") {
        const Handle helper = Create({}); // never shown
        // The first call runs in the box's loop and posts the action anew, behind whatever is
        // queued by then. Both calls keep copies of what they need.
        PostCall(helper, [=] { PostCall(helper, act); });
        MessageBoxRequest request;
        request.owner = owner;
        request.text = std::move(text);
        request.caption = "Caption";
        request.buttons = buttons;
        request.defaultAnswer = standard;
        const uint32_t answer = ShowMessageBox(request);
        Destroy(helper);
        return answer;
    }
};

TEST_F(MessageBoxTest, AnswersByKeys) {
    const auto press = [this](std::vector<Key> keys) {
        // The keys are copied into the inner function because it runs later, after the call that
        // made it has ended.
        return [this, keys] {
            for (const Key key : keys) {
                display->Press(key);
                display->Release(key);
            }
        };
    };
    struct Case {
        uint32_t buttons;
        uint32_t standard;
        std::vector<Key> keys;
        uint32_t answer;
    };
    // Escape answers Cancel where there is one, the only button where there is just OK, and No
    // where that is the default. With Yes and No and no default it does nothing, so the Space
    // after it presses Yes. Tab and Right go from the default button, or else the first, to the
    // next.
    const Case cases[] = {
        {AnswerOk, AnswerNone, {Key::Enter}, AnswerOk},
        {AnswerOk, AnswerNone, {Key::Escape}, AnswerOk},
        {AnswerYes | AnswerNo, AnswerNo, {Key::Enter}, AnswerNo},
        {AnswerYes | AnswerNo, AnswerNone, {Key::Escape, Key::Space}, AnswerYes}, // Escape does nothing
        {AnswerYes | AnswerNo, AnswerNo, {Key::Escape}, AnswerNo},
        {AnswerYes | AnswerNo | AnswerCancel, AnswerNone, {Key::Escape}, AnswerCancel},
        {AnswerYes | AnswerNo | AnswerCancel, AnswerNo, {Key::Tab, Key::Enter}, AnswerCancel},
        {AnswerYes | AnswerNo | AnswerCancel, AnswerNone, {Key::Right, Key::Enter}, AnswerNo},
    };
    for (const Case& item : cases)
        EXPECT_EQ(Ask(item.buttons, press(item.keys), item.standard), item.answer);
}

TEST_F(MessageBoxTest, ItsOwnerWaitsAndGetsTheFocusBack) {
    const Handle owner = AddTop("owner");
    const Handle field = AddChild(owner, "field", {0, 0, 50, 50});
    const Handle other = AddTop("other", {600, 100, 700, 200});
    SetFocus(field);
    Drain();
    const uint32_t answer = Ask(
        AnswerOk,
        [&] {
            // The owner given is a child, yet its whole top window is blocked, while other windows
            // stay usable.
            EXPECT_FALSE(IsEnabled(field));
            EXPECT_TRUE(IsEnabled(other));
            EXPECT_EQ(ModalDepth, 1);
            display->Press(Key::Enter);
        },
        AnswerNone, field);
    EXPECT_EQ(answer, AnswerOk);
    EXPECT_TRUE(IsEnabled(field));
    EXPECT_EQ(GetFocus(), field);

    // The owner dies with its box open.
    EXPECT_EQ(Ask(
                  AnswerOk, [&] { Destroy(owner); }, AnswerNone, owner),
              AnswerNone);
}

TEST_F(MessageBoxTest, OpensInTheMiddleOfItsOwner) {
    // The middle is (1000 + 1600) / 2 = 1300 and (200 + 800) / 2 = 500. The owner passed is the
    // small child in the corner, so this shows that the box is centred on the top window.
    const Handle field = AddChild(AddTop("owner", {1000, 200, 1600, 800}), "field", {0, 0, 50, 50});
    Rect place;
    const auto look = [&] {
        place = GetPlace(GetTopLevels().back());
        display->Press(Key::Enter);
    };
    Ask(AnswerOk, look, AnswerNone, field);
    EXPECT_EQ(place.Centre(), (Point{1300, 500}));
}

TEST_F(MessageBoxTest, StaysOnItsScreenWhenTheDpiGrows) {
    Rect place;
    const auto grow = [&] {
        display->SetDpi(192);
        // The box must handle the change to twice the 96 dpi before its place is read, so the
        // queue is drained inside its own loop.
        Drain();
        place = GetPlace(GetTopLevels().back());
        display->Press(Key::Enter);
    };
    std::string text;
    // So many lines make the box higher than 700 pixels once it has grown, so that staying within
    // the work area is a real demand.
    for (int i = 0; i < 22; ++i)
        text += "Line\n";
    Ask(AnswerOk, grow, AnswerNone, 0, text);
    EXPECT_GT(place.Height(), 700);
    EXPECT_LE(place.bottom, GetMonitorAt(place.Centre()).work.bottom);
}

TEST_F(MessageBoxTest, WithoutADisplayTheTextGoesToTheErrorStream) {
    // The window system is ended before the box is asked for. The fixture's destructor stops it
    // once more afterwards.
    Stop();
    testing::internal::CaptureStderr();
    EXPECT_EQ(ShowMessageBox({0, "No space left", "Caption"}), AnswerNone);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "Caption\nNo space left\n");
}

} // namespace

} // namespace Platform::Windows
