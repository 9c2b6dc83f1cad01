/*
 * Plays a window system in memory, with one screen, a pointer and a keyboard. On one side, methods
 * such as Click and Type act as the user: MakeInput stamps an event with the shared pointer, clock
 * and jump count, and PostInput queues it until WaitForInput takes it out. On the other, the
 * program creates surfaces, applies states and presents pixels, which Screen and PixelAt read
 * back. The stack runs from bottom to top and decides what is seen, hit and activated. The lock
 * covers the queue and the wake flag, not the surfaces.
 */
#include "Platform/Windows/MemoryDisplay.h"

#include <algorithm>
#include <chrono>
#include <ranges>

namespace Platform::Windows {

namespace {

// Milliseconds: two presses may be a double click, two clicks never are.
constexpr uint32_t TimeOfPress = 10;
// Click adds this and its Press adds 10 more, so the presses of successive clicks are 1010 apart,
// while bare presses are 10 apart.
constexpr uint32_t TimeBeforeClick = 1000;

// Small letters share the key of their capital. A character without a key, such as '?', gives
// None, but Type still sends it as text.
Key KeyOf(char32_t character) {
    if (character >= U'a' && character <= U'z')
        return static_cast<Key>(character - U'a' + U'A');
    const bool isKey = (character >= U'A' && character <= U'Z') || (character >= U'0' && character <= U'9') ||
                       character == U' ' || character == U'+' || character == U',' || character == U'-' ||
                       character == U'.';
    return isKey ? static_cast<Key>(character) : Key::None;
}

} // namespace

MemoryDisplay::MemoryDisplay(int dpi, Size screen)
    : dpi_(dpi), screen_(screen), pointer_{screen.width / 2, screen.height / 2} {}

// The surface is left to the caller, and the clock stands still here: only button presses and
// clicks move it.
Input MemoryDisplay::MakeInput(Input::Kind kind, uint32_t modifiers) const {
    Input input;
    input.kind = kind;
    input.modifiers = modifiers;
    input.pointer = pointer_;
    input.jumps = jumps_;
    input.time = time_;
    return input;
}

void MemoryDisplay::PointAt(Point pointer, uint32_t modifiers) {
    pointer_ = pointer;
    Input input = MakeInput(Input::Kind::Move, modifiers);
    // A grab takes the move wherever the pointer is; without one, a move over bare screen is sent
    // as Left.
    input.surface = grab_ ? grab_ : SurfaceAt(pointer);
    if (!input.surface)
        input.kind = Input::Kind::Left;
    PostInput(input);
}

void MemoryDisplay::Press(Button button, uint32_t modifiers) {
    time_ += TimeOfPress;
    const Surface under = SurfaceAt(pointer_);
    const auto found = images_.find(under);
    // Raised first, so that Activated is queued before the ButtonDown that caused it. Popups are
    // not activated by a press, and during a grab the stack stays as it is.
    if (!grab_ && found != images_.end() && found->second.request.kind == SurfaceRequest::Kind::TopLevel)
        Raise(under, true);
    Input input = MakeInput(Input::Kind::ButtonDown, modifiers);
    input.surface = grab_ ? grab_ : under;
    input.button = button;
    PostInput(input);
}

void MemoryDisplay::Release(Button button, uint32_t modifiers) {
    Input input = MakeInput(Input::Kind::ButtonUp, modifiers);
    input.surface = grab_ ? grab_ : SurfaceAt(pointer_);
    input.button = button;
    PostInput(input);
}

void MemoryDisplay::Click(Point pointer, uint32_t modifiers) {
    // Advanced before the move, so that the move too bears the new time.
    time_ += TimeBeforeClick;
    PointAt(pointer, modifiers);
    Press(Button::Left, modifiers);
    Release(Button::Left, modifiers);
}

void MemoryDisplay::Turn(int wheel) {
    Input input = MakeInput(Input::Kind::Wheel, 0);
    // The wheel goes by the pointer, unlike keys, which go to the active surface.
    input.surface = grab_ ? grab_ : SurfaceAt(pointer_);
    input.wheel = wheel;
    PostInput(input);
}

void MemoryDisplay::Press(Key key, uint32_t modifiers, std::u32string characters, bool repeated) {
    Input input = MakeInput(Input::Kind::KeyDown, modifiers);
    input.surface = active_;
    input.key = key;
    input.characters = std::move(characters);
    input.repeated = repeated;
    PostInput(input);
}

void MemoryDisplay::Release(Key key, uint32_t modifiers) {
    Input input = MakeInput(Input::Kind::KeyUp, modifiers);
    input.surface = active_;
    input.key = key;
    PostInput(input);
}

// Capitals are sent without a Shift modifier; only the characters tell 'A' from 'a'.
void MemoryDisplay::Type(std::u32string_view text) {
    for (const char32_t character : text) {
        const Key key = KeyOf(character);
        Press(key, 0, std::u32string(1, character));
        Release(key);
    }
}

// Merely asks: the surface stays until the program calls Destroy.
void MemoryDisplay::Close(Surface surface) {
    Input input = MakeInput(Input::Kind::Close, 0);
    input.surface = surface;
    PostInput(input);
}

void MemoryDisplay::LeaveProgram() {
    // Tells the surface that was active, if there was one. The flag set next lasts until Activate
    // is given a surface.
    Activate(0);
    hasLostFocus_ = true;
}

void MemoryDisplay::SetDpi(int dpi) {
    dpi_ = dpi;
    PostInput(MakeInput(Input::Kind::DesktopChanged, 0));
}

void MemoryDisplay::PostInput(Input input) {
    const std::lock_guard lock(mutex_);
    inputs_.push_back(std::move(input));
    arrived_.notify_all();
}

std::vector<uint32_t> MemoryDisplay::Screen() const {
    std::vector<uint32_t> screen(static_cast<size_t>(screen_.width) * static_cast<size_t>(screen_.height));
    const Rect whole = Rect::At({}, screen_);
    // From bottom to top, so that upper surfaces paint over lower ones.
    for (const Surface surface : stack_) {
        const Image& image = images_.at(surface);
        const Rect place = Rect::At(image.state.place.Corner(), image.size);
        const Rect seen = image.state.shown ? place.Cut(whole) : Rect{};
        for (int y = seen.top; y < seen.bottom; ++y) {
            // Skips what lies off the screen. A surface 100 wide at left -10 and top 0 is seen
            // from column 0, so its row 2 is read from 2 * 100 + 10 = 210.
            const size_t from = static_cast<size_t>(y - place.top) * static_cast<size_t>(image.size.width) +
                                static_cast<size_t>(seen.left - place.left);
            const size_t to =
                static_cast<size_t>(y) * static_cast<size_t>(screen_.width) + static_cast<size_t>(seen.left);
            std::copy_n(&image.pixels[from], seen.Width(), &screen[to]);
        }
    }
    return screen;
}

uint32_t MemoryDisplay::PixelAt(Point place) const {
    // From the top down, so the first surface hit is the one seen. The mask drops the top byte,
    // which Screen keeps.
    for (const Surface surface : stack_ | std::views::reverse) {
        const Image& image = images_.at(surface);
        const Point inside = place - image.state.place.Corner();
        if (image.state.shown && Rect::At({}, image.size).Contains(inside)) {
            return image.pixels[static_cast<size_t>(inside.y) * static_cast<size_t>(image.size.width) +
                                static_cast<size_t>(inside.x)] &
                   0xFFFFFF;
        }
    }
    return 0;
}

// Null for an unknown surface. The pointer leads into the stored image, so it must not be kept
// beyond Destroy.
const SurfaceState* MemoryDisplay::State(Surface surface) const {
    const auto found = images_.find(surface);
    return found == images_.end() ? nullptr : &found->second.state;
}

Cursor MemoryDisplay::CursorAt(Surface surface) const {
    const auto found = images_.find(surface);
    return found == images_.end() ? Cursor{} : found->second.cursor;
}

Surface MemoryDisplay::Create(const SurfaceRequest& request) {
    // Numbers only go up, so a destroyed surface's number is not given to a new one; 0 stands for
    // no surface.
    Image& image = images_[++last_];
    image.request = request;
    image.state.place = request.place;
    // A graphics view stays out of the stack, and so is neither drawn by Screen, nor hit by the
    // pointer, nor raised.
    if (request.kind != SurfaceRequest::Kind::GraphicsView)
        stack_.push_back(last_);
    return last_;
}

void MemoryDisplay::Destroy(Surface surface) {
    // Both must go together, since walks over the stack look each surface up with at(), which
    // throws if it is missing.
    images_.erase(surface);
    std::erase(stack_, surface);
    grab_ = grab_ == surface ? 0 : grab_;
    if (active_ == surface) {
        // Cleared first, so that no Deactivated is sent to a surface that is gone. If no other can
        // take over, 0 remains.
        active_ = 0;
        ActivateTopmost();
    }
}

void MemoryDisplay::Apply(Surface surface, const SurfaceState& state) {
    const auto found = images_.find(surface);
    if (found == images_.end())
        return;
    Image& image = found->second;
    // Both changes are judged against the old state, so this has to happen before it is
    // overwritten below.
    const bool appears = state.shown && !image.state.shown;
    const bool vanishes = !state.shown && image.state.shown;
    const WindowState before = image.state.state;
    // A surface that was maximised, full screen or minimised keeps its present place; the place
    // asked for counts only once it is Normal again, when ChangeState sets it.
    const Rect place = before == WindowState::Normal ? state.place : image.state.place;
    image.state = state;
    image.state.place = place;
    if (state.state != before)
        ChangeState(surface, image, state);
    if (appears) {
        Raise(surface, state.activate);
    } else if (vanishes && active_ == surface) {
        active_ = 0;
        ActivateTopmost();
    }
}

// Expects Apply to have stored the new state already, and corrects only the place. The program
// learns the result from a Placed input, except on minimising, which sends none and leaves the
// place alone.
void MemoryDisplay::ChangeState(Surface surface, Image& image, const SurfaceState& state) {
    const Monitor monitor = Monitors().front();
    switch (state.state) {
    case WindowState::Maximised:
        image.state.place = monitor.work;
        break;
    case WindowState::FullScreen:
        image.state.place = monitor.whole;
        break;
    case WindowState::Normal:
        image.state.place = state.place;
        break;
    case WindowState::Minimised:
        return;
    }
    Input input = MakeInput(Input::Kind::Placed, 0);
    input.surface = surface;
    input.place = image.state.place;
    input.state = state.state;
    PostInput(input);
}

void MemoryDisplay::Present(Surface surface, const Pixels& pixels, const Region& changed) {
    const auto found = images_.find(surface);
    if (found == images_.end())
        return;
    Image& image = found->second;
    // A new size discards the old picture: what the changed region leaves out stays 0 until it is
    // presented.
    if (image.size != Size{pixels.width, pixels.height}) {
        image.size = {pixels.width, pixels.height};
        image.pixels.assign(static_cast<size_t>(pixels.width) * static_cast<size_t>(pixels.height), 0);
    }
    for (const Rect& part : changed.Rects()) {
        // Keeps a region that reaches past the picture from reading or writing outside the pixels.
        const Rect rect = part.Cut(Rect::At({}, image.size));
        for (int y = rect.top; y < rect.bottom; ++y) {
            // Source rows are a stride apart, stored rows a width. With stride 128 and width 100,
            // row 2 from column 5 is copied from 261 to 205.
            std::copy_n(pixels.data + static_cast<ptrdiff_t>(y) * pixels.stride + rect.left, rect.Width(),
                        image.pixels.data() + static_cast<ptrdiff_t>(y) * image.size.width + rect.left);
        }
    }
}

void MemoryDisplay::Raise(Surface surface, bool activate) {
    // A surface that is not in the stack is neither raised nor activated.
    if (std::erase(stack_, surface) == 0)
        return;
    stack_.push_back(surface);
    const auto isPopup = [&](Surface other) {
        return images_[other].request.kind == SurfaceRequest::Kind::Popup;
    };
    // Popups stay above the rest, and each group keeps its order. Raising 1 in {1, 2, popup 3}
    // gives {2, 3, 1} and then {2, 1, 3}.
    std::ranges::stable_partition(stack_, [&](Surface other) { return !isPopup(other); });
    if (activate)
        Activate(surface);
}

void MemoryDisplay::Activate(Surface surface) {
    // Activating the active surface again sends nothing. Otherwise the old one hears of its loss
    // before the new one of its gain; 0 as the new one only deactivates.
    const Surface old = std::exchange(active_, surface);
    if (old == surface)
        return;
    Input input = MakeInput(Input::Kind::Deactivated, 0);
    if (old) {
        input.surface = old;
        // PostInput takes a copy, so the same input can be changed and posted again below.
        PostInput(input);
    }
    if (surface) {
        hasLostFocus_ = false;
        input.kind = Input::Kind::Activated;
        input.surface = surface;
        PostInput(input);
    }
}

void MemoryDisplay::ActivateTopmost() {
    for (const Surface surface : stack_ | std::views::reverse) {
        const Image& image = images_.at(surface);
        // Popups and hidden surfaces are passed over.
        if (image.state.shown && image.request.kind == SurfaceRequest::Kind::TopLevel) {
            Activate(surface);
            return;
        }
    }
}

// A negative time waits without limit, 0 only looks, and a positive one is the longest wait. False
// means that no input was there: the time ran out or Wake was called.
bool MemoryDisplay::WaitForInput(Input& input, int milliseconds) {
    std::unique_lock lock(mutex_);
    const auto isReady = [&] { return woken_ || !inputs_.empty(); };
    if (milliseconds < 0)
        arrived_.wait(lock, isReady);
    else if (milliseconds > 0)
        arrived_.wait_for(lock, std::chrono::milliseconds(milliseconds), isReady);
    // Cleared even when an input is returned, so several wakes before one call count as one.
    woken_ = false;
    if (inputs_.empty())
        return false;
    input = std::move(inputs_.front());
    inputs_.pop_front();
    return true;
}

void MemoryDisplay::Wake() {
    const std::lock_guard lock(mutex_);
    // The flag outlasts the notification, so a Wake that comes before the wait is not lost.
    woken_ = true;
    arrived_.notify_all();
}

Surface MemoryDisplay::SurfaceAt(Point position) {
    for (const Surface surface : stack_ | std::views::reverse) {
        const SurfaceState& state = images_.at(surface).state;
        // Goes by the place in the state, not by the size of the pixels, so a surface can be hit
        // before its first Present.
        if (state.shown && state.place.Contains(position))
            return surface;
    }
    return 0;
}

void MemoryDisplay::MovePointer(Point position) {
    // Counted first, so that the move posted next already carries the new number.
    ++jumps_;
    PointAt(position);
}

void MemoryDisplay::GrabPointer(Surface surface, bool grab) {
    // Letting go ends the grab whichever surface is named.
    grab_ = grab ? surface : 0;
}

void MemoryDisplay::SetCursor(Surface surface, const Cursor& cursor) {
    const auto found = images_.find(surface);
    if (found != images_.end())
        found->second.cursor = cursor;
}

std::vector<Monitor> MemoryDisplay::Monitors() {
    const Rect whole = Rect::At({}, screen_);
    // Nothing is set aside on the only monitor, so Maximised and FullScreen lead to the same
    // place.
    return {{whole, whole, whole}};
}

} // namespace Platform::Windows
