/*
 * Turns the display's inputs into messages for windows, and keeps track of focus, active window,
 * capture, pointer and cursor. Inputs wait in a queue; `TakeInput` fills it and translates one
 * after another until one gives a message for the caller. Placement, exposure and activation are
 * dealt with on the way. Handlers run inside `Send` and may move the focus or close windows, so
 * the code checks its state or looks windows up again afterwards. All functions share one state
 * without a lock, so they belong on one thread.
 */
#include "Platform/Drawing/Theme.h"
#include "Platform/Windows/Tree.h"

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <ranges>

namespace Platform::Windows {

namespace {

using Drawing::Theme::Scale;

constexpr uint32_t DoubleClickTime = 500;
constexpr int DragDistance = 4;

struct Press {
    Handle window = 0;
    Point pointer;
    uint32_t time = 0;
};

struct State {
    std::deque<Input> inputs;
    uint32_t modifiers = 0;
    bool altAlone = false; ///< Alt is down, and nothing else happened since

    bool foreground = true; ///< a window of the program has the desktop's focus, or may take it
    Handle active = 0;
    Handle focus = 0;
    Handle capture = 0;
    Handle under = 0; ///< the pointer is over it

    Press lastPress; ///< of the left button
    Cursor cursor;
    Surface cursorSurface = 0;
    Cursor shownCursor;

