/*
 * Brings calls from other threads, posted messages, input, painting and timers into one order and
 * hands them to the windows' handlers. Other threads put their work into the locked queue and wake
 * the display; TakeNext looks there first and turns to painting and timers when no message or
 * input is left. Send passes a message to the program's handler, or without one down through
 * CallDefault and CallWindowDefault. OpenQueue has to run before anything is accepted, and
 * CloseQueue releases the threads that still wait. Nested loops share the queue, the timers and
 * the exit code.
 */
#include "Platform/Windows/Message.h"

#include "Platform/Clock.h"
#include "Platform/Drawing/Theme.h"
#include "Platform/Windows/Tree.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <thread>

namespace Platform::Windows {

int ModalDepth = 0;
uint32_t ModalEndCount = 0;

namespace {

/// A call that its thread waits for, or a wish to destroy a window.
struct WaitingCall {
    Handle window = 0;
    std::function<void()> run;
    // Like `ran`, it points to a local variable of the thread waiting in Call, so it is written
    // under the lock and not touched once that thread may go on.
    bool* done = nullptr; ///< null: nobody waits
    bool* ran = nullptr;
};

/// What other threads may touch.
struct Queue {
    std::mutex mutex;
    std::condition_variable answered;
    std::deque<Message> posted;
    std::deque<WaitingCall> calls;
    Display* display = nullptr; ///< null: closed
    // Atomic because IsMainThread reads it without the lock.
    std::atomic<std::thread::id> mainThread;
    bool arrived = false; ///< something came since the last look

