/*
 * Routes the input of a window to its widgets and renders them from the lowest to the topmost. A
 * press makes the deepest widget under the pointer the grabbed one, which then gets moves and the
 * release; moves without a grab, and the wheel, are offered from the deepest widget outwards. Keys
 * and characters go to the focused widget first, or to the visible top-level ones. Since handlers
 * may drop widgets, the event paths take references before they call one, and look at the members
 * again afterwards.
 */
#include "UI/Support/Widgets/GxUiSpace.h"

#include "Core/Locale.h"
#include "Core/Types/PackedColor.h"
#include "Core/Windows/KeyBinding.h"
#include "UI/Gx/Device/PixelProjection.h"
#include "UI/Support/Widgets/GxUiWindow.h"

#include <algorithm>
#include <ranges>
#include <utility>

namespace UI::Support {
namespace {

using Core::Imaging::Image;
using Core::Types::Color;

constexpr int32_t FontSize = 64; ///< of the letters that texts are made of

/// A widget and all above it, from the inside out.
std::vector<Ref<GxUiWindow>> HoldBranch(GxUiWindow* window) {
    // The widget itself is at the front. For null the result is empty, so callers check that
    // before they use front().
    std::vector<Ref<GxUiWindow>> branch;
    for (; window; window = window->GetParent())
        branch.emplace_back(window);
    return branch;
}

// A widget is within itself; null is within nothing.
bool IsWithin(const GxUiWindow* window, const GxUiWindow& outer) {
    while (window && window != &outer)
        window = window->GetParent();
    return window;
}

// `getColor` is called with 0 to 255, once for each pixel from left to right.
template <typename Function>
Ref<Image> CreateRamp(Function getColor) {
    const Ref<Image> ramp = Image::Create(Core::Types::Uuid::Create(), 256, 1, Core::Imaging::Alpha::Present,
                                          Core::Imaging::PixelFormat::Bgra8);
    uint32_t index = 0;
    for (uint32_t& pixel : ramp->GetPixels())
        pixel = getColor(index++);
    return ramp;
}

uint32_t GetHue(uint32_t index) {
    // Dividing by 255 lets the last pixel reach 360 degrees, the same red as the first. Index 85
    // gives 120, which is green.
    const float degrees = static_cast<float>(index) * 360 / 255;
    return Core::Types::PackColor(Core::Types::ConvertHslToRgb({degrees, 1, 0.5f})).value;
}

} // namespace

GxUiSpace::GxUiSpace(const Core::Windows::WindowHandle& window, Gx::RenderResources& resources,
                     std::function<void()> invalidate)
    : window_(window), resources_(resources), invalidate_(std::move(invalidate)),
      font_(resources.GetUiFont(FontSize, false)), boldFont_(resources.GetUiFont(FontSize, true)),
      alphaRamp_(CreateRamp([](uint32_t alpha) { return alpha << 24 | 0xFFFFFF; })),
      hueRamp_(CreateRamp(GetHue)),
      language_(Core::LanguageTag::Parse(Core::GetLocaleInfoString(Core::LocaleInformation::Language),
                                         Core::LanguageTag::FourLetters::Language)) {}

bool GxUiSpace::HandleMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) {
    // A handler may drop the last outside reference to the space, and members are still used after
    // it returns.
    const Ref<GxUiSpace> self(this);
    switch (kind) {
    case MouseKind::LeftDown:
    case MouseKind::LeftDoubleClick:
        return PressButton(Button::Left, kind, point, modifiers);
    case MouseKind::MiddleDown:
        return PressButton(Button::Middle, kind, point, modifiers);
    case MouseKind::RightDown:
        return PressButton(Button::Right, kind, point, modifiers);
    case MouseKind::LeftUp:
        return ReleaseButton(Button::Left, kind, point, modifiers);
    case MouseKind::MiddleUp:
        return ReleaseButton(Button::Middle, kind, point, modifiers);
    case MouseKind::RightUp:
        return ReleaseButton(Button::Right, kind, point, modifiers);
    case MouseKind::Move:
        return Move(point, modifiers);
    case MouseKind::Wheel:
        return Offer(kind, point, wheel, modifiers, GxUiWindow::Plain);
    }
    return false;
}

