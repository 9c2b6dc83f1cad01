/*
 * Runs the X11 display against a real X server and checks it from outside with xdotool, xprop,
 * xwininfo and ffmpeg. Open makes a surface and applies state_, which tests then change and apply
 * again; Drive sends the user's input, and the TakeAll functions collect what the display reports.
 * Tests that compare a list of inputs first take and drop what opening the windows has brought. A
 * problem that the fixture's display reports fails the test.
 */
#include "Platform/Windows/X11Display.h"

#include "Platform/Clock.h"
#include "Platform/Windows/WindowPixels.h"
#include "VirtualScreen.h"
#include "Waiting.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>

#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace Platform::Windows;
using testing::IsSubstring;

namespace {

/// On a screen of its own, without a window manager. Input comes from xdotool.
class X11DisplayTest : public testing::Test {
protected:
    // The members are made before this body runs, so the screen already has its name.
    X11DisplayTest() { Connect(); }

    void Connect() {
        // Also read by the programs that Run starts, which so reach the same screen.
        setenv("DISPLAY", screen_->GetName().c_str(), 1);
        display_ = OpenX11Display([](const std::string& problem) { ADD_FAILURE() << problem; });
    }

    static std::string Run(const std::string& command) {
        std::string output;
        // Errors go into the same pipe, so that a failed command shows its message in the test's
        // output.
        FILE* pipe = popen(("LC_ALL=C.UTF-8 " + command + " 2>&1").c_str(), "r");
        char part[4096];
        while (const size_t count = fread(part, 1, sizeof part, pipe))
            output.append(part, count);
        EXPECT_EQ(pclose(pipe), 0) << command << ": " << output;
        return output;
    }

    /// Input from the user. The last command waits for the server to have taken the others.
    static void Drive(const std::string& commands) { Run("xdotool " + commands + " getmouselocation"); }

    Surface Open(const Rect& place, SurfaceRequest::Kind kind = SurfaceRequest::Kind::TopLevel) {
        SurfaceRequest request;
        request.kind = kind;
        request.place = place;
        const Surface surface = display_->Create(request);
        // state_ belongs to the window opened last; what a test changed for an earlier one is
        // dropped.
        state_ = {};
        state_.place = place;
        state_.shown = true;
        state_.activate = true;
        state_.title = "Bühne";
        display_->Apply(surface, state_);
        return surface;
    }

    /// Everything that has happened so far. The server sends what came before with each answer, and taking an
    /// input may bring another.
    std::vector<Input> TakeAll() {
        std::vector<Input> inputs;
        size_t before = 0;
        do {
            before = inputs.size();
            display_->Pointer();
            Input input;
            while (display_->WaitForInput(input, 0))
                inputs.push_back(input);
        } while (inputs.size() > before);
        return inputs;
    }

    std::vector<Input> TakeAll(Input::Kind kind) {
        std::vector<Input> inputs = TakeAll();
        // Inputs of other kinds are dropped, not kept for later: a test that needs two kinds has
        // to call TakeAll without a kind once.
        std::erase_if(inputs, [&](const Input& input) { return input.kind != kind; });
        return inputs;
    }

    /// What is seen there, as six digits.
    static std::string ColorAt(Point place) {
        // The picture has 2 x 2 pixels, of which od passes on the first three bytes: red, green
        // and blue of the one at place.
        return Run("ffmpeg -v error -f x11grab -video_size 2x2 -grab_x " + std::to_string(place.x) +
                   " -grab_y " + std::to_string(place.y) +
                   " -i $DISPLAY -frames:v 1 -f rawvideo -pix_fmt rgb24 - | od -An -tx1 -N3 | tr -d ' \\n'");
    }

    /// The only one of its kind.
    Input TakeOne(Input::Kind kind) {
        const std::vector<Input> inputs = TakeAll(kind);
        // Several inputs fail the test as well as none; the test goes on with the first one or an
        // empty one.
        EXPECT_EQ(inputs.size(), 1U);
        return inputs.empty() ? Input() : inputs.front();
    }

