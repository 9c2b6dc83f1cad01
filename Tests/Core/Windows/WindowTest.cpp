/*
 * Covers the life of a core window: its size and place, refused creation, input, focus, painting,
 * changes of DPI, and the placement that it remembers. Small window classes override a few
 * handlers to note what they are told or to destroy themselves at an awkward moment, while the
 * display in memory plays mouse, keyboard and desktop. Input waits in a queue, so a test causes
 * it, settles the loop and then reads notes, pixels or places. Switches that must hold during
 * creation are static members, set before Open. The last two tests need no window and read saved
 * settings from bytes.
 */
#include "Core/IO/MemoryStreamReader.h"
#include "Core/Windows/Printer/PageSettings.h"
#include "Core/Windows/SubClassWindow.h"
#include "Core/Windows/WindowFixture.h"
#include "Platform/Controls/Label.h"
#include "Platform/Controls/PushButton.h"

#include <string>
#include <vector>

namespace Core::Windows {

namespace Native = Platform::Windows;
using Native::Key;
using Platform::Drawing::Point;
using Platform::Drawing::Size;
using Types::String;

class CoreWindow : public WindowFixture {};

TEST_F(CoreWindow, HasTheSizeThatWasAskedFor) {
    // The size asked for is that of the client area at 96 DPI: 300 * 144 / 96 is 450, unless
    // NoDpiScaling keeps it at 300. A plain window gets a border of one pixel per side on top,
    // hence 302.
    const struct {
        int dpi;
        uint32_t flags;
        Size whole;
        Size client;
    } cases[] = {
        {96, 0, {300, 200}, {300, 200}},
        {144, 0, {450, 300}, {450, 300}},
        {144, WindowFlags::NoDpiScaling, {300, 200}, {300, 200}},
        {96, WindowFlags::Plain, {302, 202}, {300, 200}},
        {96, WindowFlags::StatusBar, {300, 200}, {300, 200}},
    };
    for (const auto& one : cases) {
        Begin(one.dpi);
        const Window* const window = Open(one.flags);
        EXPECT_EQ(PlaceOf(*window).Size(), one.whole) << one.dpi << ", " << one.flags;
        EXPECT_EQ(window->GetClientSize(), (Vector2i{one.client.width, one.client.height}));
        // The status bar takes its room from the content, not from the client area: 200 - 23
        // leaves 177.
        const int statusBar = one.flags & WindowFlags::StatusBar ? 23 : 0;
        EXPECT_EQ(window->GetContentSize(), (Vector2i{one.client.width, one.client.height - statusBar}));
    }
}

TEST_F(CoreWindow, StaysOnTheScreen) {
    // Centred here, the window would reach from 1760 to 2060 and from 970 to 1170, so it has to be
    // pushed back to both edges.
    display->PointAt({1910, 1070});
    const Window* const atCorner = Open(WindowFlags::CentreOnCursor);
    EXPECT_EQ(PlaceOf(*atCorner).right, 1920);
    EXPECT_EQ(PlaceOf(*atCorner).bottom, 1080);
    const Window* const over = Open(WindowFlags::CentreOnParent, *atCorner, {100, 100});
    EXPECT_EQ(PlaceOf(*over).Centre(), PlaceOf(*atCorner).Centre());
}

struct Counted : Window {
    ~Counted() override { ++destroyed; }
    static inline int destroyed = 0;
};

/// `OnCreate` answers no, but only a handled no counts.
struct Refusing : Counted {
    bool OnCreate(Event& event) override {
        event.handled = isHandled;
        return false;
    }
    static inline bool isHandled = true;
};

struct SelfDestroying : Counted {
    bool OnCreate(Event&) override {
        // The answer is still yes, so the creation has to notice by itself that the window is
        // gone.
        Destroy();
        return true;
    }
};

TEST_F(CoreWindow, OfRefusedCreationIsDeletedOnce) {
    // Open gives the object away before it is known whether the creation succeeds, so each failure
    // has to delete it, exactly once. The count goes up by one for a refusal, for a window that
    // destroys itself and for a parent that no longer exists.
    Counted::destroyed = 0;
    Refusing::isHandled = true;
    EXPECT_EQ(Open<Refusing>(), nullptr);
    EXPECT_EQ(Counted::destroyed, 1);
    EXPECT_EQ(Open<SelfDestroying>(), nullptr);
    EXPECT_EQ(Counted::destroyed, 2);
    const WindowHandle gone = Open()->GetHandle();
    gone.Destroy();
    EXPECT_EQ(Open<Counted>(WindowFlags::Child, gone), nullptr);
    EXPECT_EQ(Counted::destroyed, 3);
    Refusing::isHandled = false;
    EXPECT_NE(Open<Refusing>(), nullptr);
}

/// Destroys itself in one of its handlers, and notes whether it gets any further call.
struct Suicidal : Window {
    void Die(const char* handler) {
        EXPECT_TRUE(Exists()) << "called after its end: " << handler;
        // last is a std::string, so this compares the letters and not the addresses.
        if (handler == last) {
            // The object has to outlive its window until the handler returns: its handle is read
            // right afterwards and must be 0 by then.
            Destroy();
            EXPECT_EQ(GetHandle(), 0u);
        }
    }
    void OnMouse(Event& event, MouseKind, Vector2i, Vector2f, uint32_t) override {
        // Unhandled events go on to the default handling, where a window that has just ended could
        // be used again; DefaultProcedure checks for that. The event is written before Die, as in
        // the other handlers.
        event.handled = false;
        Die("mouse");
    }
    void OnKey(Event& event, uint32_t, bool, uint32_t) override {
        event.handled = false;
        Die("key");
    }
    void OnCharacter(Event& event, char32_t, uint32_t) override {
        event.handled = false;
        Die("character");
    }
    void OnFocusChanged(Event& event) override {
        event.handled = false;
        Die("focus");
    }
    void OnSize(Event& event, uint32_t, uint32_t) override {
        event.handled = false;
        Die("size");
    }
    intptr_t DefaultProcedure(const Message& message) override {
        EXPECT_TRUE(Exists());
        return Window::DefaultProcedure(message);
    }
    static inline std::string last;
};

TEST_F(CoreWindow, MayDestroyItselfInItsHandlers) {
    for (const char* handler : {"mouse", "key", "character", "focus", "size"}) {
        // Left empty while the window opens, because handlers that run then must not end it; it is
        // set once the loop has settled.
        Suicidal::last.clear();
        const WindowHandle window = Open<Suicidal>()->GetHandle();
        Settle();
        Suicidal::last = handler;
        // From here on come occasions for each of the handlers. The window ends at the first that
        // matches, and the remaining calls go to a handle without a window.
        window.Move({0, 0}, {200, 300});
        window.SetFocus();
        Settle();
        display->Click({100, 100});
        display->Type(U"a");
        Settle();
        display->LeaveProgram();
        Settle();
        EXPECT_FALSE(window.Exists()) << handler;
    }
}

struct Listener : Window {
    void OnMouse(Event& event, MouseKind kind, Vector2i point, Vector2f wheel, uint32_t) override {
        event.handled = false;
        if (kind == MouseKind::Wheel)
            notes.push_back("wheel " + std::to_string(static_cast<int>(wheel.y)) + " at " +
                            std::to_string(point.x) + "," + std::to_string(point.y));
    }
    void OnKey(Event& event, uint32_t keyCode, bool pressed, uint32_t modifiers) override {
        event.handled = false;
        if (pressed)
            notes.push_back("key " + std::to_string(keyCode) + "+" + std::to_string(modifiers));
    }
    void OnCharacter(Event&, char32_t character, uint32_t modifiers) override {
        notes.push_back("character " + std::to_string(character) + "+" + std::to_string(modifiers));
    }
    void OnActivate(Event&) override { notes.push_back("activate"); }
    std::vector<std::string> notes;
};
using Notes = std::vector<std::string>;

TEST_F(CoreWindow, GetsEachCharacterOnce) {
    const uint32_t ctrl = Native::ModifierCtrl;
    for (const bool wantsAllKeys : {false, true}) {
        auto* const window = Open<Listener>(wantsAllKeys ? uint32_t{WindowFlags::WantAllKeys} : 0);
        Settle();
        window->notes.clear();
        // N and 5 report the key code 0, and their characters follow separately as 110 and 53.
        // Ctrl+N brings a control character, which is dropped unless the window wants all keys;
        // then it becomes 110 with the modifier 4. The last press has no key, and its character
        // comes whole as 128512, not as two halves.
        display->Press(Key('N'), 0, U"n");
        display->Press(Key('5'), ctrl, U"5");
        display->Press(Key('N'), ctrl, U"\x0E");
        display->Press(Key::F1, ctrl);
        display->Press(Key::None, 0, U"\U0001F600");
        Settle();
        const Notes expected =
            wantsAllKeys
                ? Notes{"key 0+0",         "character 110+0", "key 0+4", "character 53+4",    "key 0+4",
                        "character 110+4", "key 128+4",       "key 0+0", "character 128512+0"}
                : Notes{"key 0+0", "character 110+0", "key 0+4", "character 53+4",
                        "key 0+4", "key 128+4",       "key 0+0", "character 128512+0"};
        EXPECT_EQ(window->notes, expected);
    }
}

TEST_F(CoreWindow, TurnsUnderThePointer) {
    auto* const first = Open<Listener>();
    auto* const second = Open<Listener>();
    first->Move({0, 0}, {300, 200});
    second->Move({400, 0}, {300, 200});
    second->SetFocus();
    Settle();
    first->notes.clear();
    // The second window has the focus, yet the wheel goes to the one under the pointer, which
    // takes over the focus.
    display->PointAt({10, 20});
    display->Turn(-120);
    Settle();
    EXPECT_EQ(first->notes, Notes{"wheel -2 at 10,20"});
    EXPECT_TRUE(first->HasFocus());

    display->PointAt({1000, 1000}); // nothing is there
    display->Turn(120);
    Settle();
    // Above the empty desktop the turn is lost; it does not fall back to the window with the
    // focus.
    EXPECT_EQ(first->notes.size(), 1u);
    EXPECT_TRUE(first->HasFocus());
}

TEST_F(CoreWindow, HearsOfTheFocusInItsDescendants) {
    auto* const outer = Open<Listener>();
    auto* const pane = Open<Listener>(WindowFlags::Child, *outer);
    const WindowHandle button = Platform::Controls::PushButton::Create(pane->GetHandle(), "Button", 1);
    Settle();
    outer->notes.clear();
    pane->notes.clear();
    SubClassWindow::Wrap(std::make_unique<SubClassWindow>(), button.GetHandle());
    button.SetFocus();
    Settle();
    // The focus is in a button two levels down: the outer window counts as having it, and both
    // windows above the button hear of it just once.
    EXPECT_TRUE(outer->HasFocus());
    EXPECT_EQ(outer->notes, Notes{"activate"});
    EXPECT_EQ(pane->notes, Notes{"activate"});
}

/// As large as its layout: 100 x 50 at 96 DPI.
struct Arranged : Window {
    bool OnCreate(Event&) override {
        // Set during the creation, so that the first size respects it: asked for 40 x 40, the
        // window opens at 100 x 50. The function scales by the DPI at the time of the call, which
        // gives 200 x 100 at 192.
        SetMinimumSizeProvider([this] { return ScaleSize({100, 50}, *this); });
        return true;
    }
    void OnSize(Event&, uint32_t width, uint32_t height) override {
        size = {static_cast<int>(width), static_cast<int>(height)};
    }
    Vector2i size;
};

TEST_F(CoreWindow, GrowsToItsLayoutAtEachDpi) {
    auto* const window = Open<Arranged>(0, {}, {40, 40});
    EXPECT_EQ(window->size, (Vector2i{100, 50}));
    auto* const bar = Open<Arranged>(WindowFlags::StatusBar, {}, {40, 40});
    EXPECT_EQ(bar->size, (Vector2i{100, 50}));
    display->SetDpi(192);
    Settle();
    EXPECT_EQ(window->size, (Vector2i{200, 100}));
    EXPECT_EQ(bar->size, (Vector2i{200, 100}));
    // There is no Settle after this, so the minimum has to take effect within Move itself.
    window->Move({0, 0}, {10, 10});
    EXPECT_EQ(window->size, (Vector2i{200, 100}));
}

struct Green : Window {
    void OnPaint(Event& event, PaintContext& context) override {
        context.canvas.Fill({0, 0, 10, 10}, 0x00FF00);
        event.handled = isHandled;
    }
    static inline bool isHandled = true;
};

/// Red letters; the background is its parent's.
struct RedLabel : SubClassWindow {
    void ChooseColors(Canvas& canvas) const override { canvas.SetTextColor(0xFF0000); }
};

TEST_F(CoreWindow, PaintsOverItsBackground) {
    // A paint that is not handled gives way to the background, so the third case finds
    // Theme::Window even inside the square. In the second the paint is handled, and Theme::Face
    // shows around the square in spite of the flag.
    const struct {
        uint32_t flags;
        bool isHandled;
        uint32_t inside;
        uint32_t outside;
    } cases[] = {
        {0, true, 0x00FF00, Theme::Face},
        {WindowFlags::WindowBackground, true, 0x00FF00, Theme::Face},
        {WindowFlags::WindowBackground, false, Theme::Window, Theme::Window},
        {WindowFlags::WorkspaceBackground, true, 0x00FF00, Theme::Workspace},
    };
    for (const auto& one : cases) {
        Green::isHandled = one.isHandled;
        Green* const window = Open<Green>(one.flags);
        Settle();
        const Point corner = PlaceOf(*window).Corner();
        EXPECT_EQ(display->PixelAt(corner + Point{5, 5}), one.inside);
        EXPECT_EQ(display->PixelAt(corner + Point{50, 50}), one.outside);
        window->Destroy();
    }
}

TEST_F(CoreWindow, LetsControlsChooseTheirColours) {
    Window* const window = Open();
    // Full blocks fill their cells, so the point tested below lies on text and shows its colour,
    // whatever the shapes of other letters.
    auto* const label =
        SubClassWindow::Wrap(std::make_unique<RedLabel>(),
                             Platform::Controls::Label::Create(window->GetHandle(), "\u2588\u2588\u2588"));
    label->Move({0, 0}, {60, 20});
    Settle();
    EXPECT_EQ(display->PixelAt(PlaceOf(*window).Corner() + Point{10, 8}), 0xFF0000u);
    EXPECT_EQ(label->GetText(), Types::String(U"\u2588\u2588\u2588"));
}

TEST_F(CoreWindow, RemembersWhereItWas) {
    struct Arranged : Window {
        // The state is read inside the handler because it has to be up to date before the window
        // arranges its content.
        void OnSize(Event&, uint32_t, uint32_t) override { arrangedFor = GetPlacementState().showState; }
        ShowState arrangedFor = ShowState::Maximised;
    };
    auto* const window = Open<Arranged>();
    window->Move({50, 60}, {400, 300});
    const WindowPlacementState normal = window->GetPlacementState();
    // The rectangle holds edges, not a size: 50 + 400 is 450 and 60 + 300 is 360.
    EXPECT_EQ(normal, (WindowPlacementState{{50, 60, 450, 360, true}, ShowState::Normal}));

    Platform::Windows::SetState(window->GetHandle(), Platform::Windows::WindowState::Minimised);
    EXPECT_FALSE(window->IsShown());
    window->BringToForeground();
    EXPECT_TRUE(window->IsShown());

    window->SetFullScreen(true);
    Settle();
    EXPECT_EQ(PlaceOf(*window).Size(), (Size{1920, 1080}));
    // While the window covers the screen, its placement keeps the normal rectangle, so that there
    // is a place to return to.
    EXPECT_EQ(window->GetPlacementState(), (WindowPlacementState{normal.rectangle, ShowState::FullScreen}));
    window->SetFullScreen(false);
    // The second call finds nothing to undo and must leave the restored place alone.
    window->SetFullScreen(false);
    Settle();
    EXPECT_EQ(window->GetPlacementState(), normal);

    // A desktop's own key: it tells the place before the state, or both at once.
    const auto surface = display->SurfaceAt({100, 100});
    const auto place = [&](const Platform::Drawing::Rect& rect, Platform::Windows::WindowState state) {
        Platform::Windows::Input input;
        input.kind = Platform::Windows::Input::Kind::Placed;
        input.surface = surface;
        input.place = rect;
        input.state = state;
        display->PostInput(input);
        Settle();
    };
    // When the place comes first, the window is for a moment a normal one of 1920 x 1080. This
    // must not replace the remembered rectangle once the state turns out to be full screen.
    for (const bool isPlaceFirst : {true, false}) {
        if (isPlaceFirst)
            place({0, 0, 1920, 1080}, Platform::Windows::WindowState::Normal);
        place({0, 0, 1920, 1080}, Platform::Windows::WindowState::FullScreen);
        EXPECT_EQ(window->GetPlacementState(),
                  (WindowPlacementState{normal.rectangle, ShowState::FullScreen}));
        // OnSize must have seen the full screen state in both orders, even where the size had
        // already changed before the state did.
        EXPECT_EQ(window->arrangedFor, ShowState::FullScreen);
        place({50, 60, 450, 360}, Platform::Windows::WindowState::Normal);
        EXPECT_EQ(window->GetPlacementState(), normal);
    }

    // The size is kept and the window moved on to the screen: 300 x 200 ends up against the right
    // edge, from 1620 to 1920, and at the top.
    window->ApplyPlacementState({{1900, -500, 2200, -300, true}, ShowState::Normal});
    EXPECT_EQ(window->GetPlacementState().rectangle, (Rectangle{1620, 0, 1920, 200, true}));
    // The width of this rectangle does not fit into 32 bits, so a plain subtraction would
    // overflow; the state must be applied all the same.
    window->ApplyPlacementState({{INT32_MIN, INT32_MIN, INT32_MAX, INT32_MAX, true}, ShowState::Maximised});
    Settle();
    EXPECT_EQ(window->GetPlacementState().showState, ShowState::Maximised);
    // A window that was never created has no place, and valid says so.
    EXPECT_FALSE(Window().GetPlacementState().rectangle.valid);
}

TEST(WindowUserState, IsReadInBothVersions) {
    const struct {
        std::vector<uint8_t> bytes;
        WindowPlacementState state;
        String failure;
    } cases[] = {
        {{2, 0, 1}, {{}, ShowState::Maximised}, {}},
        {{1, 1, 1, 0, 0, 0, 254, 255, 255, 255, 3, 0, 0, 0, 4, 0, 0, 0, 2},
         {{1, -2, 3, 4, true}, ShowState::FullScreen},
         {}},
        {{3, 0, 0}, {}, U"Unexpected window user state version 3."},
    };
    for (const auto& one : cases) {
        // Failures are kept in the context, so each case gets a new one. An unknown version leaves
        // the default state and a message that names the version.
        IO::StreamingContext context;
        IO::MemoryStreamReader reader(one.bytes);
        EXPECT_EQ(ReadWindowUserState(context, reader), one.state);
        EXPECT_EQ(context.GetMessage(), one.failure);
    }
}

TEST(PageSettings, AreReadWithinBounds) {
    const struct {
        std::vector<uint8_t> bytes;
        uint32_t device;
        bool isFailed;
    } cases[] = {
        {{0, 0, 0, 0, 0, 0, 0, 0}, 0, false},
        {{2, 0, 0, 0, 7, 8, 1, 0, 0, 0, 9}, 2, false},
        {{2, 0, 0, 0, 7, 8}, 2, true},
        {{255, 255, 255, 255, 7, 8}, 0, true},
    };
    for (const auto& one : cases) {
        IO::StreamingContext context;
        IO::MemoryStreamReader reader(one.bytes);
        Printer::PageSettings settings;
        settings.Read(context, reader);
        // A failure need not undo what was read before it: the third case fails and still has a
        // count of 2, while the fourth fails with none.
        EXPECT_EQ(settings.device.GetCount(), one.device);
        EXPECT_EQ(context.IsFailed(), one.isFailed);
    }
}

} // namespace Core::Windows
