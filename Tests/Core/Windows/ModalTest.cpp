/*
 * Exercises modal dialogs, message boxes and menus, and the calls that are sent to windows while
 * their loops run. RunModal returns only when the dialog has ended, so Play gets the steps
 * beforehand and the frame handler carries them out from inside the loop. Something in a test
 * therefore has to end the dialog, or the test hangs. The later tests set Post, which leaves a
 * function for later, against Call, which waits until the function has run.
 */
#include "Core/Thread.h"
#include "Core/Windows/Menu.h"
#include "Core/Windows/MessageBox.h"
#include "Core/Windows/WindowFixture.h"
#include "Platform/Controls/PushButton.h"

#include <atomic>
#include <thread>
#include <vector>

namespace Core::Windows {

namespace Native = Platform::Windows;
using Native::Key;

class Modal : public WindowFixture {
protected:
    void CloseLast() { Native::Send(GetLast(), Native::Code::Close); }

    bool Run(const WindowHandle& parent) {
        return Window::RunModal(std::make_unique<Window>(), parent, U"Dialog", 0, 200, 100);
    }
};

TEST_F(Modal, DisablesTheOthersAsLongAsItRuns) {
    Window* const main = Open();
    Window* const disabled = Open();
    disabled->Enable(false);
    main->SetFocus();
    Settle();
    const auto expectModal = [&] {
        EXPECT_FALSE(main->IsEnabled());
        EXPECT_TRUE(WindowHandle(GetLast()).IsEnabled());
    };
    const uint32_t ends = ModalEndCount;
    // The steps nest: frames is advanced before a step runs, so the inner dialog's loop takes the
    // second step while the first is still inside Run. Closing the inner dialog lets the first go
    // on at depth 1, and the third closes the outer one.
    Play({[&] {
              expectModal();
              EXPECT_EQ(ModalDepth, 1);
              EXPECT_TRUE(Run(GetLast())); // a dialog over the dialog
              EXPECT_EQ(ModalDepth, 1);
              expectModal();
          },
          [&] {
              EXPECT_EQ(ModalDepth, 2);
              expectModal();
              CloseLast();
          },
          [&] { CloseLast(); }});
    EXPECT_TRUE(Run(*main));
    EXPECT_EQ(ModalDepth, 0);
    EXPECT_EQ(ModalEndCount - ends, 2u);
    EXPECT_TRUE(main->IsEnabled());
    // The end of a dialog enables what the dialog had disabled; a window that was disabled before
    // stays so.
    EXPECT_FALSE(disabled->IsEnabled());
    EXPECT_TRUE(main->HasFocus());
    EXPECT_EQ(Native::GetTopLevels().size(), 2u);
}

TEST_F(Modal, EndsWithItsOwner) {
    Window* const other = Open();
    const WindowHandle owner = Open()->GetHandle();
    // No step closes the dialog: the destruction of its owner has to end the loop, and Run still
    // returns true.
    Play({[&] { owner.Destroy(); }});
    EXPECT_TRUE(Run(owner));
    EXPECT_TRUE(other->IsEnabled());
    EXPECT_EQ(Native::GetTopLevels().size(), 1u);
}

TEST_F(Modal, LeavesTheQuitMessageToTheMainLoop) {
    Window* const main = Open();
    // The empty step gives the loop a frame in which the quit message could end it too early.
    // Three frames show that it lasted until the close; afterwards the main loop gets the 7 once.
    Play({[] { PostQuit(7); }, [] {}, [&] { CloseLast(); }});
    EXPECT_TRUE(Run(*main));
    EXPECT_EQ(frames, 3u);
    EXPECT_EQ(RunMainLoopStep(), 7);
    EXPECT_EQ(RunMainLoopStep(), std::nullopt);
}

TEST_F(Modal, KeepsPostedCallsOfOtherWindowsWaiting) {
    Window* const main = Open();
    std::vector<int> calls;
    Play({[&] {
              // Posted first but numbered later: these two wait until the dialog has ended, while
              // the dialog's own call runs by the next frame.
              main->Post([&] { calls.push_back(2); });
              main->Post([&] { calls.push_back(3); });
              WindowHandle(GetLast()).Post([&] { calls.push_back(1); });
          },
          [&] {
              EXPECT_EQ(calls, std::vector<int>{1});
              CloseLast();
          }});
    EXPECT_TRUE(Run(*main));
    EXPECT_EQ(calls.size(), 1u);
    Settle();
    EXPECT_EQ(calls, (std::vector<int>{1, 2, 3}));
}

/// Commands 1 and 2 end it, as the buttons of dialogs do.
struct Dialog : Window {
    // The result belongs to the caller because the dialog object is handed over to RunModal and
    // cannot be asked afterwards.
    explicit Dialog(uint32_t& result) : result(result) {}
    bool OnCreate(Event&) override {
        for (const uint32_t id : {1, 2})
            Platform::Controls::PushButton::Create(handle_, "Button", id);
        return true;
    }
    void OnCommand(Event&, const WindowHandle&, uint32_t, uint32_t id) override {
        result = id;
        EndModal();
    }
    uint32_t& result;
};

TEST_F(Modal, AnswersEnterAndEscape) {
    for (const Key key : {Key::Enter, Key::Escape}) {
        uint32_t result = 0;
        Play({[&] { display->Press(key); }});
        EXPECT_TRUE(Window::RunModal(std::make_unique<Dialog>(result), {}, U"Dialog", 0));
        EXPECT_EQ(result, key == Key::Enter ? 1u : 2u);
    }
}

TEST_F(Modal, BoxAnswersWithItsDefault) {
    Window* const main = Open();
    Settle();
    // There is no Settle after this press: the key has to be still in the queue when the box
    // starts its own loop.
    display->Press(Key::Enter);
    EXPECT_EQ(
        ShowMessageBox(*main, U"Text", U"Caption", AnswerYes | AnswerNo, MessageIcon::Question, AnswerNo),
        uint32_t{AnswerNo});
    Begin(96);
    display->Press(Key::Enter);
    EXPECT_EQ(ShowMessageBox({}, U"Before any window", U"Caption"), uint32_t{AnswerOk});
    system = std::make_unique<WindowSystem>(nullptr);
    // Without a display nobody can answer, so the box gives AnswerNone and writes its caption and
    // text to standard error.
    testing::internal::CaptureStderr();
    EXPECT_EQ(ShowMessageBox({}, U"Nobody sees it", U"Caption"), uint32_t{AnswerNone});
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "Caption\nNobody sees it\n");
}

