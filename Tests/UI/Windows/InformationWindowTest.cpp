/*
 * Opens the information popup for an owner window and checks its place, its size and what closes
 * it. Show settles and returns the window that then has the focus, so the tests count on the popup
 * taking it.
 */
#include "UI/Windows/InformationWindow.h"

#include "Core/Windows/WindowFixture.h"

namespace {

using namespace Core::Windows;
using UI::Windows::InformationWindow;

class InformationWindowTest : public WindowFixture {
protected:
    InformationWindowTest() { Settle(); }

    WindowHandle Show(const Core::Types::String& text, Vector2i corner = {100, 100}) {
        InformationWindow::Open(*owner, text, corner);
        Settle();
        return Platform::Windows::GetFocus();
    }

    Window* owner = Open();
};

TEST_F(InformationWindowTest, ShowsAllLinesOnTheScreen) {
    const WindowHandle one = Show(U"Fixtures: 4");
    const auto line = PlaceOf(one);
    EXPECT_EQ(line.left, 100);
    // The popup begins 4 pixels below the corner that was asked for, but exactly at its left.
    EXPECT_EQ(line.top, 104);
    one.Destroy();
    // This corner leaves 20 x 10 pixels of the 1920 x 1080 screen, so the popup moves back until
    // it ends at both edges.
    const auto lines = PlaceOf(Show(U"Fixtures: 4\nChannels: 1-4\nLayers: Stage", {1900, 1070}));
    EXPECT_GT(lines.Size().height, 2 * line.Size().height);
    EXPECT_EQ(lines.right, 1920);
    EXPECT_EQ(lines.bottom, 1080);
    Core::Types::String word = U"0123456789 ";
    Core::Types::String endless = word;
    // Five doublings make 32 * 11 = 352 characters in one line, which must wrap and not widen the
    // popup.
    for (int i = 0; i < 5; ++i)
        endless = endless + endless;
    EXPECT_LE(PlaceOf(Show(endless)).Size().width, 490);
}

TEST_F(InformationWindowTest, HasRoomForEachLineAtAnyDpi) {
    const Core::Types::String text = U"Patch: 1.1, 1.17, 1.33, 1.49";
    for (const int dpi : {96, 144, 192}) {
        // The owner is opened anew for each DPI, as Begin starts over with another display
        // setting.
        Begin(dpi);
        owner = Open();
        Settle();
        const auto font = Font::System(dpi);
        const int margins = 2 * Theme::Scale(3, dpi);
        // A limit of 2000 keeps the measured text on one line, so the popup must be as wide as the
        // text and its two margins.
        EXPECT_EQ(Show(text).GetClientSize().x, MeasureWrappedText(text, font, 2000).x + margins) << dpi;
    }
}

TEST_F(InformationWindowTest, GoesWithAClickEscapeOrTheFocus) {
    WindowHandle popup = Show(U"Text");
    // If the popup hadn't taken the focus, the clicks below would go to the owner.
    ASSERT_FALSE(popup == *owner);
    const auto place = PlaceOf(popup);
    display->PointAt(place.Centre());
    display->Press(Platform::Windows::Button::Right);
    display->Release(Platform::Windows::Button::Right);
    Settle();
    EXPECT_TRUE(popup.Exists());
    // The press closes it without waiting for the release, which is sent later so that the button
    // isn't left down.
    display->Press(Platform::Windows::Button::Left);
    Settle();
    EXPECT_FALSE(popup.Exists());
    display->Release(Platform::Windows::Button::Left);

    popup = Show(U"Text");
    Press(Platform::Windows::Key::Escape);
    EXPECT_FALSE(popup.Exists());

    popup = Show(U"Text");
    owner->SetFocus();
    Settle();
    EXPECT_FALSE(popup.Exists());
}

} // namespace