    static std::string Describe(const std::vector<Input>& inputs) {
        std::string text;
        for (const Input& input : inputs) {
            const std::string at =
                std::to_string(input.pointer.x) + "," + std::to_string(input.pointer.y) + "; ";
            switch (input.kind) {
            case Input::Kind::Move:
                text += "move " + at;
                break;
            case Input::Kind::ButtonDown:
                text += "press " + at;
                break;
            case Input::Kind::ButtonUp:
                text += "release " + at;
                break;
            case Input::Kind::Wheel:
                text += "wheel " + std::to_string(input.wheel) + "; ";
                break;
            default:
                text += "other " + std::to_string(static_cast<int>(input.kind)) + "; ";
            }
        }
        return text;
    }

    // Declared before display_, so it is destroyed after it: the server outlives the connection.
    std::unique_ptr<VirtualScreen> screen_ = std::make_unique<VirtualScreen>();
    std::unique_ptr<Display> display_;
    SurfaceState state_;
};

} // namespace

TEST_F(X11DisplayTest, WindowsStandWhereTheyAreTold) {
    const Rect place{100, 50, 400, 250};
    const Surface window = Open(place);
    const std::string id = std::to_string(window);
    EXPECT_PRED_FORMAT2(IsSubstring, "-geometry 300x200+100+50", Run("xwininfo -id " + id));
    const std::string hints = Run("xprop -id " + id);
    for (const char* hint :
         {"_NET_WM_NAME(UTF8_STRING) = \"Bühne\"", "\"Quelmar\"", "window gravity: Static"})
        EXPECT_PRED_FORMAT2(IsSubstring, hint, hints);
    EXPECT_TRUE(TakeAll(Input::Kind::Placed).empty()) << "an echo";

    // For the server these are two changes, but one Placed with both is expected: 120 + 500 = 620
    // and 60 + 400 = 460.
    Drive("windowmove " + id + " 120 60 windowsize " + id + " 500 400");
    Input placed = TakeOne(Input::Kind::Placed);
    EXPECT_EQ(placed.place, (Rect{120, 60, 620, 460}));

    // state_ follows the report, so that Apply changes the state alone.
    state_.place = placed.place;
    state_.state = WindowState::FullScreen;
    display_->Apply(window, state_);
    placed = TakeOne(Input::Kind::Placed);
    EXPECT_EQ(placed.place, (Rect{0, 0, 2048, 1200}));
    EXPECT_EQ(placed.state, WindowState::FullScreen);

    // The place given here is that of the full screen. The display has to know the earlier one
    // itself to go back to it.
    state_.place = placed.place;
    state_.state = WindowState::Normal;
    display_->Apply(window, state_);
    placed = TakeOne(Input::Kind::Placed);
    EXPECT_EQ(placed.place, (Rect{120, 60, 620, 460}));

    state_.state = WindowState::Minimised;
    display_->Apply(window, state_);
    placed = TakeOne(Input::Kind::Placed);
    EXPECT_EQ(placed.state, WindowState::Normal) << "nobody could bring it back";

    state_.state = WindowState::Normal;
    // The width of 100,050 is cut to 32,767 and the height of 0 raised to 1.
    state_.place = {-50, 10, 100000, 10};
    display_->Apply(window, state_);
    EXPECT_PRED_FORMAT2(IsSubstring, "-geometry 32767x1", Run("xwininfo -id " + id));
}

TEST_F(X11DisplayTest, OnlyWindowsWithoutAnOwnerLieOverOtherPrograms) {
    const Surface owner = Open({0, 0, 500, 500});
    for (const bool isOwned : {false, true}) {
        SurfaceRequest request;
        request.place = {100, 100, 200, 200};
        const Surface tool = display_->Create(request);
        state_.place = request.place;
        state_.topMost = true;
        state_.owner = isOwned ? owner : 0;
        display_->Apply(tool, state_);
        const std::string states = Run("xprop -id " + std::to_string(tool) + " _NET_WM_STATE");
        // The two sides are equal if the hint is missing for the owned window and present for the
        // other.
        EXPECT_EQ(states.find("_NET_WM_STATE_ABOVE") == std::string::npos, isOwned) << states;
    }
}