TEST_F(Modal, FramesGoOnBehindMenusAndMessageBoxes) {
    Window* const main = Open();
    main->SetFocus();
    Settle();
    const auto escape = [&] { display->Press(Key::Escape); };
    // Two idle frames come before the one that closes the box, so a count of 3 shows that frames
    // went on inside the box's loop. The next Play starts again from 0 for the menu.
    Play({[] {}, [] {}, escape});
    ShowMessageBox(*main, U"Text", U"Caption");
    EXPECT_EQ(frames, 3u);

    UserAction action(U"Action", true);
    Menu menu;
    menu.AddAction(action);
    Play({[] {}, [] {}, escape});
    menu.TrackPopup(*main, {100, 100});
    EXPECT_EQ(frames, 3u);
}

/// A character opens a question.
struct Asking : Window {
    void OnCharacter(Event&, char32_t, uint32_t) override {
        ++questions;
        ShowMessageBox(*this, U"Text", U"Caption");
    }
    int questions = 0;
};

TEST_F(Modal, IsOpenedOnceByOneKeyPress) {
    auto* const window = Open<Asking>(WindowFlags::WantAllKeys);
    Settle();
    display->Type(U"n");
    for (int i = 0; i < 2; ++i) // A second question would take the second answer.
        display->Press(Key::Enter);
    Settle();
    EXPECT_EQ(window->questions, 1);
}

class WindowCalls : public Modal {};

TEST_F(WindowCalls, RunInOrderOnTheMainThread) {
    constexpr int Threads = 4;
    constexpr int Calls = 10000;
    const WindowHandle window = *Open();
    const std::thread::id mainThread = std::this_thread::get_id();
    int next[Threads] = {};
    int wrong = 0;
    std::vector<std::thread> threads;
    for (int thread = 0; thread < Threads; ++thread) {
        threads.emplace_back([&, thread] {
            for (int call = 0; call < Calls; ++call) {
                // The functions run on the main thread, so next and wrong need no lock. thread and
                // call are copied because the loops move on before the function runs. The order is
                // checked per thread; calls of different threads may mix.
                window.Post([&, thread, call] {
                    wrong += std::this_thread::get_id() != mainThread || next[thread] != call;
                    next[thread] = call + 1;
                });
            }
        });
    }
    while (std::any_of(next, next + Threads, [](int count) { return count < Calls; }))
        RunMainLoopStep();
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(wrong, 0);
}

/// A dialog is open; the thread waits for the window behind it.
TEST_F(WindowCalls, ThatWaitRunInEveryLoop) {
    Window* const main = Open();
    std::atomic<bool> isAnswered = false;
    std::thread thread;
    Play({[&] {
        thread = std::thread([&] {
            int result = 0;
            // Unlike a posted call, one that is waited for runs in the dialog's loop too.
            // Otherwise the thread would never reach the Post that closes the dialog.
            EXPECT_TRUE(main->Call([&] { result = 1; }));
            EXPECT_EQ(result, 1);
            isAnswered = true;
            WindowHandle(GetLast()).Post([&] { CloseLast(); });
        });
    }});
    EXPECT_TRUE(Run(*main));
    thread.join();
    EXPECT_TRUE(isAnswered);
}

struct CallingThread : Thread {
    explicit CallingThread(const WindowHandle& window) : Thread(U"Calling"), window(window) {}
    void Run() override {
        EXPECT_TRUE(window.Call([this] { ++calls; }));
    }
    WindowHandle window;
    int calls = 0;
};

TEST_F(WindowCalls, ThatWaitRunWhileTheMainThreadWaitsForTheirThread) {
    CallingThread thread(*Open());
    ASSERT_TRUE(thread.Start());
    // Join holds up the very thread that has to run the call, so it must serve such calls while it
    // waits, or both threads would wait for each other.
    thread.Join();
    EXPECT_EQ(thread.calls, 1);
}

struct Talkative : Window {
    void OnDestroy(Event&) override {
        // This must not run even though Settle turns the loop once more during the destruction.
        Post([] { ADD_FAILURE() << "its object is as good as gone"; });
        EXPECT_FALSE(Call([] { ADD_FAILURE(); }));
        Settle();
    }
    static void Settle() { RunMainLoopStep(); }
};

TEST_F(WindowCalls, OfDyingWindowsAreDropped) {
    const WindowHandle window = *Open<Talkative>();
    window.Destroy();
    const auto held = std::make_shared<int>(0);
    window.Post([held] { ADD_FAILURE(); });
    EXPECT_FALSE(window.Call([] { ADD_FAILURE(); }));
    Settle();
    // A count of 1 shows that the function was not merely skipped but destroyed, along with the
    // pointer it had captured.
    EXPECT_EQ(held.use_count(), 1);
}

} // namespace Core::Windows
