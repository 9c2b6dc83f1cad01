#include "Tests/Platform/Windows/Desk.h"

namespace Platform::Windows {

namespace {

TEST_F(Desk, AScrollBarFollowsThePointerAndTellsItsWindow) {
    WindowRequest request;
    request.positioned = true;
    request.position = {100, 100};
    request.size = {214, 200}; // the bar is 14 wide
    request.scrollUpright = true;
    request.shown = true;
    request.program = Note("top");
    const Handle top = Create(request);
    SetScroll(top, true, {0, 999, 200, 0}); // a thumb of 40 pixels, which can travel 160
    Drain();
    display->PointAt({307, 120});
    display->Press();
    display->PointAt({307, 200});
    Drain();
    EXPECT_EQ(Last(Code::Scrolled)->value, 400);
    display->PointAt({307, 5000});
    Drain();
    EXPECT_EQ(Last(Code::Scrolled)->value, 800);
    display->Release();
    Drain();
    display->Click({307, 110}); // in the channel: a page back
    Drain();
    EXPECT_EQ(Last(Code::Scrolled)->value, 600);
    EXPECT_EQ(GetScroll(top, true).position, 600);

    // Pages go on while the button is held, up to the pointer.
    display->PointAt({307, 105});
    display->Press();
    for (int i = 0; i < 500 && GetScroll(top, true).position > 0; ++i) {
        Drain();
        WaitForMessages(20);
    }
    EXPECT_EQ(GetScroll(top, true).position, 0);
}

} // namespace

} // namespace Platform::Windows