bool GxUiSpace::PressButton(Button button, MouseKind kind, Vector2i point, uint32_t modifiers) {
    // While one button is held, others are refused, so the grab stays with the first.
    if (grabButton_ != Button::None && grabButton_ != button)
        return false;
    LoseMouse(); // Only a lost release lets the same button be pressed twice.
    mousePosition_ = point;
    const GxUiWindow* const hit = FindWindowAt(point);
    // A press beside all widgets leaves the focus where it is.
    if (hit && hit != focus_)
        SetFocus(nullptr); // which may change what is here
    // Looked up again, because OnFocusLost may have removed or moved what `hit` points to.
    grabWindow_ = FindWindowAt(point);
    grabButton_ = grabWindow_ ? button : Button::None;
    if (!grabWindow_) {
        Platform::Windows::ReleaseCapture(); // Nobody waits for the release, if there was a press before.
        return false;
    }
    const auto branch = HoldBranch(grabWindow_);
    // With the capture, moves and the release arrive even when the pointer is outside the window.
    Platform::Windows::SetCapture(window_.GetHandle());
    Deliver(*grabWindow_, kind, point, {}, modifiers);
    return grabButton_ != Button::None; // It may have been released while the handler ran.
}

bool GxUiSpace::ReleaseButton(Button button, MouseKind kind, Vector2i point, uint32_t modifiers) {
    if (button != grabButton_)
        return false;
    Platform::Windows::ReleaseCapture();
    mousePosition_ = point;
    // The grab is cleared before delivery, so the handler finds no button held and IsHeld false.
    grabButton_ = Button::None;
    const auto branch = HoldBranch(std::exchange(grabWindow_, nullptr));
    // If the widget has gone during the press, the release has no receiver but still counts as
    // taken.
    if (!branch.empty())
        Deliver(*branch.front(), kind, point, {}, modifiers);
    return true;
}

void GxUiSpace::LoseMouse() {
    const Ref<GxUiSpace> self(this);
    grabButton_ = Button::None;
    // Cleared first, so that a nested call from OnMouseLost finds no widget and does not tell it
    // twice.
    const auto branch = HoldBranch(std::exchange(grabWindow_, nullptr));
    if (!branch.empty())
        branch.front()->OnMouseLost();
    Invalidate();
}

void GxUiSpace::EndInputIn(const GxUiWindow& window) {
    if (IsHeld(window)) {
        const auto branch = HoldBranch(grabWindow_);
        // The grab itself stays: the button is still down, and its moves and release keep going to
        // this widget, which must ignore them after OnMouseLost.
        branch.front()->OnMouseLost();
    }
    if (IsWithin(focus_, window))
        SetFocus(nullptr);
}

bool GxUiSpace::IsHeld(const GxUiWindow& window) const {
    return IsWithin(grabWindow_, window);
}

void GxUiSpace::HandlePointerLeft() {
    // A held button keeps its place of press. Otherwise the far away position ends hovering.
    if (grabButton_ == Button::None)
        mousePosition_ = Outside;
    Invalidate();
}

bool GxUiSpace::Move(Vector2i point, uint32_t modifiers) {
    if (grabButton_ == Button::None)
        mousePosition_ = point;
    // Also true when the grabbed widget has gone while its button is down; the move is then
    // offered like one without a button.
    if (!grabWindow_)
        return Offer(MouseKind::Move, point, {}, modifiers, GxUiWindow::HoverEvents);
    const auto branch = HoldBranch(grabWindow_);
    Deliver(*grabWindow_, MouseKind::Move, point, {}, modifiers);
    return true;
}

bool GxUiSpace::Offer(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers, uint32_t style) {
    for (const Ref<GxUiWindow>& window : HoldBranch(FindWindowAt(point))) {
        // The vector of the loop holds one reference. If that is the last, nobody else keeps the
        // widget, and it gets no event.
        const bool isDropped = window->GetReferenceCount() == 1; // by a handler below it
        // `style` may combine several bits, and the widget must have all of them.
        if (!isDropped && (window->style_ & style) == style &&
            Deliver(*window, kind, point, wheel, modifiers))
            return true;
    }
    return false;
}

bool GxUiSpace::Deliver(GxUiWindow& window, MouseKind kind, Vector2i point, Vector2f wheel,
                        uint32_t modifiers) {
    // Read at delivery, so a widget that has moved since the press gets correct local points. With
    // its corner at 100, 40 the point 120, 50 becomes 20, 10.
    const Rectangle place = window.GetScreenRect();
    return window.OnMouse(kind, {point.x - place.left, point.y - place.top}, wheel, modifiers);
}

