/*
 * Gives two push buttons pointer and keyboard input through a test display, then checks the
 * commands that arrive and the colours on the screen. The helpers drain the messages before they
 * look at notes or pixels, so a check sees the effect of the input just before it.
 */
#include "Platform/Controls/PushButton.h"

#include "Platform/Drawing/Theme.h"
#include "Tests/Platform/Windows/Desk.h"

namespace Platform::Controls {

namespace {

using Windows::Button;

class PushButtonTest : public Windows::Desk {
protected:
    PushButtonTest() {
        top = AddTop("top", {100, 100, 500, 400});
        first = Add("First", 7, {10, 10, 90, 35});
        second = Add("Second", 1, {10, 50, 90, 75});
        Drain();
    }

    Handle Add(std::string caption, uint32_t id, Rect place) {
        const Handle button = PushButton::Create(top, std::move(caption), id);
        Windows::SetPlace(button, place);
        return button;
    }

    size_t CountClicks() {
        Drain();
        // Only the first button has the id 7. Clearing the notes afterwards makes each count start
        // from zero.
        const size_t count = static_cast<size_t>(std::ranges::count_if(notes, [](const Noted& note) {
            return note.message.code == Code::Command && note.message.id == 7;
        }));
        notes.clear();
        return count;
    }

    Color ColorOf(Handle button) {
        Drain();
        return display->PixelAt(Windows::GetPlaceOnScreen(button).Corner() + Point{5, 5});
    }

    Handle top = 0;
    Handle first = 0;
    Handle second = 0;
};

TEST_F(PushButtonTest, ClicksNeedPressAndReleaseInside) {
    display->Click({120, 120});
    EXPECT_EQ(CountClicks(), 1u);
    EXPECT_EQ(Windows::GetFocus(), first);
    // The pointer still rests at 120, 120 from the click, so this press begins on the first button
    // and only the release is outside.
    display->Press();
    display->PointAt({300, 300});
    display->Release();
    EXPECT_EQ(CountClicks(), 0u);
    display->Press(); // begins outside
    display->PointAt({120, 120});
    display->Release();
    EXPECT_EQ(CountClicks(), 0u);
    // The key reaches the first button because the click above gave it the focus.
    display->Press(Key::Space);
    EXPECT_EQ(CountClicks(), 0u);
    display->Release(Key::Space);
    EXPECT_EQ(CountClicks(), 1u);
    Windows::Enable(first, false);
    display->Click({120, 120});
    EXPECT_EQ(CountClicks(), 0u);
}

TEST_F(PushButtonTest, TheButtonThatEnterPressesIsHighlighted) {
    namespace Theme = Drawing::Theme;
    // Nothing has set the focus yet, and the second button has the highlight until the first one
    // is focused.
    EXPECT_EQ(ColorOf(second), Theme::Highlight);
    EXPECT_EQ(ColorOf(first), Theme::Window);
    Windows::SetFocus(first);
    EXPECT_EQ(ColorOf(second), Theme::Window);
    EXPECT_EQ(ColorOf(first), Theme::Highlight);
    Windows::Enable(top, false); // waits for a dialog, but doesn't turn grey
    Windows::Invalidate(top);
    EXPECT_EQ(ColorOf(second), Theme::Window);
}

} // namespace

} // namespace Platform::Controls
