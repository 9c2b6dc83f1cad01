/*
 * Drives a navigator with simulated input and checks what it asks of its handler. The fixture is
 * itself that handler: each callback adds a line with its name and arguments to a list, and the
 * tests take the list and compare it. Some tests move the pointer and press buttons through the
 * display, others hand mouse events straight to the navigator, where real clicks would run
 * together. Modes, shapes and types appear as the numbers of their enumerators.
 */
#include "UI/Support/View/Navigator.h"

#include "Core/Windows/KeyBinding.h"
#include "DefaultConfiguration.h"
#include "UI/Support/WidgetFixture.h"

#include <sstream>

using namespace UI::Support;
using namespace Platform::Windows;
using Core::Types::MakeRef;
using Core::Types::Composite::Extent;

namespace {

class GxNavigator : public WidgetFixture, public NavigatorHandler {
protected:
    using Calls = std::vector<std::string>;

    GxNavigator() {
        navigator = MakeRef<Navigator>(*space, *this, configuration);
        navigator->SetViewportSize({400, 300});
        RunFrames();
    }
    // Destroying the navigator during a drag still calls the handler, so it has to happen while
    // the fixture and its list of calls are whole. Left to the members, the list would go first.
    ~GxNavigator() override { navigator = nullptr; }

    template <typename... Values>
    void Note(const char* name, Values... values) {
        // Joins the name and the values with spaces: Navigate of type 1 by (7, -3) becomes
        // "navigate 1 7 -3". A bool is written as 0 or 1.
        std::ostringstream text;
        text << name;
        ((text << ' ' << values), ...);
        calls.push_back(text.str());
    }

    void BeginNavigation() override { Note("begin"); }
    void Navigate(NavigationType type, Vector2i way) override {
        Note("navigate", static_cast<int>(type), way.x, way.y);
    }
    void EndNavigation() override { Note("end"); }
    void BeginZoom() override { Note("begin zoom"); }
    void ZoomAt(NavigationType type, Vector2i point, int32_t amount) override {
        Note("zoom at", static_cast<int>(type), point.x, point.y, amount);
    }
    void Zoom(NavigationType type, int32_t amount) override { Note("zoom", static_cast<int>(type), amount); }
    void EndZoom() override { Note("end zoom"); }
    bool SelectInRectangle(Vector2i from, Vector2i to, SelectionMode mode, SelectionShape shape,
                           bool withLocked) override {
        Note("select", from.x, from.y, to.x, to.y, static_cast<int>(mode), static_cast<int>(shape),
             withLocked);
        return true;
    }
    bool BeginPoint() override {
        Note("begin to point");
        // Tests clear canPoint to play a handler that refuses.
        return canPoint;
    }
    bool BeginPointAt(Vector2i point) override {
        Note("begin to point at", point.x, point.y);
        return canPoint;
    }
    void Point(Vector2i point) override { Note("point", point.x, point.y); }
    void EndPoint() override { Note("end to point"); }
    // Left out of the list, so that the expected calls needn't contain requests to draw.
    void Invalidate() override {}
    void ChangeSelection(GxUiButton&) override { Note("menu"); }
    void ShowSelectionInformation(GxUiButton&) override { Note("information"); }
    void ShowViewOptions(GxUiButton&) override { Note("options"); }

    // Empties the list too, so each comparison sees what has happened since the one before.
    Calls TakeCalls() { return std::exchange(calls, {}); }
    // The type and the function need their full names, because the class has members called Point
    // and GetPointer.
    Platform::Windows::Point GetPointer() const {
        const auto screen = Platform::Windows::GetPointer();
        const auto client = window->ToClient({screen.x, screen.y});
        return {client.x, client.y};
    }
    // Relative to where the pointer is now, since a drag that hides it may put it elsewhere.
    void MoveBy(int x, int y, uint32_t modifiers = 0) {
        const auto pointer = GetPointer();
        PointAt({pointer.x + x, pointer.y + y}, modifiers);
    }
    void Press(Button button, Platform::Windows::Point place, uint32_t modifiers = 0) {
        PointAt(place, modifiers);
        display->Press(button, modifiers);
        Settle();
    }
    void Release(Button button, uint32_t modifiers = 0) {
        display->Release(button, modifiers);
        Settle();
    }
    bool IsPointerHidden() const { return GetPointerLock(window->GetHandle()).locked; }

