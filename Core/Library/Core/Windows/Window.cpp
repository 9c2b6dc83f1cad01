/*
 * Creates windows, runs them modally, keeps them on a monitor and gathers the state of menu
 * actions. `CreateWindow` and `RunModal` each fill a `WindowRequest` and hand it to
 * `CreateNative`, whose closure shares ownership of the object; from then on messages reach the
 * virtual operations through `WindowProcedure`. Action updates take two steps:
 * `RequestActionUpdate` posts a message, and `UpdateActionStates` later asks the windows from the
 * focus upwards before the menu applies the result. That walk and the dispatch of actions share
 * one order, given by `GetFirstForActions` and `GetNextForActions`.
 */
#include "Core/Windows/Window.h"

#include "Core/Process.h"
#include "Core/Thread.h"
#include "Core/Windows/Menu.h"
#include "Core/Windows/WindowProcedure.h"
#include "Core/Windows/WindowSystem.h"
#include "Platform/Windows/DisabledWindows.h"

#include <algorithm>

namespace Core::Windows {

namespace Native = Platform::Windows;
using Native::WindowRequest;
using Native::WindowState;
using Platform::Drawing::Point;
using Platform::Drawing::Rect;
using Platform::Drawing::Size;
using Types::String;

namespace {

constexpr uint32_t DefaultFramesPerSecond = 60;
constexpr int PlainEdges = 2;

/// Three quarters of the screen where it will appear.
Size GetDefaultSize(Native::Handle owner) {
    // The owner's centre picks the monitor, or the pointer when there is no owner. A work area of
    // 1920 by 1040 gives 1440 by 780.
    const Point place =
        Native::Exists(owner) ? Native::GetPlaceOnScreen(owner).Centre() : Native::GetPointer();
    const Rect work = Native::GetMonitorAt(place).work;
    return {work.Width() * 3 / 4, work.Height() * 3 / 4};
}

/// From the size that the caller gives, for 96 DPI or in pixels, to that of the whole window in pixels.
Size GetFirstSize(Vector2i size, int edges, uint32_t flags, const WindowHandle& owner) {
    const auto dpi = static_cast<int>(owner.GetDpi());
    const auto scale = [&](int length) {
        // At 144 DPI, a length of 400 with 2 edges becomes 402 * 144 / 96 = 603. The product is
        // taken in 64 bits, so that a large length doesn't overflow before the division.
        return flags & WindowFlags::NoDpiScaling ? length + edges * Theme::LineWidth(dpi)
                                                 : static_cast<int>(int64_t{length + edges} * dpi / 96);
    };
    const Size other = GetDefaultSize(owner.GetHandle());
    // Width and height fall back separately: a caller may fix one and leave the other to the
    // screen.
    return {size.x == Window::Default ? other.width : scale(size.x),
            size.y == Window::Default ? other.height : scale(size.y)};
}

Rect Centre(Size size, Point centre) {
    return Rect::At({centre.x - size.width / 2, centre.y - size.height / 2}, size);
}

/// Stored places come from files.
Rect ReadPlace(const Rectangle& rectangle) {
    // Keeps later sums and differences of the edges far inside the range of `int`: a stored edge
    // of 2000000000 becomes 32767.
    static constexpr int32_t Farthest = 32767;
    const auto limit = [](int32_t value) { return std::clamp(value, -Farthest, Farthest); };
    return {limit(rectangle.left), limit(rectangle.top), limit(rectangle.right), limit(rectangle.bottom)};
}

/// The next window of the program above this one; above a window of its own, the owner when that has a menu.
Window* FindWindowAbove(const WindowHandle& window) {
    // Parents without an object of their own, such as controls, are passed over.
    for (WindowHandle next = window.GetParent(); !next.IsNull(); next = next.GetParent())
        if (Window* const object = GetWindowObject(next))
            return object;
    Window* const owner = GetWindowObject(Native::GetOwner(Native::GetRoot(window.GetHandle())));
    return owner && owner->GetMenu() ? owner : nullptr;
}

} // namespace

Window::Window() = default;
Window::~Window() = default;

// Creation

bool Window::CreateWindow(std::unique_ptr<Window> window, const WindowHandle& parent, const String& title,
                          uint32_t flags, Vector2i position, Vector2i size) {
    const bool isChild = flags & WindowFlags::Child;
    const bool isPlain = flags & WindowFlags::Plain;
    const Window* const parentObject = GetWindowObject(parent);
    // Done before `flags_` is stored, so that a plain child of this child finds the background in
    // its parent's flags and takes it over in turn.
    if (isChild && isPlain && parentObject)
        flags |= parentObject->flags_ & WindowFlags::WindowBackground;
    window->flags_ = flags;

    WindowRequest request;
    request.parent = parent.GetHandle();
    request.text = title.ToStdString();
    // True for a child that isn't plain and for a plain popup; false for a plain child and for a
    // captioned top-level.
    request.border = isChild != isPlain;
    request.captioned = !isPlain;
    request.minMaxBoxes = !(flags & WindowFlags::NoMinMaxBoxes);
    if (isChild) {
        request.kind = WindowRequest::Kind::Child;
        // `Default` is -1, so a child created without place or size starts at 0, 0 and is empty.
        request.position = {std::max(position.x, 0), std::max(position.y, 0)};
        request.size = {std::max(size.x, 0), std::max(size.y, 0)};
    } else {
        request.kind = isPlain ? WindowRequest::Kind::Popup : WindowRequest::Kind::TopLevel;
        // Both coordinates must be given; with just one of them, the window counts as not
        // positioned.
        request.positioned = position.x != Default && position.y != Default;
        request.position = {position.x, position.y};
        request.size = GetFirstSize(size, isPlain ? PlainEdges : 0, flags, parent);
    }
    // This share keeps the object valid to the end of the function, even if a handler destroys the
    // native window during the calls below.
    const std::shared_ptr<Window> created = std::move(window);
    if (!CreateNative(created, std::move(request)))
        return false;
    created->PlaceOnScreen(parent);
    if (isChild)
        created->Show();
    // Handlers that ran since the creation may have ended the window; `Create` then returns null
    // instead of a pointer to a dead object.
    return created->Exists();
}

/// The procedure holds the object, and the native window holds the procedure.
bool Window::CreateNative(const std::shared_ptr<Window>& window, WindowRequest request) {
    request.topMost = window->flags_ & WindowFlags::TopMost;
    request.scrollUpright = window->flags_ & WindowFlags::VerticalScrollBar;
    request.scrollLevel = window->flags_ & WindowFlags::HorizontalScrollBar;
    // Comes after the flags, so a subclass can still change what they have set.
    window->Prepare(request);
    // A new `WindowProcedure` is made for each message, so whatever must last from one message to
    // the next belongs in the `Window`.
    request.program = [window](Native::Handle handle, const Message& message) {
        return WindowProcedure(*window).Run(handle, message);
    };
    return Native::Create(std::move(request)) != 0;
}

void Window::PlaceOnScreen(const WindowHandle& parent) {
    if (flags_ & WindowFlags::Child)
        return;
    Rect place = Native::GetPlace(handle_);
    // The cursor wins when both flags are set. With neither, the window keeps the place it was
    // given, but is still moved onto a monitor.
    if (flags_ & WindowFlags::CentreOnCursor)
        place = Centre(place.Size(), Native::GetPointer());
    else if (flags_ & WindowFlags::CentreOnParent && parent.Exists())
        place = Centre(place.Size(), Native::GetPlaceOnScreen(parent.GetHandle()).Centre());
    MoveOntoMonitor(place);
}

// Modal windows

bool Window::RunModal(std::unique_ptr<Window> window, const WindowHandle& parent, const String& title,
                      uint32_t flags, int32_t width, int32_t height) {
    const std::shared_ptr<Window> dialog = std::move(window);
    dialog->flags_ = flags;
    dialog->closeEndsModal_ = true;
    // Remembered before the dialog takes the focus, to give it back at the end.
    const WindowHandle focus = Native::GetFocus();

    WindowRequest request;
    request.parent = parent.GetHandle();
    request.text = title.ToStdString();
    request.size = GetFirstSize({width, height}, 0, flags, parent);
    request.captioned = !(flags & WindowFlags::Plain);
    request.minMaxBoxes = false;
    request.modal = true;
    if (!CreateNative(dialog, std::move(request)))
        return false;

    const Native::ModalScope scope;
    dialog->PlaceOnScreen(parent);
    {
        // The inner block ends the disabling before `focus.SetFocus()`, as a disabled window can't
        // take the focus. The dialog itself is left out.
        const Native::DisabledWindows others([&](Native::Handle other) { return other != dialog->handle_; });
        dialog->Show();
        Event event{*dialog};
        dialog->OnShow(event);
        const Process* const process = Process::GetCurrent();
        RunAtFixedRate(process ? process->GetFramesPerSecond() : DefaultFramesPerSecond,
                       [&] { return dialog->RunModalStep(); });
    }
    focus.SetFocus();
    // `EndModal` just sets a flag, so the native window may still be there. The object lives until
    // `dialog` goes out of scope.
    dialog->Destroy();
    return true;
}

bool Window::RunModalStep() {
    // Asked before each message, because the one before may have ended the dialog; messages still
    // waiting are then left in the queue.
    const auto isOpen = [this] { return !isModalEnded_ && Exists(); };
    Message message;
    while (isOpen() && Native::NextModalMessage(message, handle_))
        if (!Native::TranslateDialogKey(handle_, message))
            Native::Dispatch(message);
    // May end the dialog too, which is why `isOpen` is asked once more for the result.
    RunFrame();
    return isOpen();
}

// Looks and places

Vector2i Window::GetContentSize() const {
    const Vector2i client = GetClientSize();
    const int statusBar = Native::GetPlace(statusBar_.GetHandle()).Height();
    // Not below zero: a client height of 15 with a status bar of 22 gives 0.
    return {client.x, std::max(client.y - statusBar, 0)};
}

void Window::SetTitle(const String& title) {
    Native::SetText(handle_, title.ToStdString());
}

void Window::SetIcon(const Imaging::Image& image) {
    const std::span<const uint32_t> pixels = image.GetPixels();
    // An image without pixels leaves the icon as it was.
    if (pixels.empty())
        return;
    const int width = static_cast<int>(image.GetWidth());
    // The window core only reads them.
    Native::SetIcon(
        handle_, {const_cast<uint32_t*>(pixels.data()), width, static_cast<int>(image.GetHeight()), width});
}

void Window::StartTimer(uint32_t id, uint32_t milliseconds) {
    Native::StartTimer(handle_, id, static_cast<int>(milliseconds));
}

void Window::StopTimer(uint32_t id) {
    Native::StopTimer(handle_, id);
}

void Window::SetMinimumSizeProvider(std::function<Vector2i()> provider) {
    minimumSizeProvider_ = std::move(provider);
    ApplyMinimumSize();
}

void Window::ApplyMinimumSize() {
    if (!minimumSizeProvider_ || !Exists())
        return;
    const Vector2i content = minimumSizeProvider_();
    const Vector2i client = GetClientSize();
    // The provider knows nothing of the status bar, so its height is added: 400 by 300 with a bar
    // of 22 needs 400 by 322.
    const Size least{content.x, content.y + client.y - GetContentSize().y};
    Native::SetLeastSize(handle_, least);
    Rect place = Native::GetPlace(handle_);
    // Adds just what is missing and never shrinks: a client width of 350 where 400 is needed moves
    // the right edge by 50.
    place.right += std::max(least.width - client.x, 0);
    place.bottom += std::max(least.height - client.y, 0);
    Native::SetPlace(handle_, place);
}

void Window::StayOnMonitor() {
    // Maximised and full-screen windows keep the place that their state gives them.
    if (Exists() && Native::GetState(handle_) == WindowState::Normal)
        MoveOntoMonitor(Native::GetPlace(handle_));
}

/// With the frame that the desktop puts around it.
void Window::MoveOntoMonitor(const Rect& place) {
    Native::SetPlace(handle_, Native::KeepOnMonitor(place, !(flags_ & WindowFlags::Plain)));
}

void Window::StayBelow(int32_t top) {
    const Rect place = Native::GetPlace(handle_);
    const Native::Monitor monitor = Native::GetMonitorAt(place.Centre());
    // With `top` 100, a title bar of 30 and the window at 90, it moves down by 40, to 130. A
    // window that is already at 130 or lower gets 0.
    const int titleBar = monitor.room.top - monitor.work.top;
    const int way = std::max(top + titleBar - place.top, 0);
    Native::SetPlace(handle_, Native::KeepOnMonitor(place.Moved({0, way}), true));
}

WindowPlacementState Window::GetPlacementState() const {
    if (!Exists())
        return {};
    const WindowState state = Native::GetState(handle_);
    const bool isFullScreen = state == WindowState::FullScreen;
    // The place in full screen is that of the state, not the user's, so the normal one is
    // reported, to return to later.
    const Rect place = isFullScreen ? Native::GetNormalPlace(handle_) : Native::GetPlace(handle_);
    return {{place.left, place.top, place.right, place.bottom, true},
            isFullScreen                      ? ShowState::FullScreen
            : state == WindowState::Maximised ? ShowState::Maximised
                                              : ShowState::Normal};
}

void Window::ApplyPlacementState(const WindowPlacementState& state) {
    // The rectangle comes first, so that the window is on its monitor before the state changes.
    // `Normal` shows nothing here; that is left to the caller.
    if (state.rectangle.valid)
        MoveOntoMonitor(ReadPlace(state.rectangle));
    if (state.showState == ShowState::Maximised) {
        Native::SetState(handle_, WindowState::Maximised);
        Show();
    }
    if (state.showState == ShowState::FullScreen)
        SetFullScreen(true);
}

void Window::SetFullScreen(bool fullScreen) {
    const WindowState state = Native::GetState(handle_);
    if (!Exists() || fullScreen == (state == WindowState::FullScreen))
        return;
    // Recorded on the way in, so a maximised window is maximised again on the way out.
    if (fullScreen)
        stateBeforeFullScreen_ = state;
    Native::SetState(handle_, fullScreen ? WindowState::FullScreen : stateBeforeFullScreen_);
    Show();
}

// Actions

void Window::SetMenu(Menu* menu) {
    // Fetched before the new bar replaces it, and destroyed after that, so the window doesn't hold
    // a bar that is gone.
    const WindowHandle old = Native::GetMenuBar(handle_);
    menu_ = menu;
    Native::SetMenuBar(handle_, menu ? Native::CreateMenuBar(handle_, menu->GetNative()) : 0);
    old.Destroy();
    if (menu)
        RequestActionUpdate();
}

UserAction* Window::FindAction(const KeyBinding& press) {
    return menu_ ? menu_->FindByKeyBinding(press) : nullptr;
}

void Window::RequestActionUpdate() {
    // Many requests before the message arrives cost a single update.
    if (isActionUpdatePending_)
        return;
    isActionUpdatePending_ = true;
    Message message;
    message.code = PrivateMessage::UpdateActions;
    Native::Post(handle_, std::move(message));
}

void Window::UpdateActionStates() {
    // Cleared first: a request made while the windows are being asked then posts a new message
    // instead of being lost.
    isActionUpdatePending_ = false;
    if (!menu_)
        return;
    menu_->BeginActionUpdate();
    const WindowHandle focus = Native::GetFocus();
    // Without a focus the walk begins at this window; if it finds no object, this window is asked
    // itself.
    Window* const first = GetWindowObject(GetFirstForActions(focus.IsNull() ? *this : focus));
    Window& asked = first ? *first : *this;
    Event event{asked};
    asked.UpdateUserActions(event, *this);
    // Tested again, since a window that was asked may have taken the menu off.
    if (menu_)
        menu_->ApplyActionStates();
}

// What a window does with a message unless it is told otherwise: nothing.

bool Window::OnCreate(Event& event) {
    event.handled = false;
    return true;
}

void Window::OnShow(Event& event) {
    event.handled = false;
}

void Window::OnFocusChanged(Event& event) {
    event.handled = false;
}

void Window::OnActivate(Event& event) {
    event.handled = false;
}

void Window::OnTimer(Event& event, uint32_t) {
    event.handled = false;
}

void Window::OnCommand(Event& event, const WindowHandle&, uint32_t, uint32_t) {
    event.handled = false;
}

void Window::UpdateUserActions(Event& event, Window& menuWindow) {
    event.handled = false;
    // Ends the chain; the window with the menu passes the question no further.
    if (this == &menuWindow)
        return;
    // When nothing is left above, the question goes to `menuWindow`, so it is asked even if the
    // walk doesn't lead there.
    Window* const object = GetWindowObject(GetNextForActions(*this));
    Window& next = object ? *object : menuWindow;
    Event nextEvent{next};
    next.UpdateUserActions(nextEvent, menuWindow);
}

bool Window::OnUserAction(UserAction&) {
    return false;
}

void Window::OnMouse(Event& event, MouseKind, Vector2i, Vector2f, uint32_t) {
    event.handled = false;
}

void Window::OnContextMenu(Event& event, Vector2i) {
    event.handled = false;
}

void Window::OnKey(Event& event, uint32_t, bool, uint32_t) {
    event.handled = false;
}

void Window::OnCharacter(Event& event, char32_t, uint32_t) {
    event.handled = false;
}

void Window::OnSize(Event& event, uint32_t, uint32_t) {
    event.handled = false;
}

void Window::Invalidate(Event& event) {
    event.handled = false;
}

void Window::OnPaint(Event& event, PaintContext&) {
    event.handled = false;
}

void Window::OnClose(Event& event) {
    event.handled = false;
}

void Window::OnDestroy(Event& event) {
    event.handled = false;
}

intptr_t Window::DefaultProcedure(const Message& message) {
    return Native::CallDefault(handle_, message);
}

Window* GetWindowObject(const WindowHandle& window) {
    const Native::Handle handle = window.GetHandle();
    // The cast checks nothing, so controls are sorted out before it.
    return Native::IsControl(handle) ? nullptr : static_cast<Window*>(Native::GetObject(handle));
}

WindowHandle GetFirstForActions(const WindowHandle& start) {
    const Window* const object = GetWindowObject(start);
    if (!object)
        return GetNextForActions(start);
    // The main view goes ahead of its window, which then follows as the view's next.
    return object->GetMainView().Exists() ? object->GetMainView() : start;
}

WindowHandle GetNextForActions(const WindowHandle& window) {
    const Window* const above = FindWindowAbove(window);
    if (!above)
        return {};
    const WindowHandle view = above->GetMainView();
    // For a pane P beside the main view V in a window W, the order is P, V, W. Without the
    // comparison, V would be its own successor and the walk would never end.
    return view.Exists() && !(view == window) ? view : *above;
}

void NotifyAncestorsOfFocus(const WindowHandle& window, bool gained) {
    for (WindowHandle next = window.GetParent(); !next.IsNull(); next = next.GetParent()) {
        Message message;
        message.code = PrivateMessage::FocusMoved;
        message.sender = window.GetHandle();
        message.value = gained;
        // Posted rather than sent: no handler runs during the walk, so none can change the chain
        // of parents. By the time one does run, the focus may have moved on.
        Native::Post(next.GetHandle(), std::move(message));
    }
}

} // namespace Core::Windows