    Point reported; ///< by the last PointerMoved, on the screen
};

State state;

Message MakeMessage(Handle window, uint32_t code) {
    Message message;
    message.window = window;
    message.code = code;
    message.modifiers = state.modifiers;
    return message;
}

void SendFrom(Handle window, uint32_t code, Handle sender) {
    Message message = MakeMessage(window, code);
    message.sender = sender;
    Send(window, std::move(message));
}

// Focus

void MoveFocus(Handle window) {
    const Handle old = state.focus;
    if (old == window)
        return;
    state.focus = window;
    SendFrom(old, Code::FocusLost, window);
    // The handler of `FocusLost` may have moved the focus on. Then the inner call has told its own
    // window, and this one must not hear that it gained anything.
    if (window && state.focus == window)
        SendFrom(window, Code::FocusGained, old);
}

// The old window is told with value 0, then the new one with value 1, and the focus follows last.
// It returns to the window that had it before, if that is still shown and enabled, and otherwise
// goes to the top-level itself.
void SetActive(Handle top) {
    const Handle old = state.active;
    if (old == top)
        return;
    state.active = top;
    Message message = MakeMessage(old, Code::Activated);
    Send(old, message);
    message.value = 1;
    Send(top, message);
    const auto node = Find(state.active);
    // A handler has activated another window, and the call that did so has also set the focus.
    if (state.active != top)
        return;
    if (!node) {
        MoveFocus(0);
        return;
    }
    const bool canReturn = IsShown(node->lastFocus) && IsEnabled(node->lastFocus);
    MoveFocus(canReturn ? node->lastFocus : top);
}

/// The focus of a popup's windows belongs to the top-level that it was opened from.
std::shared_ptr<Node> FindTopLevel(Handle window) {
    auto root = FindRoot(window);
    while (root && root->kind == Node::Kind::Popup)
        root = FindRoot(root->owner);
    return root;
}

/// The user reached for a window that waits for a modal one.
void RaiseModal() {
    const std::vector<Handle> tops = GetTopLevels();
    for (const Handle top : tops | std::views::reverse) {
        const auto node = Find(top);
        // A modal window that is itself disabled waits for another, so it is passed over.
        if (node->shown && node->enabled && node->modal) {
            BringToForeground(top);
            return;
        }
    }
}

/// To the nearest ancestor that can have it.
void PassFocusUp(const Node& from) {
    Handle next = from.parent ? from.parent : from.owner;
    // Climbs through parents. When none is shown and enabled, `next` ends as 0, and the focus is
    // cleared.
    while (next && !(IsShown(next) && IsEnabled(next))) {
        const auto node = Find(next);
        next = node ? node->parent : 0;
    }
    SetFocus(next);
}

// Places in the tree

Handle Deepest(const Node& node, Point point) {
    for (Handle handle : node.children | std::views::reverse) {
        const auto child = Find(handle);
        // Bars are placed in the whole window, other children in the client area, outside of which
        // they can't be hit. With the client corner at {0, 30} and a child at {10, 10}, the point
        // {15, 45} is {15, 15} in the client area and {5, 5} in the child.
        const Point origin = child->isBar ? Point{} : node.client.Corner();
        const Point inside = point - origin;
        const bool isReached = child->isBar || node.client.Contains(point);
        if (isReached && child->shown && child->enabled && !child->transparent &&
            child->place.Contains(inside))
            return Deepest(*child, inside - child->place.Corner());
    }
    return node.handle;
}

Handle WindowIn(const std::shared_ptr<Node>& root, Point screen) {
    if (!root || !root->shown || !root->enabled || !root->place.Contains(screen))
        return 0;
    return Deepest(*root, screen - root->place.Corner());
}

// The pointer

Handle FindPointerTarget(const Input& input) {
    // A capture goes before a pointer lock, and both go before what lies under the pointer.
    if (const Handle holder = state.capture ? state.capture : GetLockedWindow())
        return holder;
    const auto root = FindSurface(input.surface);
    if (input.surface && !root)
        return 0; // It was meant for a window that has closed since, not for what lies behind.
    // During a grab the pointer may be outside the surface that reports it; then the display is
    // asked what is there. The answer may be `ForeignSurface`, so callers check that the target
    // exists.
    return root && root->place.Contains(input.pointer) ? WindowIn(root, input.pointer)
                                                       : GetWindowAt(input.pointer);
}

Message MakePointerMessage(Handle window, uint32_t code, Point screen) {
    Message message = MakeMessage(window, code);
    const auto node = Find(window);
    // The shift of a pointer lock is taken off first, so that the screen and client places in the
    // message agree.
    message.screen = node ? screen - node->lock.shift : screen;
    message.point = ToClient(window, message.screen);
    return message;
}

void MoveUnder(Handle window) {
    const Handle old = state.under;
    // Stored before the old window hears of it, and sent only on a change, so a window is left
    // once.
    if (old != window) {
        state.under = window;
        Send(old, Code::PointerLeft);
    }
}

bool TakeMove(const Input& input, Message& message) {
    if (!TakeJump(input))
        return false;
    const Handle target = FindPointerTarget(input);
    const Handle reached = Exists(target) ? target : 0;
    MoveUnder(reached);
    KeepOffEdge();
    if (!reached)
        return false;
    // Under a capture nobody is asked for a cursor, so the one set last stays.
    if (!state.capture)
        Send(reached, Code::CursorWanted);
    message = MakePointerMessage(reached, Code::PointerMoved, input.pointer);
    // Putting a locked pointer back moves it nowhere, as far as anybody else can see.
    const Point before = std::exchange(state.reported, message.screen);
    return !GetLockedWindow() || message.screen != before;
}

// Every left press replaces the remembered one, whatever the answer. Both must hit the same
// window, no further apart than the drag distance in either direction.
bool IsDoubleClick(const Input& input, Handle target) {
    const Press last = std::exchange(state.lastPress, {target, input.pointer, input.time});
    const int reach = Scale(DragDistance, GetTree().dpi);
    const Point away = input.pointer - last.pointer;
    // The unsigned difference also holds when the clock wraps: from 0xFFFFFF00 to 0x10 is 0x110,
    // or 272 ms, which is still a double click.
    if (last.window != target || input.time - last.time > DoubleClickTime || std::abs(away.x) > reach ||
        std::abs(away.y) > reach)
        return false;
    // Forgotten, so that a third quick press starts anew instead of making a second double click
    // with the press before it.
    state.lastPress = {};
    return true;
}

uint32_t ButtonCode(const Input& input, Handle target) {
    const bool isDown = input.kind == Input::Kind::ButtonDown;
    switch (input.button) {
    case Button::Middle:
        return isDown ? Code::MiddleDown : Code::MiddleUp;
    case Button::Right:
        return isDown ? Code::RightDown : Code::RightUp;
    case Button::Left:
        break;
    }
    if (!isDown)
        return Code::LeftUp;
    // Asked for left presses alone, because asking also records the press.
    return IsDoubleClick(input, target) ? Code::LeftDoubleClick : Code::LeftDown;
}

bool TakeButton(const Input& input, Message& message) {
    state.altAlone = false;
    const Handle target = FindPointerTarget(input);
    // A disabled window gives no target. A press on one brings the modal window forward instead; a
    // release does nothing.
    if (!Exists(target)) {
        const auto root = FindSurface(input.surface);
        if (root && !root->enabled && input.kind == Input::Kind::ButtonDown)
            RaiseModal();
        return false;
    }
    MoveUnder(target);
    message = MakePointerMessage(target, ButtonCode(input, target), GetPressPlace(input));
    return true;
}

bool TakeWheel(const Input& input, Message& message, bool toPointer) {
    const Handle focus = state.focus ? state.focus : state.active;
    // The wheel goes to the focus, unless there is a capture, the caller wants it at the pointer,
    // or nothing has the focus.
    const Handle target = state.capture || toPointer || !focus ? FindPointerTarget(input) : focus;
    if (!Exists(target) || !IsEnabled(target))
        return false;
    message = MakePointerMessage(target, Code::Wheel, input.pointer);
    message.wheel = input.wheel;
    return true;
}

// Keys

/// Alt alone and F10 lead into the menu bar, and Alt with a letter to one of its menus.
bool TakeMenuKey(const Input& input, Handle target, Message& message) {
    const bool isDown = input.kind == Input::Kind::KeyDown;
    // Each key that gets here replaces the flag. Alt down and Alt up open the menu, but with
    // another key between them the flag is false by the time Alt comes up. A repeat of Alt clears
    // it too.
    const bool wasAltAlone =
        std::exchange(state.altAlone, isDown && input.key == Key::Alt && !input.repeated &&
                                          !(input.modifiers & (ModifierCtrl | ModifierShift)));
    const bool isPress = isDown && !input.repeated;
    const bool opens = (isPress && input.key == Key::F10 && !(input.modifiers & ModifierShift)) ||
                       (isPress && IsLetter(input.key) && input.modifiers == ModifierAlt) ||
                       (!isDown && input.key == Key::Alt && wasAltAlone);
    const Handle bar = opens ? GetMenuBar(GetRoot(target)) : 0;
    // Without a menu bar the key goes to the focus like any other.
    if (!bar)
        return false;
    message = MakeMessage(bar, Code::MenuKey);
    message.key = input.key;
    return true;
}

bool TakeKey(const Input& input, Message& message) {
    const Handle target = state.focus ? state.focus : state.active;
    if (!IsEnabled(target)) {
        // This path skips `TakeMenuKey`, which would have replaced the flag.
        state.altAlone = false;
        return false;
    }
    if (TakeMenuKey(input, target, message))
        return true;
    message = MakeMessage(target, input.kind == Input::Kind::KeyDown ? Code::KeyDown : Code::KeyUp);
    message.key = input.key;
    message.characters = input.characters;
    message.repeated = input.repeated;
    return true;
}

// The desktop

void ChangeDpi(int dpi) {
    Tree& tree = GetTree();
    // The new value is stored before any message goes out, so handlers already scale by it. Going
    // from 96 to 144, a width of 200 becomes 300; the product is taken in 64 bits so that it can't
    // overflow.
    const int old = std::exchange(tree.dpi, dpi);
    const auto scale = [&](int value) { return static_cast<int>(int64_t{value} * dpi / old); };
    for (const Handle top : GetTopLevels()) {
        const std::function<void(Handle)> tellChildren = [&](Handle window) {
            for (const Handle child : GetChildren(window)) {
                // Grandchildren come before children, and the top-level is told after all of them.
                tellChildren(child);
                Send(child, Code::DpiChangedBeforeParent);
            }
        };
        tellChildren(top);
        // The handlers of the children may have closed the window, as may its own handler below,
        // so it is looked up after each.
        const auto node = Find(top);
        if (!node)
            continue;
        Message message = MakeMessage(top, Code::DpiChanged);
        // For a window that isn't in its normal state, the place it would return to is scaled.
        const Rect place = node->state == WindowState::Normal ? node->place : node->normalPlace;
        message.rect = Rect::At(place.Corner(), {scale(place.Width()), scale(place.Height())});
        Send(top, std::move(message));
        if (const auto still = Find(top)) {
            LayOut(still);
            InvalidateWhole(*still);
        }
    }
}

/// A window that fills the screen returns to where it can be seen, although its monitor may be gone.
void KeepNormalPlaces() {
    for (const Handle top : GetTopLevels())
        if (const auto node = Find(top); node->state != WindowState::Normal)
            node->normalPlace = KeepOnMonitor(node->normalPlace, node->captioned);
}

void RefreshDesktop() {
    Tree& tree = GetTree();
    // Replaced before the DPI messages, so that their handlers find the new monitors.
    const std::vector<Monitor> old = std::exchange(tree.monitors, tree.display->Monitors());
    const int dpi = tree.display->Dpi();
    const bool isOtherDpi = dpi != tree.dpi;
    if (isOtherDpi)
        ChangeDpi(dpi);
    // Only whole monitors are compared. A panel that merely changes the work area moves no
    // remembered places.
    if (isOtherDpi || !std::ranges::equal(old, tree.monitors, {}, &Monitor::whole, &Monitor::whole))
        KeepNormalPlaces();
}

// Height doesn't count: a place that reaches from the left to the right end of a work area is
// enough.
bool SpansMonitor(const Rect& place) {
    return std::ranges::any_of(GetTree().monitors, [&](const Monitor& monitor) {
        return place.left <= monitor.work.left && place.right >= monitor.work.right;
    });
}

/// Some desktops tell the new place of a window first, and only then that it is maximised or fills the
/// screen.
void RememberNormalPlace(Node& node, const Input& input) {
    // Say a window 800 wide is told a place as wide as the monitor, still as normal, and then that
    // it is maximised. The first input stores the 800 wide place. At the second the window already
    // spans the monitor, so this line keeps what was stored.
    if (node.state != WindowState::Normal || (SpansMonitor(node.place) && !node.normalPlace.IsEmpty()))
        return;
    if (input.state != WindowState::Normal || SpansMonitor(input.place))
        node.normalPlace = node.place;
}

void TakePlace(const Input& input) {
    const auto node = FindSurface(input.surface);
    if (!node || !node->HasPixels())
        return;
    state.altAlone = false; // The desktop may move windows while Alt is held.
    // Must run before state and place are overwritten below, since it saves the old ones.
    RememberNormalPlace(*node, input);
    const bool isOtherState = std::exchange(node->state, input.state) != input.state;
    if (isOtherState)
        node->toldSize = {}; // Some windows arrange themselves in another way then.
    // An empty place changes the state alone.
    if (!input.place.IsEmpty())
        MoveTo(node, input.place);
    if (isOtherState)
        LayOut(node);
}

void TakeUncovered(const Input& input) {
    const auto node = FindSurface(input.surface);
    if (!node)
        return;
    // A node without pixels of its own has nothing to present again, so it is painted anew.
    if (!node->HasPixels()) {
        Invalidate(node->handle);
        return;
    }
    const Rect known = input.place.Cut(Rect::At({}, node->pixelSize));
    // The pixels are shown again only while they fit the window's present size, and only the part
    // that they cover.
    if (node->pixelSize == node->place.Size() && !known.IsEmpty()) {
        const Size size = node->pixelSize;
        GetTree().display->Present(node->surface, {node->pixels.data(), size.width, size.height, size.width},
                                   Region(known));
    }
}

bool TakeClose(const Input& input, Message& message) {
    const auto node = FindSurface(input.surface);
    if (!node)
        return false;
    if (!node->enabled) {
        RaiseModal();
        return false;
    }
    message = MakeMessage(node->handle, Code::Close);
    return true;
}

void TakeActivation(const Input& input) {
    const auto node = FindSurface(input.surface);
    if (!node)
        return;
    if (input.kind == Input::Kind::Deactivated) {
        // When the focus goes from one window of the program to another that is already active,
        // the `Deactivated` of the first changes nothing.
        if (node->handle == state.active) {
            state.foreground = false;
            state.altAlone = false;
            SetActive(0);
        }
        return;
    }
    state.foreground = true;
    // The desktop may activate a window that is disabled; the modal one is brought forward in its
    // place.
    if (node->enabled)
        SetActive(node->handle);
    else
        RaiseModal();
}

/// True when the input gives a message; all else happens here.
bool Translate(const Input& input, Message& message, bool wheelToPointer) {
    switch (input.kind) {
    case Input::Kind::KeyDown:
    case Input::Kind::KeyUp:
        // Stored first, because `MakeMessage` copies the modifiers from the state.
        state.modifiers = input.modifiers;
        return TakeKey(input, message);
    case Input::Kind::ButtonDown:
    case Input::Kind::ButtonUp:
        state.modifiers = input.modifiers;
        return TakeButton(input, message);
    case Input::Kind::Move:
        state.modifiers = input.modifiers;
        return TakeMove(input, message);
    case Input::Kind::Wheel:
        state.modifiers = input.modifiers;
        return TakeWheel(input, message, wheelToPointer);
    case Input::Kind::Close:
        return TakeClose(input, message);
    case Input::Kind::Placed:
        TakePlace(input);
        return false;
    case Input::Kind::Exposed:
        TakeUncovered(input);
        return false;
    case Input::Kind::Activated:
        state.modifiers = input.modifiers;
        TakeActivation(input);
        return false;
    case Input::Kind::Deactivated:
        TakeActivation(input);
        return false;
    case Input::Kind::Left:
        MoveUnder(0);
        return false;
    case Input::Kind::DesktopChanged:
        RefreshDesktop();
        return false;
    case Input::Kind::None:
        return false;
    }
    return false;
}

void ReadInputs() {
    Display* display = GetDisplay();
    Input input;
    // A timeout of 0 takes what is there without waiting. The input is reset after each move, so
    // that nothing is left over for the next.
    while (display && display->WaitForInput(input, 0)) {
        AddInput(std::move(input));
        input = {};
    }
}

} // namespace

/// The display may deliver a thousand moves a second. Only the newest of a run counts.
void AddInput(Input input) {
    const Input* last = state.inputs.empty() ? nullptr : &state.inputs.back();
    // Only neighbours in the queue are merged, so a move stays on its side of a button press.
    // Moves with different `jumps` lie on either side of a `MovePointer` and are kept apart.
    const bool isRun = last && input.kind == Input::Kind::Move && last->kind == Input::Kind::Move &&
                       last->surface == input.surface && last->jumps == input.jumps;
    if (isRun)
        state.inputs.back() = std::move(input);
    else
        state.inputs.push_back(std::move(input));
}

// Placements that still wait in the queue would undo what the program has just set, so they are
// given the new values. In other states than normal they keep the place that the desktop told.
void RenewPlaced(Surface surface, const SurfaceState& now) {
    for (Input& input : state.inputs) {
        if (input.kind != Input::Kind::Placed || input.surface != surface)
            continue;
        input.state = now.state;
        if (now.state == WindowState::Normal)
            input.place = now.place;
    }
}

bool TakeInput(Message& message, bool wheelToPointer) {
    ReadInputs();
    while (!state.inputs.empty()) {
        const Input input = std::move(state.inputs.front());
        // Off the queue before it is translated, because handlers may come back here and would
        // find it a second time.
        state.inputs.pop_front();
        if (Translate(input, message, wheelToPointer))
            return true;
    }
    return false;
}

// Looks without taking: the `Close` stays in the queue for `TakeInput`. A disabled window gives
// false, as its `Close` would bring no message either.
bool IsCloseWaiting(Handle window) {
    ReadInputs();
    const auto node = Find(window);
    return node && node->enabled && std::ranges::any_of(state.inputs, [&node](const Input& input) {
               return input.kind == Input::Kind::Close && input.surface == node->surface;
           });
}

bool HasInput() {
    return !state.inputs.empty();
}

void ForgetInput() {
    state = {};
    ForgetPointerLock();
}

// While another program has the desktop's focus, this does nothing.
void Activate(const std::shared_ptr<Node>& top) {
    if (state.foreground && top->enabled)
        SetActive(top->handle);
}

// Takes capture, pointer, lock and focus from a window and all inside it. A top-level must already
// be marked as not shown, or it stays active.
void LetGo(const std::shared_ptr<Node>& node) {
    const Handle window = node->handle;
    if (IsInside(state.capture, window)) {
        // The capture is cleared before the message, so the handler no longer finds itself the
        // holder.
        SendFrom(std::exchange(state.capture, 0), Code::CaptureLost, 0);
        GetTree().display->GrabPointer(0, false);
    }
    if (IsInside(state.under, window))
        MoveUnder(0);
    DropPointerLock(window);
    if (node->kind != Node::Kind::TopLevel) {
        if (IsInside(state.focus, window))
            PassFocusUp(*node);
        return;
    }
    if (state.active != window || node->shown)
        return;
    if (GetTree().display->HasLostFocus())
        state.foreground = false; // The input that says so is about a window that may be gone by then.
    const auto owner = FindTopLevel(node->owner);
    // The focus falls back to the top-level that owns this one, if that can take it and the
    // program still has the desktop's focus. Otherwise no window is active.
    if (state.foreground && owner && owner->shown && owner->enabled)
        BringToForeground(owner->handle);
    else
        SetActive(0);
}

// The window is remembered in its top-level even when that isn't active, so `SetActive` returns to
// it later. With 0 the focus is cleared, and what was remembered stays.
void SetFocus(Handle window) {
    if (!window) {
        MoveFocus(0);
        return;
    }
    const auto top = FindTopLevel(window);
    if (!top || !IsEnabled(window))
        return;
    top->lastFocus = window;
    if (state.active == top->handle)
        MoveFocus(window);
    else if (top->shown && state.foreground && !GetTree().display->HasLostFocus())
        BringToForeground(top->handle);
}

Handle GetFocus() {
    return state.focus;
}

Handle GetActive() {
    return state.active;
}

void SetCapture(Handle window) {
    const auto root = FindRoot(window);
    if (!root || state.capture == window)
        return;
    // The new holder is in place before the old one hears `CaptureLost`, which names the new one
    // as sender.
    const Handle old = std::exchange(state.capture, window);
    GetTree().display->GrabPointer(root->surface, true);
    if (old)
        SendFrom(old, Code::CaptureLost, window);
}

// Unlike the other ways to lose the capture, this sends no `CaptureLost`.
void ReleaseCapture() {
    if (std::exchange(state.capture, 0))
        GetTree().display->GrabPointer(0, false);
}

Handle GetCapture() {
    return state.capture;
}

uint32_t GetModifiers() {
    return state.modifiers;
}

Point GetPointer() {
    return GetTree().display ? GetTree().display->Pointer() : Point{};
}

Handle GetWindowAt(Point screen) {
    const Surface surface = GetTree().display ? GetTree().display->SurfaceAt(screen) : 0;
    // `ForeignSurface` is handed on as it is, so callers can tell another program's window from 0,
    // where none of this program's windows takes the point.
    return surface == ForeignSurface ? ForeignSurface : WindowIn(FindSurface(surface), screen);
}

bool IsDrag(Point from, Point to) {
    const int reach = Scale(DragDistance, GetTree().dpi);
    // The same reach as for double clicks: what still counts as one place there isn't a drag here.
    return std::abs(to.x - from.x) > reach || std::abs(to.y - from.y) > reach;
}

// The cursor

void SetCursor(const Cursor& cursor) {
    state.cursor = cursor;
}

// Passes on the cursor that was set last, and calls the display only when surface or cursor differ
// from what it shows.
void ShowCursor() {
    const Handle target = state.capture ? state.capture : state.under;
    const Surface surface = SurfaceOf(target);
    if (!surface)
        return;
    const auto node = FindSurface(surface);
    Cursor cursor = state.cursor;
    // Hiding wins over whatever cursor was set, until the last hider is gone.
    if (node->hiders > 0)
        cursor = {Cursor::Kind::Hidden, nullptr};
    if (surface == state.cursorSurface && cursor == state.shownCursor)
        return;
    if (surface != state.cursorSurface) // A menu may have the pointer while it is still over the view.
        GetTree().display->SetCursor(state.cursorSurface, {});
    state.cursorSurface = surface;
    state.shownCursor = cursor;
    GetTree().display->SetCursor(surface, cursor);
}

// Hiding is counted on the node of the view's surface: after two calls, `ShowPointer` is needed
// twice. It stops at 0, so one call too many does no harm to the count.
void HidePointer(Handle view) {
    if (const auto node = FindSurface(SurfaceOf(view))) {
        ++node->hiders;
        ShowCursor();
    }
}

void ShowPointer(Handle view) {
    if (const auto node = FindSurface(SurfaceOf(view)); node && node->hiders > 0) {
        --node->hiders;
        ShowCursor();
    }
}

} // namespace Platform::Windows