TEST_F(X11DisplayTest, OfSuccessiveMovesOnlyTheNewestArrives) {
    Open({0, 0, 1100, 1000});
    TakeAll();
    std::string moves;
    for (int i = 0; i < 1000; ++i)
        moves += " mousemove " + std::to_string(i + 1) + " 20";
    Drive(moves + " mousedown 1 mousemove 300 30 mousemove 310 30 mouseup 1 click 5 click 6 mousemove 5 5");
    // The thousand moves shrink to the last one before the press, and 300, 30 gives way to 310,
    // 30, but no move passes a button. Button 5 is a turn of the wheel; button 6 leaves nothing.
    EXPECT_EQ(Describe(TakeAll()),
              "move 1000,20; press 1000,20; move 310,30; release 310,30; wheel -120; move 5,5; ");
}

TEST_F(X11DisplayTest, MovingThePointerIsToldFromMovesOfTheUser) {
    Open({0, 0, 1000, 1000});
    TakeAll();
    Drive("mousemove 200 200");
    Drive("mousemove 230 200"); // Still on its way when the pointer is moved.
    display_->MovePointer({500, 500});
    // To the place where the pointer already is. It brings no move, but it counts: the user's next
    // one has 2 jumps.
    display_->MovePointer({500, 500});
    Drive("mousemove_relative 7 0");
    const std::pair<int, Point> expected[] = {{0, {230, 200}}, {1, {500, 500}}, {2, {507, 500}}};
    const std::vector<Input> moves = TakeAll(Input::Kind::Move);
    ASSERT_EQ(moves.size(), std::size(expected));
    for (size_t i = 0; i < moves.size(); ++i) {
        EXPECT_EQ(moves[i].jumps, expected[i].first);
        EXPECT_EQ(moves[i].pointer, expected[i].second);
    }
}

TEST_F(X11DisplayTest, KeysGiveWhatTheUsersLayoutSays) {
    Open({0, 0, 1000, 1000});
    TakeAll();
    Run("setxkbmap us -variant intl");
    // Four keys go down: the accent gives no character yet, e then gives the two as é, and Ctrl
    // with a gives the control code 1.
    Drive("key dead_acute key e keydown ctrl keydown a keyup a keyup ctrl");
    const std::vector<Input> keys = TakeAll(Input::Kind::KeyDown);
    ASSERT_EQ(keys.size(), 4U);
    EXPECT_EQ(keys[0].characters, U"");
    EXPECT_EQ(keys[1].characters, U"é");
    EXPECT_EQ(keys[2].key, Key::Ctrl);
    EXPECT_EQ(keys[3].characters, U"\x01");
    EXPECT_EQ(keys[3].modifiers, ModifierCtrl);

    // This character lies above U+FFFF and has to arrive as one char32_t.
    Run("setxkbmap -print | sed '/xkb_symbols/s/}/ replace key <AB01> { [U1D11E] }; }/' | xkbcomp -w0 - "
        "$DISPLAY");
    Drive("key 52"); // by its place
    EXPECT_EQ(TakeOne(Input::Kind::KeyDown).characters, U"𝄞");
}

TEST_F(X11DisplayTest, WithoutAWindowManagerItLooksAfterTheWindowsItself) {
    const Surface first = Open({0, 0, 300, 300});
    const Surface second = Open({200, 200, 500, 500});
    const Surface popup = Open({250, 250, 260, 260}, SurfaceRequest::Kind::Popup);
    const auto findFocus = [] {
        return std::strtoull(Run("xdotool getwindowfocus -f").c_str(), nullptr, 10);
    };
    EXPECT_EQ(findFocus(), second) << "never a popup";
    EXPECT_EQ(display_->SurfaceAt({255, 255}), popup);
    // Both windows cover this point. second was opened later and is on top; the click on first
    // turns that round.
    EXPECT_EQ(display_->SurfaceAt({280, 280}), second);

    TakeAll();
    Drive("mousemove 10 10 click 1");
    const std::vector<Input> click = TakeAll();
    const auto activated = std::ranges::find(click, Input::Kind::Activated, &Input::kind);
    ASSERT_NE(activated, click.end());
    EXPECT_EQ(activated->surface, first);
    // The search starts at the activation, so a press before it isn't found.
    EXPECT_NE(std::find_if(activated, click.end(),
                           [](const Input& i) { return i.kind == Input::Kind::ButtonDown; }),
              click.end())
        << "activated later, it would close the menu that the click opens";
    EXPECT_EQ(findFocus(), first);
    EXPECT_EQ(display_->SurfaceAt({280, 280}), first);
    EXPECT_EQ(display_->SurfaceAt({255, 255}), popup);

    Drive("key alt+F4");
    Input input = TakeOne(Input::Kind::Close);
    EXPECT_EQ(input.surface, first);
    // With no window manager, the display itself hands the focus on to the window that is left.
    display_->Destroy(first);
    EXPECT_EQ(findFocus(), second);

    // Another program takes the window away.
    TakeAll();
    Run("xdotool windowclose " + std::to_string(second));
    input = TakeOne(Input::Kind::Close);
    EXPECT_EQ(input.surface, second);
}