bool GxUiSpace::HandleKeyEvent(uint32_t keyCode, bool pressed, uint32_t modifiers) {
    const Ref<GxUiSpace> self(this);
    const auto branch = HoldBranch(focus_);
    if (focus_ && focus_->OnKey(keyCode, pressed, modifiers))
        return true;
    // What the focused widget refuses goes to the top-level ones, in the order of `windows_`, so
    // the lowest is asked first.
    if (OfferToWindows([&](GxUiWindow& window) { return window.OnKey(keyCode, pressed, modifiers); }))
        return true;
    // In a drag it is meant for that, and not for what the key would do otherwise.
    return keyCode == Core::Windows::KeyCode::Escape && grabButton_ != Button::None;
}

/// Keys that give one of the control characters come as key events.
bool GxUiSpace::HandleCharacter(char32_t character, uint32_t modifiers) {
    using Core::Windows::KeyCode;
    if (character == KeyCode::Backspace || character == KeyCode::Tab || character == KeyCode::Enter ||
        character == KeyCode::Escape)
        return false;
    const Ref<GxUiSpace> self(this);
    const auto branch = HoldBranch(focus_);
    // Unlike with keys, the answer of the focused widget is final: a refused character is not
    // offered to others.
    if (focus_)
        return focus_->OnCharacter(character, modifiers);
    return OfferToWindows([&](GxUiWindow& window) { return window.OnCharacter(character, modifiers); });
}

/// Asks the visible ones until one takes it. Those that a handler drops meanwhile are left out.
template <typename Function>
bool GxUiSpace::OfferToWindows(Function offer) {
    // A copy, as handlers may change `windows_` during the loop. It holds bare pointers and keeps
    // nothing alive.
    const std::vector<GxUiWindow*> windows = windows_;
    for (GxUiWindow* const window : windows) {
        // The search compares addresses and must come before IsVisible, since a pointer no longer
        // in `windows_` may dangle.
        if (std::ranges::find(windows_, window) == windows_.end() || !window->IsVisible())
            continue;
        const Ref<GxUiWindow> held(window);
        if (offer(*window))
            return true;
    }
    return false;
}

void GxUiSpace::RenderWindows(PrimitiveBuffer& buffer, Vector2i size) {
    const GxUiRenderContext context{buffer, *font_, *boldFont_, resources_, *alphaRamp_, *hueRamp_};
    DrawingState state;
    state.projection = Gx::CreatePixelProjection(static_cast<float>(size.x), static_cast<float>(size.y));
    // An index and a fresh size on each round, because changes to the vector would invalidate
    // iterators.
    for (size_t i = 0; i < windows_.size(); ++i) { // drawing may add and remove some
        // If the widgets so far reached layer 4, this one starts at 5 and covers them.
        state.layer = buffer.GetHighestLayer() + 1;
        windows_[i]->RenderTree(context, state);
    }
}

void GxUiSpace::Invalidate() const {
    if (invalidate_)
        invalidate_();
}

GxUiWindow* GxUiSpace::FindWindowAt(Vector2i point) const {
    // Backwards, since later widgets lie above and must be hit first.
    for (GxUiWindow* const window : windows_ | std::views::reverse)
        if (GxUiWindow* const found = window->FindAt(point))
            return found;
    return nullptr;
}

void GxUiSpace::SetFocus(GxUiWindow* window) {
    if (window == focus_)
        return;
    // Keeps the new widget alive through OnFocusLost of the old one, which may drop it.
    const Ref<GxUiWindow> next(window);
    // `focus_` is null while the handler runs, so a nested SetFocus does not tell the old widget
    // again.
    if (const Ref<GxUiWindow> last = std::exchange(focus_, nullptr))
        last->OnFocusLost();
    if (!window || focus_) // the handler has given it to another one
        return;
    focus_ = window;
    window->OnFocusGained();
}

int32_t GxUiSpace::Scale(int32_t length) const {
    // Adding a half rounds lengths that are not negative to the nearest pixel: at 144 DPI, 7
    // becomes 10.5 and then 11.
    return static_cast<int32_t>(static_cast<float>(length) * GetScale() + 0.5f);
}

void GxUiSpace::Forget(GxUiWindow& window) {
    // `grabButton_` stays set, so the release of that button is still taken and not passed on as a
    // stray one.
    if (grabWindow_ == &window)
        grabWindow_ = nullptr;
    if (focus_ == &window)
        focus_ = nullptr;
    std::erase(windows_, &window);
}

} // namespace UI::Support