    // The first `skipped` messages wait for the end of the loop of `skippedFor`.
    size_t skipped = 0;
    Handle skippedFor = 0;
};

Queue queue;

struct TimerEntry {
    Handle window = 0;
    uint32_t id = 0;
    uint64_t period = 0;
    uint64_t due = 0;
    uint32_t drain = 0; ///< in which it fired last
};

std::vector<TimerEntry> timers;
std::optional<int> quitCode;
std::function<void()> loopFrame;
bool charactersDropped = false;

/// From one empty queue to the next: one painting pass, and each timer once at most.
uint32_t drain = 1;
// Stays set until the timers have had their turn too. Windows that become invalid meanwhile wait
// for the next pass, so constant repainting can't hold up the timers.
bool painted = false;

template <typename Item>
void Add(std::deque<Item>& items, Item item) {
    const std::lock_guard lock(queue.mutex);
    if (!queue.display)
        return;
    items.push_back(std::move(item));
    queue.arrived = true;
    queue.display->Wake();
}

bool BelongsTo(Handle window, Handle modal) {
    // Climbs by parent, and by owner where there is no parent, so a popup owned by a control
    // inside the modal window belongs to it as well.
    for (auto node = Find(window); node; node = Find(node->parent ? node->parent : node->owner))
        if (node->handle == modal)
            return true;
    return false;
}

bool IsProgramMessage(const Message& message) {
    // A posted call counts as the program's although its code is None; otherwise it would run in
    // spite of a modal window.
    return message.code >= Code::FirstOfProgram || message.call;
}

/// With a modal window, only what belongs to it; the other messages keep their order.
bool TakePosted(Message& message, Handle modal) {
    // What calls hold may post when it ends: so the last one goes before the lock, and dead ones after it.
    message = {};
    std::vector<Message> dead;
    const std::lock_guard lock(queue.mutex);
    if (queue.skippedFor != modal) {
        queue.skippedFor = modal;
        // For another modal window other messages have to wait, so the search begins again at the
        // front.
        queue.skipped = 0;
    }
    auto& posted = queue.posted;
    for (auto next = posted.begin() + static_cast<ptrdiff_t>(queue.skipped); next != posted.end();) {
        if (!Exists(next->window)) {
            dead.push_back(std::move(*next));
            next = posted.erase(next);
            continue;
        }
        if (!modal || !IsProgramMessage(*next) || BelongsTo(next->window, modal)) {
            message = std::move(*next);
            posted.erase(next);
            return true;
        }
        ++next;
        // Later looks start behind what has to wait. With two waiting messages before one for the
        // modal window, skipped becomes 2, the third is taken, and the next look starts at index
        // 2.
        ++queue.skipped;
    }
    // Messages that have to wait don't count as arrived, or WaitForMessages would return at once
    // each time and the modal loop would spin.
    queue.arrived = !queue.calls.empty();
    return false;
}

bool TakeTimer(Message& message) {
    const uint64_t now = Milliseconds();
    for (TimerEntry& timer : timers) {
        if (timer.due <= now && timer.drain != drain) {
            // Counted from now, not from the old due time: a timer of 10 ms that is 35 ms late
            // fires once and doesn't catch up. The message is returned, not sent here, so its
            // handler may start and stop timers without disturbing this walk.
            timer.due = now + timer.period;
            timer.drain = drain;
            message = {};
            message.window = timer.window;
            message.code = Code::Timer;
            message.id = timer.id;
            return true;
        }
    }
    return false;
}

bool TakeNext(Message& message, Handle modal, bool isMain) {
    RunWaitingCalls();
    ShowCursor();
    if (TakePosted(message, modal))
        return true;
    // Posted messages go before Quit. An inner loop leaves the code where it is, and the main loop
    // finds it later; the exchange makes it come once.
    if (isMain && quitCode) {
        message = {};
        message.code = Code::Quit;
        message.id = static_cast<uint32_t>(*std::exchange(quitCode, {}));
        return true;
    }
    if (GetDisplay() && TakeInput(message, !isMain))
        return true;
    if (GetDisplay() && !painted) {
        painted = true;
        PaintNow();
    }
    if (TakeTimer(message))
        return true;
    painted = false;
    ++drain;
    return false;
}

/// Keys with Alt belong to the desktop, the menu bar and the controls; AltGr doesn't count as Alt.
bool IsSystemKey(const Message& message) {
    const bool isKey = message.code == Code::KeyDown || message.code == Code::KeyUp;
    const bool hasAlt = message.modifiers & ModifierAlt && !(message.modifiers & ModifierCtrl);
    return isKey && (hasAlt || message.key == Key::Alt || message.key == Key::F10);
}

void SendCharacters(const Message& press) {
    for (const char32_t character : press.characters) {
        const bool isControlCharacter = character < 32 || character == 127;
        // Looked at again for each character, because the handler of one may drop the rest.
        // Control characters, such as 13 for Enter, go to controls alone.
        if (charactersDropped || (isControlCharacter && !IsControl(press.window)))
            continue;
        Message message;
        message.code = Code::Character;
        message.character = character;
        message.modifiers = press.modifiers;
        Send(press.window, std::move(message));
    }
}

Message MoveToParent(const Node& node, const Message& message) {
    Message moved = message;
    moved.point = ToClient(node.parent, message.screen);
    return moved;
}

void SetColors(const Message& message, Drawing::Color background) {
    if (message.canvas) {
        message.canvas->SetTextColor(Drawing::Theme::Text);
        message.canvas->SetBackground(background);
    }
}

void AskForMenu(Handle window, Point screen) {
    Message message;
    message.code = Code::ContextMenu;
    message.screen = screen;
    message.point = ToClient(window, screen);
    message.modifiers = GetModifiers();
    Send(window, std::move(message));
}

} // namespace

bool IsMainThread() {
    return queue.mainThread == std::this_thread::get_id();
}

void OpenQueue() {
    const std::lock_guard lock(queue.mutex);
    queue.display = GetDisplay();
    // The calling thread becomes the main thread, the one that serves the calls of the others.
    queue.mainThread = std::this_thread::get_id();
}

void CloseQueue() {
    // Declared before the lock and so destroyed after it is released: what the dead messages hold
    // may post when it ends, and Add takes the same mutex.
    std::deque<Message> dead;
    const std::lock_guard lock(queue.mutex);
    queue.display = nullptr;
    dead.swap(queue.posted);
    // The waiting threads are let go with `ran` still false, so their Call answers that nothing
    // was run.
    for (const WaitingCall& call : queue.calls)
        if (call.done)
            *call.done = true;
    queue.calls.clear();
    queue.answered.notify_all();
    timers.clear();
    quitCode.reset();
}

intptr_t Send(Handle window, Message message) {
    const auto node = Find(window);
    if (!node)
        return 0;
    message.window = window;
    const auto program = node->program;
    return program ? (*program)(window, message) : CallDefault(window, message);
}

intptr_t Send(Handle window, uint32_t code) {
    Message message;
    message.code = code;
    return Send(window, std::move(message));
}

intptr_t CallDefault(Handle window, const Message& message) {
    const auto node = Find(window);
    if (!node)
        return 0;
    const auto control = node->control;
    return control ? (*control)(window, message) : CallWindowDefault(window, message);
}

intptr_t CallWindowDefault(Handle window, const Message& message) {
    const auto node = Find(window);
    if (!node)
        return 0;
    switch (message.code) {
    case Code::Erase:
        if (!node->control)
            message.canvas->Fill(Rect::At({}, node->client.Size()), Drawing::Theme::Face);
        return 0;
    case Code::Close:
        Destroy(window);
        return 0;
    case Code::DpiChanged:
        SetPlace(window, message.rect);
        return 0;
    case Code::RightUp:
        AskForMenu(window, message.screen);
        return 0;
    case Code::KeyDown:
        if (message.key == Key::Menu || (message.key == Key::F10 && message.modifiers == ModifierShift))
            AskForMenu(window, GetPointer());
        return 0;
    case Code::ContextMenu:
    case Code::Wheel:
        // Climbs one parent at a time, and each handler on the way may take it. The client point
        // is converted at every step, while the screen point stays.
        return Send(node->parent, MoveToParent(*node, message));
    case Code::CursorWanted:
        // The parents are asked first. If none of them sets a cursor, the outermost window sets
        // the arrow and answers 1, so the windows further in leave it alone.
        if (Send(node->parent, message) == 0)
            SetCursor({});
        return 1;
    case Code::LabelColors:
        SetColors(message, Drawing::Theme::Face);
        return 0;
    case Code::FieldColors:
        SetColors(message, Drawing::Theme::Window);
        return 0;
    default:
        return 0;
    }
}

void Post(Handle window, Message message) {
    message.window = window;
    Add(queue.posted, std::move(message));
}

void PostCall(Handle window, std::function<void()> call) {
    Message message;
    message.window = window;
    message.call = std::move(call);
    Add(queue.posted, std::move(message));
}

bool Call(Handle window, const std::function<void()>& call) {
    std::unique_lock lock(queue.mutex);
    if (!queue.display)
        return false;
    // The main thread must not wait here, as it would be waiting for itself. It unlocks first
    // because the call may post, which needs the mutex.
    if (IsMainThread()) {
        lock.unlock();
        const bool exists = Exists(window);
        if (exists)
            call();
        return exists;
    }
    bool done = false;
    bool ran = false;
    queue.calls.push_back({window, call, &done, &ran});
    queue.arrived = true;
    queue.display->Wake();
    // The wait gives the mutex back while it sleeps. The two locals stay valid since this function
    // can't return before `done` is set.
    queue.answered.wait(lock, [&] { return done; });
    return ran;
}

void RequestDestroy(Handle window) {
    // Goes with the calls, not the posted messages, so it overtakes what was posted before it and
    // no modal window holds it back.
    Add(queue.calls, WaitingCall{window, [window] { Destroy(window); }, nullptr, nullptr});
}

void RunWaitingCalls() {
    std::unique_lock lock(queue.mutex);
    while (!queue.calls.empty()) {
        const WaitingCall call = std::move(queue.calls.front());
        // Taken off before it runs: the call may start a loop that comes here again and would
        // otherwise run it twice.
        queue.calls.pop_front();
        lock.unlock();
        const bool exists = Exists(call.window);
        if (exists)
            call.run();
        lock.lock();
        if (call.done) {
            *call.ran = exists;
            *call.done = true;
            // Several threads may wait on the one condition, so all are woken and each checks its
            // own `done`.
            queue.answered.notify_all();
        }
    }
}

void PostQuit(int exitCode) {
    quitCode = exitCode;
}

bool NextMessage(Message& message) {
    return TakeNext(message, 0, true);
}

bool NextModalMessage(Message& message, Handle modal) {
    return TakeNext(message, modal, false);
}

intptr_t Dispatch(const Message& message) {
    if (!Exists(message.window))
        return 0;
    if (message.call) {
        message.call();
        return 0;
    }
    // These keys pass by the program's handler and give no Character messages.
    if (IsSystemKey(message))
        return CallDefault(message.window, message);
    // A handler may run a loop of its own, in which other keys are pressed.
    const bool outerDropped = std::exchange(charactersDropped, false);
    const intptr_t answer = Send(message.window, message);
    if (message.code == Code::KeyDown)
        SendCharacters(message);
    // Put back only after the characters are sent, since DropCharacters called by the KeyDown
    // handler has to hold for them.
    charactersDropped = outerDropped;
    return answer;
}

void DropCharacters() {
    charactersDropped = true;
}

void WaitForMessages(int milliseconds) {
    ShowCursor();
    {
        const std::lock_guard lock(queue.mutex);
        if (queue.arrived)
            return;
    }
    if (HasInput() || HasInvalid())
        return;
    uint64_t wait = milliseconds < 0 ? UINT64_MAX : static_cast<uint64_t>(milliseconds);
    const uint64_t now = Milliseconds();
    for (const TimerEntry& timer : timers)
        wait = std::min(wait, timer.due - std::min(timer.due, now));
    Display* display = GetDisplay();
    if (!display) {
        // With no display to wait on, it sleeps at most 10 ms, so that a loop soon gets to check
        // its condition again.
        std::this_thread::sleep_for(std::chrono::milliseconds(std::min<uint64_t>(wait, 10)));
        return;
    }
    Input input;
    if (display->WaitForInput(input, wait > INT32_MAX ? -1 : static_cast<int>(wait)))
        AddInput(std::move(input));
}

void RunLoop(const std::function<bool()>& isDone, const std::function<bool(const Message&)>& preview) {
    constexpr uint64_t FramePeriod = 1000 / 60;
    const ModalScope scope;
    uint64_t nextFrame = 0;
    while (!isDone()) {
        Message message;
        if (NextModalMessage(message, 0)) {
            if (!preview || !preview(message))
                Dispatch(message);
            continue;
        }
        if (isDone()) // Also input that gave no message may end it.
            return;
        const uint64_t now = Milliseconds();
        if (!loopFrame) {
            WaitForMessages(-1);
        } else if (now < nextFrame) {
            WaitForMessages(static_cast<int>(nextFrame - now));
        } else {
            // Frames run when no message is left, and missed ones aren't made up for. The period
            // is 16 ms in whole numbers: after a frame at 1000 the next is due at 1016.
            nextFrame = now + FramePeriod;
            loopFrame();
        }
    }
}

void SetLoopFrame(std::function<void()> frame) {
    loopFrame = std::move(frame);
}

void StartTimer(Handle window, uint32_t id, int milliseconds) {
    // Starting a timer that already runs replaces it, so a window has one timer for each id.
    StopTimer(window, id);
    if (Exists(window)) {
        const uint64_t period = static_cast<uint64_t>(std::max(milliseconds, 1));
        timers.push_back({window, id, period, Milliseconds() + period});
    }
}

void StopTimer(Handle window, uint32_t id) {
    std::erase_if(timers, [&](const TimerEntry& timer) { return timer.window == window && timer.id == id; });
}

void DropTimers(Handle window) {
    std::erase_if(timers, [&](const TimerEntry& timer) { return timer.window == window; });
}

} // namespace Platform::Windows