TEST_F(X11DisplayTest, AGraphicsViewLeavesItsInputToItsParent) {
    const Surface window = Open({100, 100, 500, 500});
    SurfaceRequest request;
    request.kind = SurfaceRequest::Kind::GraphicsView;
    request.parent = window;
    request.place = {50, 50, 200, 200};
    request.background = 0x1188EE;
    const Surface view = display_->Create(request);
    SurfaceState state;
    state.place = request.place;
    state.shown = true;
    display_->Apply(view, state);
    const std::vector<Input> uncovered = TakeAll(Input::Kind::Exposed);
    EXPECT_TRUE(std::ranges::any_of(uncovered, [&](const Input& input) { return input.surface == view; }));
    // The view lies from 150 to 300 on the screen, its 50 added to the window's 100, so this point
    // is in it.
    EXPECT_EQ(ColorAt({200, 200}), "1188ee") << "before anything is drawn, the desktop isn't seen through it";

    Drive("mousemove 200 200 click 1");
    const Input press = TakeOne(Input::Kind::ButtonDown);
    EXPECT_EQ(press.surface, window);
    EXPECT_EQ(press.pointer, (Point{200, 200}));
    EXPECT_EQ(display_->SurfaceAt({200, 200}), window);

    request.visual = 0xFFFFFF;
    // Create gives 0 and must not report a problem, which would fail the test.
    EXPECT_EQ(display_->Create(request), 0U) << "there is no such visual";
}

TEST_F(X11DisplayTest, TheCursorOfADragIsSeenOverEverything) {
    const Surface window = Open({0, 0, 300, 300});
    const auto cursor = std::make_shared<CursorPicture>();
    cursor->size = {16, 16};
    cursor->pixels.assign(16 * 16, 0xFFFF0000);
    Drive("mousemove 100 100 mousedown 1");
    display_->GrabPointer(window, true);
    display_->SetCursor(window, {Cursor::Kind::Picture, cursor});
    // Outside the window. x11grab draws the pointer into its picture, so ColorAt sees it there.
    Drive("mousemove 600 600");
    EXPECT_EQ(ColorAt({604, 604}), "ff0000");
}

TEST_F(X11DisplayTest, TheDesktopsScaleIsFollowed) {
    EXPECT_EQ(display_->Dpi(), 96);
    // The entry comes second and has a tab before its value, so the reader has to go through the
    // lines and skip blanks.
    Run("xprop -root -f RESOURCE_MANAGER 8s -set RESOURCE_MANAGER 'a.b: 1\nXft.dpi:\t144\n'");
    EXPECT_EQ(TakeAll(Input::Kind::DesktopChanged).size(), 1U);
    EXPECT_EQ(display_->Dpi(), 144);
    // Monitors count in pixels, so the new scale leaves them as they were.
    EXPECT_EQ(display_->Monitors().at(0).work, (Rect{0, 0, 2048, 1200}));
}