    const DefaultConfiguration configuration;
    Ref<Navigator> navigator;
    Calls calls;
    bool canPoint = true;
};

TEST_F(GxNavigator, DragsMoveTheCamera) {
    Press(Button::Middle, {100, 80});
    EXPECT_TRUE(IsPointerHidden());
    MoveBy(7, -3);
    // The modifiers are looked at with each move, so one drag changes its type on the way: Shift
    // gives 0, Ctrl gives 2, and both together give 1, as none does.
    MoveBy(0, 5, ModifierShift);
    MoveBy(2, 0, ModifierCtrl);
    MoveBy(1, 0, ModifierCtrl | ModifierShift);
    Release(Button::Middle);
    EXPECT_FALSE(IsPointerHidden());
    // The pointer comes back to where the drag began, however far the camera went.
    EXPECT_EQ(GetPointer(), (Platform::Windows::Point{100, 80}));
    EXPECT_EQ(TakeCalls(), Calls({"begin", "navigate 1 7 -3", "navigate 0 0 5", "navigate 2 2 0",
                                  "navigate 1 1 0", "end"}));

    navigator->SetNavigationMode(NavigationType::FreeFlight, NavigationType::Orbit);
    // With Alt the left button moves the camera instead of selecting.
    Press(Button::Left, {100, 80}, ModifierAlt);
    MoveBy(1, 1, ModifierAlt);
    Release(Button::Left, ModifierAlt);
    EXPECT_EQ(TakeCalls(), Calls({"begin", "navigate 0 1 1", "end"}));
}

TEST_F(GxNavigator, TheWheelComesNearer) {
    PointAt({50, 60});
    navigator->OnMouse(MouseKind::Wheel, {50, 60}, {0, 2}, 0);
    // Each unit of the wheel counts 40, so 2 give 80. One event is a whole zoom, with its own
    // beginning and end.
    EXPECT_EQ(TakeCalls(), Calls({"begin zoom", "zoom at 1 50 60 80", "end zoom"}));
}

TEST_F(GxNavigator, SelectsByClicksAndRectangles) {
    // The numbers at the end are mode, shape and whether locked objects count. A drag to the right
    // gives shape 1, one to the left shape 2, and a click shape 0. Shift gives mode 2, also
    // together with Ctrl, and Ctrl alone gives mode 3.
    const struct {
        Platform::Windows::Point to;
        uint32_t modifiers;
        const char* call;
    } cases[] = {
        {{21, 32}, 0, "select 21 32 21 32 0 0 0"}, // The hand wasn't still.
        {{120, 60}, ModifierShift, "select 20 30 120 60 2 1 0"},
        {{10, 90}, ModifierCtrl, "select 20 30 10 90 3 2 0"},
        {{10, 90}, ModifierCtrl | ModifierShift, "select 20 30 10 90 2 2 0"},
    };
    for (const auto& [to, modifiers, call] : cases) { // Real clicks would make double ones.
        navigator->OnMouse(MouseKind::LeftDown, {20, 30}, {}, modifiers);
        navigator->OnMouse(MouseKind::Move, {to.x, to.y}, {}, modifiers);
        navigator->OnMouse(MouseKind::LeftUp, {to.x, to.y}, {}, modifiers);
        EXPECT_EQ(TakeCalls(), Calls({call}));
    }
    // While Tab is down, locked objects are selected too. The key that never comes up is forgotten
    // when the focus goes, or the following clicks would end in 1 as well.
    navigator->OnKey(Core::Windows::KeyCode::Tab, true, 0);
    navigator->OnMouse(MouseKind::LeftDoubleClick, {20, 30}, {}, 0);
    navigator->OnMouse(MouseKind::LeftUp, {20, 30}, {}, 0);
    navigator->OnKey(Core::Windows::KeyCode::None, false, 0); // The focus has gone.
    navigator->OnMouse(MouseKind::LeftDown, {20, 30}, {}, 0);
    navigator->OnMouse(MouseKind::LeftUp, {20, 30}, {}, 0);
    // Ctrl wins over the double click: the mode is 3, not 1.
    navigator->OnMouse(MouseKind::LeftDoubleClick, {20, 30}, {}, ModifierCtrl);
    navigator->OnMouse(MouseKind::LeftUp, {20, 30}, {}, ModifierCtrl);
    EXPECT_EQ(TakeCalls(),
              Calls({"select 20 30 20 30 1 0 1", "select 20 30 20 30 0 0 0", "select 20 30 20 30 3 0 0"}));
    // Five pixels still make a double click, with mode 1 and at the place of the release. A
    // hundred make a rectangle, with mode 0 as if the first click had not been.
    for (const int32_t x : {25, 120}) { // A hand that trembles, and a rectangle right after a click.
        navigator->OnMouse(MouseKind::LeftDoubleClick, {20, 30}, {}, 0);
        navigator->OnMouse(MouseKind::LeftUp, {x, 30}, {}, 0);
    }
    EXPECT_EQ(TakeCalls(), Calls({"select 25 30 25 30 1 0 0", "select 20 30 120 30 0 1 0"}));

    navigator->OnMouse(MouseKind::LeftDown, {20, 30}, {}, 0);
    navigator->OnMouse(MouseKind::Move, {120, 60}, {}, 0);
    // Escape gives the rectangle up, and the release after it selects nothing.
    EXPECT_TRUE(navigator->OnKey(Core::Windows::KeyCode::Escape, true, 0));
    navigator->OnMouse(MouseKind::LeftUp, {120, 60}, {}, 0);
    EXPECT_EQ(TakeCalls(), Calls());

    // The box of a selection is in nobody's way.
    navigator->SetSelection({{-1, -1, -1}, {1, 1, 1}, true}, {});
    ClickAt({200, 150});
    EXPECT_EQ(TakeCalls(), Calls({"select 200 150 200 150 0 0 0"}));
}

TEST_F(GxNavigator, PointsWithTheRightButton) {
    Press(Button::Right, {20, 30});
    PointAt({25, 31});
    Release(Button::Right);
    // The place of the press is reported before any movement. A handler that refuses, as below,
    // hears of no point and no end.
    EXPECT_EQ(TakeCalls(), Calls({"begin to point", "point 20 30", "point 25 31", "end to point"}));
    canPoint = false;
    Press(Button::Right, {20, 30});
    PointAt({25, 31});
    Release(Button::Right);
    EXPECT_EQ(TakeCalls(), Calls({"begin to point"}));
}

TEST_F(GxNavigator, ClicksPointWhereNothingElseIsMeant) {
    // With this option a click is first offered as a point. When the handler refuses, as it does
    // the second time, the click selects as usual.
    navigator->SetSelection({{-1, -1, -1}, {1, 1, 1}, true}, {.canPoint = true});
    ClickAt({20, 30});
    canPoint = false;
    ClickAt({40, 30});
    EXPECT_EQ(TakeCalls(), Calls({"begin to point at 20 30", "point 20 30", "end to point",
                                  "begin to point at 40 30", "select 40 30 40 30 0 0 0"}));
}

TEST_F(GxNavigator, ButtonsStandInTheCornerAndBesideTheSelection) {
    // 8 + 28 + 4 + 28 + 4 + 28 + 8 pixels from the right edge.
    Press(Button::Left, {306, 278});
    MoveBy(-4, 2);
    Release(Button::Left);
    // The button in the middle reaches from 332 to 360 and the one to its left from 300 to 328, so
    // the click at 329 below falls between them. Zooming takes the way upwards: (3, -5) gives 5,
    // and the sideways part is ignored.
    Press(Button::Left, {338, 278});
    MoveBy(3, -5);
    Release(Button::Left);
    ClickAt({375, 278});
    EXPECT_EQ(TakeCalls(),
              Calls({"begin", "navigate 1 -4 2", "end", "begin zoom", "zoom 1 5", "end zoom", "options"}));
    ClickAt({329, 278}); // Between two of them lies the view.
    EXPECT_EQ(TakeCalls(), Calls({"select 329 278 329 278 0 0 0"}));

    navigator->isSelectionFlat = true; // In pixels: the camera shows the world as it is.
    Matrix4f toPicture;
    // The scale 2 / 400 maps 400 units to the picture's width from -1 to 1, so a unit is a pixel
    // and the origin lies at (200, 150).
    toPicture.m[0] = 2.0f / 400;
    toPicture.m[5] = 2.0f / 300;
    navigator->SetSelection({{-50, -20, 0}, {50, 20, 0}, true}, {.hasInformation = true});
    navigator->UpdateFromView({.view = {}, .projection = toPicture, .eye = {}, .size = {400, 300}});
    // At (254, 206), below the lower right corner of the box at (250, 170).
    ClickAt({200 + 50 + 14 - 10, 150 + 20 + 14 + 8 + 14});
    EXPECT_EQ(TakeCalls(), Calls({"information"}));
    navigator->ClearSelection();
    ClickAt({200 + 50 + 14 - 10, 150 + 20 + 14 + 8 + 14});
    // The button has gone with the selection, and the same click reaches the view.
    EXPECT_EQ(TakeCalls().size(), 1u);
    RunFrames();
}

TEST_F(GxNavigator, ADragEndsWithTheNavigator) {
    Press(Button::Middle, {100, 80});
    // The handler must hear the end of what it was told had begun, and the pointer must not stay
    // hidden.
    navigator = nullptr;
    EXPECT_FALSE(IsPointerHidden());
    EXPECT_EQ(TakeCalls(), Calls({"begin", "end"}));
    // Nobody listens any more, but the display must not keep the button pressed.
    Release(Button::Middle);
}

TEST_F(GxNavigator, ADragEndsWhenAMessageBoxOpens) {
    const struct {
        Button button;
        Platform::Windows::Point place;
        Calls calls;
    } cases[] = {
        {Button::Middle, {100, 80}, {"begin", "navigate 1 5 0", "end"}},
        {Button::Right, {100, 80}, {"begin to point", "point 100 80", "point 105 80", "end to point"}},
        {Button::Left, {100, 80}, {}},  // Nothing is selected,
        {Button::Left, {375, 278}, {}}, // and no button clicked.
        {Button::Left, {338, 278}, {"begin zoom", "zoom 1 0", "end zoom"}},
    };
    for (const auto& [button, place, expected] : cases) {
        Press(button, place);
        MoveBy(5, 0);
        // A message box disables the window below it. The drag has to end right here: the second
        // move and the release come after the window is enabled again and must not add a call.
        top.Enable(false);
        EXPECT_FALSE(IsPointerHidden());
        top.Enable(true);
        MoveBy(5, 0);
        Release(button);
        EXPECT_EQ(TakeCalls(), expected);
    }
}

TEST(NavigatorButton, IconsCanBeReadOnBlack) {
    using Core::Types::Color;
    // Blue alone is too dark on black, so red and green are raised alike, which keeps the hue. The
    // green of the next line is bright enough and stays as it is.
    EXPECT_EQ(NavigatorButton::GetIconTint(Color::FromBytes(0, 0, 255, 0)), Color::FromBytes(166, 166, 255));
    EXPECT_EQ(NavigatorButton::GetIconTint(Color::FromBytes(0, 255, 155, 0)), Color::FromBytes(0, 255, 155));
}

} // namespace
