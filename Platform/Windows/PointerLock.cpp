#include "Platform/Windows/Tree.h"

#include <utility>

namespace Platform::Windows {

namespace {

// A locked pointer can't follow the hand beyond the edge of the screen.
constexpr int EdgeWidth = 50;
constexpr int EdgeWidthAfterJump = 100;

/// A locked pointer being put back from the edge of the screen.
struct Recentring {
    enum class Step : uint8_t {
        None,
        UnderWay, ///< no input has shown its effect yet
        Done,     ///< but the hand has not moved since
        Vain      ///< tablets, remote desktops and virtual machines tell places, not ways; or it is held
    };

    Step step = Step::None;
    int jump = 0;
    Point home;
    Point way; ///< that it took the pointer
};

struct State {
    Handle locked = 0; ///< the pointer is held near its anchor
    Point pointer;     ///< as the last input says
    int jumps = 0;     ///< calls of MovePointer so far
    Recentring recentring;
    int unlockJump = 0; ///< older moves were meant for a lock that is gone
};

State state;

void SetJump(Point screen) {
    GetTree().display->MovePointer(screen);
    ++state.jumps;
}

/// The screen around a locked pointer, without its edge.
Rect GetRoom(const Node& node, int edge) {
    return GetMonitorAt(node.lock.anchor).whole.Shrunk(edge);
}

/// An input came after the jump. The first one mostly tells of the jump itself.
void TakeRecentring(Node& node, Point last) {
    Recentring& recentring = state.recentring;
    if (recentring.step == Recentring::Step::UnderWay) {
        recentring.way = recentring.home - last;
        recentring.step = Recentring::Step::Done;
        node.lock.shift = node.lock.shift + recentring.way;
    }
    if (recentring.step != Recentring::Step::Done || state.pointer == recentring.home)
        return;
    const bool isVain = !GetRoom(node, EdgeWidthAfterJump).Contains(state.pointer);
    recentring.step = isVain ? Recentring::Step::Vain : Recentring::Step::None;
    if (isVain)
        node.lock.shift = node.lock.shift - recentring.way;
}

} // namespace

Handle GetLockedWindow() {
    return state.locked;
}

bool TakeJump(const Input& input) {
    const Point last = std::exchange(state.pointer, input.pointer);
    const auto node = Find(state.locked);
    if (node && input.jumps >= state.recentring.jump)
        TakeRecentring(*node, last);
    return input.jumps >= state.unlockJump;
}

void KeepOffEdge() {
    const auto node = Find(state.locked);
    if (!node || state.recentring.step != Recentring::Step::None)
        return;
    const Rect room = GetRoom(*node, EdgeWidth);
    if (!room.Contains(state.pointer)) {
        SetJump(room.Centre());
        state.recentring = {Recentring::Step::UnderWay, state.jumps, room.Centre(), {}};
    }
}

Point GetPressPlace(const Input& input) {
    return input.jumps < state.unlockJump ? state.pointer : input.pointer;
}

void DropPointerLock(Handle window) {
    if (!IsInside(state.locked, window))
        return;
    Find(state.locked)->lock = {};
    state.locked = 0;
    GetTree().display->ReleasePointer();
}

void ForgetPointerLock() {
    state = {};
}

void MovePointer(Point screen) {
    if (GetTree().display)
        SetJump(screen);
}

void RefreshPointer() {
    if (!GetTree().display)
        return;
    Input input;
    input.kind = Input::Kind::Move;
    input.pointer = GetPointer();
    input.modifiers = GetModifiers();
    input.jumps = state.jumps;
    AddInput(std::move(input));
}

void SetAnchor(Handle window, Point screen) {
    if (const auto node = Find(window)) {
        node->lock.anchor = screen;
        node->lock.anchored = true;
    }
}

void LockPointer(Handle window) {
    const auto node = Find(window);
    if (!node)
        return;
    if (!node->lock.anchored)
        SetAnchor(window, GetPointer());
    node->lock.locked = true;
    node->lock.shift = {};
    state.locked = window;
    state.recentring = {};
    const auto root = FindRoot(window);
    if (GetTree().display->HoldPointer(root->surface, SurfaceOf(window)))
        state.recentring.step = Recentring::Step::Vain;
}

void UnlockPointer(Handle window) {
    const auto node = Find(window);
    if (!node || !node->lock.locked)
        return;
    const Point anchor = node->lock.anchor;
    node->lock = {};
    state.locked = 0;
    state.recentring = {};
    GetTree().display->ReleasePointer();
    SetJump(anchor);
    state.unlockJump = state.jumps;
    state.pointer = anchor;
}

PointerLock GetPointerLock(Handle window) {
    const auto node = Find(window);
    return node ? node->lock : PointerLock{};
}

} // namespace Platform::Windows