TEST_F(X11DisplayTest, TextGoesThroughTheClipboard) {
    // Another program, which does what the letters on its input say.
    int toOther[2];
    int fromOther[2];
    ASSERT_TRUE(pipe(toOther) == 0 && pipe(fromOther) == 0);
    const pid_t other = fork();
    const std::string longText(1'500'000, 'x');
    if (other == 0) {
        // A connection can't be shared by two processes, so the child opens its own.
        const std::unique_ptr<Display> display = OpenX11Display([](const std::string&) {});
        Input input;
        // r reads the clipboard and answers with its length, w writes to it and answers with 0, q
        // ends.
        for (char order = 0; read(toOther[0], &order, 1) == 1 && order != 'q';) {
            const bool isRead = order == 'r';
            const std::string text = isRead ? display->ReadClipboard() : std::string();
            if (!isRead) {
                display->WriteClipboard(longText + "ü");
                display->ReadClipboard(); // By then the server knows whose text counts.
            }
            const size_t size = text.size();
            [[maybe_unused]] ssize_t written = write(fromOther[1], &size, sizeof size);
            pollfd orders{toOther[0], POLLIN, 0};
            // An owner hands its text over on request, so the child has to handle input until the
            // next order comes.
            while (!isRead && poll(&orders, 1, 0) == 0)
                display->WaitForInput(input, 10); // Serves it.
        }
        // Leaves without destructors and exit handlers, which would act a second time on what
        // belongs to the parent.
        _exit(0);
    }
    const auto order = [&](char letter) { EXPECT_EQ(write(toOther[1], &letter, 1), 1); };
    const auto answer = [&] {
        pollfd pipe{fromOther[0], POLLIN, 0};
        EXPECT_TRUE(HappensSoon([&] {
            TakeAll(); // Serves the other program.
            return poll(&pipe, 1, 0) == 1;
        }));
        size_t size = 0;
        EXPECT_EQ(read(fromOther[0], &size, sizeof size), static_cast<ssize_t>(sizeof size));
        return size;
    };
    display_->WriteClipboard("Grüße");
    EXPECT_EQ(display_->ReadClipboard(), "Grüße");
    order('r');
    // Bytes, not letters: ü and ß take two each.
    EXPECT_EQ(answer(), 7U);
    display_->WriteClipboard(longText);
    order('r');
    EXPECT_EQ(answer(), longText.size());

    order('w');
    // Waits until the other program has the clipboard; before that, the read could still give this
    // program's own text.
    answer();
    EXPECT_EQ(display_->ReadClipboard(), longText + "ü");
    order('q');
    // With its owner gone the text is gone too, and the read below has to end with nothing instead
    // of waiting.
    waitpid(other, nullptr, 0);

    const uint64_t begin = Platform::Milliseconds();
    EXPECT_EQ(display_->ReadClipboard(), "") << "nobody has it any more";
    EXPECT_LT(Platform::Milliseconds() - begin, 5000U);
}

TEST_F(X11DisplayTest, PixelsArriveWithAndWithoutSharedMemory) {
    struct {
        const char* missing;
        int depth;
        uint32_t alpha;
    } constexpr cases[] = {
        {nullptr, 24, 0}, {"MIT-SHM", 24, 0}, {nullptr, 30, 0xFF000000}, {"MIT-SHM", 30, 0xFF000000}};
    for (const auto& [missing, depth, alpha] : cases) {
        // Closed before its server goes away with the old screen.
        display_.reset();
        screen_ = std::make_unique<VirtualScreen>(missing, depth);
        Connect();
        ASSERT_TRUE(display_) << depth;
        const Surface window = Open({0, 0, 1000, 800});
        // Rows are 1100 long with 1000 shown, so a reader that ignores the row length gets slanted
        // pictures. The numbers end at 879,999, which leaves the top byte 0.
        std::vector<uint32_t> data(1100 * 800);
        for (size_t i = 0; i < data.size(); ++i)
            data[i] = static_cast<uint32_t>(i);
        const Pixels pixels{data.data(), 1000, 800, 1100};
        for (int i = 0; i < 5; ++i) // More than the shared memory holds at once.
            display_->Present(window, pixels, Region({0, 0, 1000, 800}));
        data[1100 * 20 + 10] = 0x123456;
        // Changed in the data but left out of the region, so the window has to keep the old 33,010
        // here.
        data[1100 * 30 + 10] = 0x123456;
        Region changed({10, 20, 11, 21});
        // Reaches past the window on both sides and has to be cut to it.
        changed.Add({500, 500, 2000, 2000});
        display_->Present(window, pixels, changed);

        const std::vector<uint32_t> shown = ReadWindow(display_->Native(window), {1000, 800});
        const auto at = [&](size_t x, size_t y) { return shown.at(y * 1000 + x); };
        EXPECT_EQ(at(999, 799), alpha | data[1100 * 799 + 999]);
        EXPECT_EQ(at(10, 20), alpha | 0x123456);
        EXPECT_EQ(at(10, 30), alpha | (1100 * 30 + 10)) << "not part of the change";
    }
}
