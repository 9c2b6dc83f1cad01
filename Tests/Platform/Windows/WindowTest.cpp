/*
 * Drives windows through creation, placing, painting, states and changes of scale on a simulated
 * desktop. notes has the messages that windows received, while display has what reached the
 * desktop: pixels, pointer shapes and the state of surfaces, which are numbered from 1 in order of
 * creation and which ordinary children don't have. Input and scale changes put into display are
 * taken in by Drain, so tests call it before they look.
 */
#include "Platform/Controls/PushButton.h"
#include "Platform/Drawing/Theme.h"
#include "Tests/Platform/Windows/Desk.h"

namespace Platform::Windows {

namespace {

class WindowTest : public Desk {};

TEST_F(WindowTest, CreationCanBeRefusedAndDeathIsOrdered) {
    WindowRequest request;
    request.program = [this](Handle window, const Message& message) -> intptr_t {
        notes.push_back({"refusing", message});
        // -1 from Code::Create refuses the window: Create gives 0, but the program still gets
        // Code::Destroy for what it may have set up.
        return message.code == Code::Create ? -1 : CallDefault(window, message);
    };
    EXPECT_EQ(Create(request), 0u);
    EXPECT_EQ(Who(Code::Destroy), "refusing");
    EXPECT_TRUE(GetTopLevels().empty());

    notes.clear();
    const Handle top = AddTop("top");
    const Handle child = AddChild(top, "child", {0, 0, 10, 10});
    const Handle owned = AddTop("owned", {0, 0, 50, 50}, child);
    EXPECT_EQ(GetOwner(owned), top); // a child as owner means its top-level
    bool childLived = false;
    SetProgram(top, [&](Handle window, const Message& message) -> intptr_t {
        // A parent hears Code::Destroy while its children still exist; Code::Destroyed then goes
        // from the inside out, to child, owned and top.
        if (message.code == Code::Destroy) {
            childLived = Exists(child);
            Destroy(window); // a second time: nothing
        }
        notes.push_back({"top", message});
        return CallDefault(window, message);
    });
    Destroy(top);
    EXPECT_TRUE(childLived);
    EXPECT_EQ(Who(Code::Destroyed), "child owned top");
    EXPECT_FALSE(Exists(top) || Exists(child) || Exists(owned));
    EXPECT_EQ(Send(child, Code::Paint), 0);
    // A handle isn't given out again at once, or an old copy of it would mean the new window.
    EXPECT_NE(AddTop("next"), top);
}

TEST_F(WindowTest, AHandlerMayDestroyItsOwnWindow) {
    const Handle top = AddTop("top");
    const Handle child = AddChild(top, "child", {0, 0, 50, 50});
    auto object = std::make_shared<int>(7);
    SetProgram(child, [object](Handle window, const Message& message) -> intptr_t {
        if (message.code == Code::LeftDown)
            Destroy(window);
        // After the reset below, the program has the only reference to the number. If Destroy
        // freed the running program at once, this would read freed memory.
        return *object; // the procedure is still whole
    });
    object.reset();
    display->Click({110, 110});
    Drain();
    EXPECT_FALSE(Exists(child));
    EXPECT_TRUE(Exists(top));
}

TEST_F(WindowTest, PlacesFramesAndBars) {
    const Handle top = AddTop("top", {100, 100, 500, 400});
    EXPECT_EQ(Last(Code::SizeChanged)->size, (Size{400, 300}));

    WindowRequest request;
    request.kind = WindowRequest::Kind::Child;
    request.parent = top;
    request.control = [](Handle, const Message& message) -> intptr_t {
        return message.code == BarHeight ? 23 : 0;
    };
    const Handle bar = Create(request);
    SetMenuBar(top, bar);
    // The bar asks for 23 pixels, so 300 becomes 277 and the client area's origin on the screen
    // moves from 100 to 123.
    EXPECT_EQ(GetClientSize(top), (Size{400, 277}));
    EXPECT_EQ(Last(Code::SizeChanged)->size, (Size{400, 277}));
    EXPECT_EQ(ToScreen(top, {0, 0}), (Point{100, 123}));
    EXPECT_TRUE(GetChildren(top).empty());
    SetMenuBar(top, 0);
    EXPECT_EQ(Last(Code::SizeChanged)->size, (Size{400, 300}));
    EXPECT_TRUE(Exists(bar));

    // A scroll bar takes its room only while there is something to scroll.
    request = {};
    request.kind = WindowRequest::Kind::Child;
    request.parent = top;
    request.position = {-20, 10};
    request.size = {200, 100};
    request.border = true;
    request.scrollUpright = true;
    const Handle pane = Create(request);
    EXPECT_EQ(GetClientSize(pane), (Size{198, 98}));
    // The range 0 to 299 with a page of 98 ends at 299 - 98 + 1 = 202, so 500 is cut to that. The
    // bar then takes 14 pixels: 198 becomes 184.
    SetScroll(pane, true, {0, 299, 98, 500});
    EXPECT_EQ(GetScroll(pane, true).position, 202);
    EXPECT_EQ(GetClientSize(pane), (Size{184, 98}));
    // From 0 to 97 are 98 steps, which fit the page, so the bar gives its room back.
    SetScroll(pane, true, {0, 97, 98, 0});
    EXPECT_EQ(GetClientSize(pane), (Size{198, 98}));
    EXPECT_EQ(GetPlaceOnScreen(pane), (Rect{80, 110, 280, 210}));

    // Stored places come from files.
    SetPlace(top, {0, 0, 2'000'000'000, -5});
    EXPECT_EQ(GetPlace(top), (Rect{0, 0, 1920, 1}));
}

TEST_F(WindowTest, TheDefaultPlaceIsCentredAndSteps) {
    WindowRequest request;
    request.size = {400, 200};
    request.shown = true;
    // Centred on 1920 x 1080: (1920 - 400) / 2 = 760 and (1080 - 200) / 2 = 440. The next one
    // steps 24 pixels right and down.
    EXPECT_EQ(GetPlace(Create(request)), (Rect{760, 440, 1160, 640}));
    EXPECT_EQ(GetPlace(Create(request)), (Rect{784, 464, 1184, 664}));
    request.size = {5000, 5000};
    EXPECT_EQ(GetPlace(Create(request)), (Rect{0, 0, 1920, 1080}));
}

TEST_F(WindowTest, PaintsFromBackToFrontAndOnlyWhatChanged) {
    const Handle top = AddTop("top", {100, 100, 200, 200});
    const Handle back = AddChild(top, "back", {10, 10, 60, 60});
    const Handle front = AddChild(top, "front", {40, 40, 90, 90});
    const auto fill = [this](std::string name, Drawing::Color color) {
        return [=, this](Handle window, const Message& message) -> intptr_t {
            if (message.code == Code::Paint) {
                notes.push_back({name, message});
                // Far larger than the windows, so painting has to be clipped to them for the
                // pixels below to be right.
                message.canvas->Fill(Rect::At({}, {1000, 1000}), color);
            }
            return CallDefault(window, message);
        };
    };
    SetProgram(back, fill("back", 0xFF0000));
    SetProgram(front, fill("front", 0x00FF00));
    Drain();
    EXPECT_EQ(display->PixelAt({105, 105}), Drawing::Theme::Face);
    EXPECT_EQ(display->PixelAt({120, 120}), 0xFF0000u);
    EXPECT_EQ(display->PixelAt({150, 150}), 0x00FF00u);
    // front covers 140 to 190 on the screen, with the end left out, so 189 is the last green
    // pixel.
    EXPECT_EQ(display->PixelAt({189, 189}), 0x00FF00u);
    EXPECT_EQ(display->PixelAt({190, 190}), Drawing::Theme::Face);

    notes.clear();
    Invalidate(back, {0, 0, 5, 5});
    Drain();
    // The 5 x 5 pixels lie outside front, so it isn't painted again; top is, since it lies under
    // back.
    EXPECT_EQ(Who(Code::Paint), "top back");
    BringToTop(back);
    Drain();
    EXPECT_EQ(display->PixelAt({150, 150}), 0xFF0000u);
    Show(back, false);
    Drain();
    EXPECT_EQ(display->PixelAt({120, 120}), Drawing::Theme::Face);
}

TEST_F(WindowTest, InvalidatingAnInnerWindowWhilePaintingComesToAnEnd) {
    const Handle top = AddTop("top");
    const Handle outer = AddChild(top, "outer", {0, 0, 100, 100});
    const Handle inner = AddChild(outer, "inner", {10, 10, 90, 90});
    SetProgram(outer, [&](Handle window, const Message& message) -> intptr_t {
        if (message.code == Code::Paint) {
            Invalidate(inner);
            Invalidate(window);
        }
        return CallDefault(window, message);
    });
    Drain();
    notes.clear();
    Invalidate(outer, {0, 0, 30, 30}); // a part of the inner one
    for (int i = 0; i < 5; ++i)
        Drain();
    // outer's own program makes no notes, so it isn't listed. One "inner" after five rounds shows
    // that what is invalidated while painting brings no further round.
    EXPECT_EQ(Who(Code::Paint), "top inner");
}

TEST_F(WindowTest, NothingCoversAModalWindow) {
    WindowRequest modal;
    modal.modal = true;
    modal.shown = true;
    Create(modal);
    WindowRequest onTop;
    onTop.topMost = true;
    onTop.shown = true;
    Create(onTop);
    Create(modal);
    // Surfaces 1 and 3 are both modal. The second of them was made after a topmost window and has
    // to be topmost itself to lie above it.
    EXPECT_FALSE(display->State(1)->topMost);
    EXPECT_TRUE(display->State(3)->topMost);
}

TEST_F(WindowTest, GraphicsViewsFollowTheirAncestors) {
    const Handle top = AddTop("top", {100, 100, 500, 400});
    const Handle pane = AddChild(top, "pane", {50, 50, 250, 250});
    WindowRequest request;
    request.kind = WindowRequest::Kind::GraphicsView;
    request.parent = pane;
    request.position = {10, 10};
    request.size = {100, 80};
    request.shown = true;
    request.program = Note("view");
    const Handle view = Create(request);
    const Surface surface = 2;
    ASSERT_NE(display->State(surface), nullptr);
    // pane's 50 and the view's 10 add up to 60: the place counts from the top-level window, not
    // the screen.
    EXPECT_EQ(display->State(surface)->place, (Rect{60, 60, 160, 140}));
    SetPlace(pane, {0, 20, 200, 220});
    EXPECT_EQ(display->State(surface)->place, (Rect{10, 30, 110, 110}));
    Show(pane, false);
    EXPECT_FALSE(display->State(surface)->shown);
    Show(pane, true);

    Drain();
    notes.clear();
    Invalidate(top);
    Drain();
    EXPECT_EQ(Who(Code::Paint), "top pane"); // a view knows itself when it is dirty
    Input uncovered;
    uncovered.kind = Input::Kind::Exposed;
    uncovered.surface = surface;
    uncovered.place = {0, 0, 5, 5};
    display->PostInput(uncovered);
    Drain();
    EXPECT_EQ(Who(Code::Paint), "top pane view");
    HidePointer(view);
    display->PointAt({150, 150});
    Drain();
    EXPECT_EQ(display->CursorAt(surface).kind, Cursor::Kind::Hidden);
    // The view's pointer has to change back even while another window has the capture.
    SetCapture(top); // as menus do
    ShowPointer(view);
    Drain();
    EXPECT_EQ(display->CursorAt(surface).kind, Cursor::Kind::Arrow);
}

TEST_F(WindowTest, AMaximisedWindowRemembersItsPlace) {
    const Handle top = AddTop("top", {100, 100, 500, 400});
    Drain();
    SetState(top, WindowState::Maximised);
    Drain();
    EXPECT_EQ(GetPlace(top), (Rect{0, 0, 1920, 1080}));
    // Kept for the way back to Normal, instead of the place from before.
    SetPlace(top, {10, 10, 110, 110});
    SetState(top, WindowState::Normal);
    Drain();
    EXPECT_EQ(GetPlace(top), (Rect{10, 10, 110, 110}));
}

TEST_F(WindowTest, AWindowLeavesFullScreenForAPlaceThatIsStillThere) {
    const Handle top = AddTop("top", {1400, 700, 1900, 1000});
    SetState(top, WindowState::FullScreen);
    Drain();
    display->SetDpi(192);
    Drain();
    SetState(top, WindowState::Normal);
    // At twice the scale, 500 x 300 becomes 1000 x 600. From 1400, 700 that would reach past the
    // screen, so it is moved to 1920 - 1000 = 920 and 1080 - 600 = 480.
    EXPECT_EQ(GetPlace(top), (Rect{920, 480, 1920, 1080}));
}

TEST_F(WindowTest, AMinimisedWindowComesBackToTheTop) {
    const Handle top = AddTop("top");
    SetState(top, WindowState::Minimised);
    BringToTop(top);
    EXPECT_EQ(GetState(top), WindowState::Normal);
}

TEST_F(WindowTest, OwnedWindowsHaveTheIconOfTheirOwner) {
    const Handle top = AddTop("top");
    std::vector<uint32_t> picture(256 * 256, 0xFFFF0000);
    SetIcon(top, {picture.data(), 256, 256, 256});
    AddTop("dialog", {0, 0, 100, 100}, top);
    ASSERT_TRUE(display->State(1)->icons);
    EXPECT_EQ(display->State(2)->icons, display->State(1)->icons);
}

TEST_F(WindowTest, ANewScaleReachesChildrenFirst) {
    const Handle top = AddTop("top", {100, 100, 500, 400});
    const Handle pane = AddChild(top, "pane", {0, 0, 100, 100});
    AddChild(pane, "inner", {0, 0, 50, 50});
    display->SetDpi(144);
    Drain();
    EXPECT_EQ(Who(Code::DpiChangedBeforeParent), "inner pane");
    // From 96 to 144 DPI is a factor of 1.5: 400 x 300 becomes 600 x 450, with the top left corner
    // kept.
    EXPECT_EQ(GetPlace(top), (Rect{100, 100, 700, 550}));
    EXPECT_EQ(GetDpi(top), 144);
}

TEST_F(WindowTest, WhatTheDesktopToldOfAWindowIsOldAfterANewScale) {
    const Handle top = AddTop("top", {100, 100, 500, 400});
    Drain();
    display->SetDpi(144);
    Input told;
    told.kind = Input::Kind::Placed;
    told.surface = 1;
    // Still has the old size of 400 x 300, so it must not replace the place that the new scale has
    // given.
    told.place = {110, 100, 510, 400};
    display->PostInput(told);
    Drain();
    EXPECT_EQ(GetPlace(top), display->State(1)->place);
}

} // namespace

} // namespace Platform::Windows
