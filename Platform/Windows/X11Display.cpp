/*
 * Shows windows, popups and graphics views on an X server and turns its events into one queue of
 * Input. Apply compares the wanted state with the last one and acts on the differences; the
 * server's notices come back through ReadEvents and Handle, which queue them for WaitForInput. For
 * each surface, what the server last told is kept apart from what the caller knows, so that late
 * notices don't undo newer requests. Where no window manager runs, the code places, raises and
 * focuses windows itself. Xlib's request numbers tell which events are older than a move of a
 * window or of the pointer.
 */
#include "Platform/Windows/X11Display.h"

#include "Platform/Clock.h"
#include "Platform/Windows/Keyboard.h"
#include "Platform/Windows/X11Clipboard.h"
#include "Platform/Windows/X11Connection.h"
#include "Platform/Windows/X11Cursors.h"
#include "Platform/Windows/X11Desktop.h"
#include "Platform/Windows/X11Hand.h"
#include "Platform/Windows/X11Hints.h"
#include "Platform/Windows/X11Pixels.h"

#include <deque>
#include <map>

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>
#include <xkbcommon/xkbcommon-x11.h>
#include <X11/XKBlib.h>
#include <X11/Xlib-xcb.h>
#include <X11/extensions/Xrandr.h>

namespace Platform::Windows {

namespace {

constexpr int WheelNotch = 120;
// Grabs ask for these events as well, so a grabbed pointer reports the same as one over a window.
constexpr long PointerEvents = ButtonPressMask | ButtonReleaseMask | PointerMotionMask;
constexpr long TopLevelEvents = PointerEvents | EnterWindowMask | LeaveWindowMask | KeyPressMask |
                                KeyReleaseMask | KeymapStateMask | FocusChangeMask | ExposureMask |
                                StructureNotifyMask | PropertyChangeMask;

using SurfaceKind = SurfaceRequest::Kind;

Input MakeNotice(Input::Kind kind, Surface surface = 0, const Rect& place = {}, WindowState state = {}) {
    Input input;
    input.kind = kind;
    input.surface = surface;
    input.place = place;
    input.state = state;
    return input;
}

/// The server takes no other sizes.
Rect LimitSize(const Rect& place) {
    // A width of 0 becomes 1 and one of 40000 becomes 32767; the corner stays where it is.
    const auto limit = [](int length) { return std::clamp(length, 1, 32767); };
    return Rect::At(place.Corner(), {limit(place.Width()), limit(place.Height())});
}

/// The pixel of a colour, opaque where the visual has alpha.
unsigned long FindPixel(::Display* display, Colormap colors, const XVisualInfo& visual,
                        Drawing::Color color) {
    const auto widen = [color](int shift) {
        // Xlib's colours have 16 bits: 0x80 becomes 0x8080, and 0xFF becomes 0xFFFF, which is full
        // brightness.
        return static_cast<unsigned short>((color >> shift & 0xFF) * 0x101);
    };
    XColor found{};
    found.red = widen(16);
    found.green = widen(8);
    found.blue = widen(0);
    XAllocColor(display, colors, &found);
    // The bits outside the three colour masks are set. In a visual of 32 bits the upper eight of
    // them are alpha, so the colour is opaque.
    return found.pixel | ~(visual.red_mask | visual.green_mask | visual.blue_mask);
}

/// One window of the server.
struct X11Surface {
    struct Situation {
        Rect place;
        WindowState state = WindowState::Normal;

        bool operator==(const Situation&) const = default;
    };

    SurfaceKind kind = SurfaceKind::TopLevel;
    // What the caller asked for last, with the size limited. Apply compares the next request with
    // it.
    SurfaceState applied;
    bool isApplied = false;
    Colormap colors = NoResource; ///< of a graphics view

    // The two differ while a notice waits in the queue. Take passes a notice on only if it differs
    // from known, and so drops the echoes of the caller's own requests.
    Situation now;              ///< as far as we know
    Situation known;            ///< to the caller: from its own Apply, or from the last Placed that it took
    unsigned long placedBy = 0; ///< the request that placed it last; older notices don't count
    Rect normalPlace;           ///< to return to, when there is no window manager
};

class X11Display : public Display {
public:
    explicit X11Display(std::unique_ptr<X11Connection> connection);
    ~X11Display() override;

    Surface Create(const SurfaceRequest& request) override;
    void Destroy(Surface surface) override;
    void Apply(Surface surface, const SurfaceState& state) override;
    void Present(Surface surface, const Pixels& pixels, const Region& changed) override;
    void Raise(Surface surface, bool activate) override;
    bool HasLostFocus() override;

    bool WaitForInput(Input& input, int milliseconds) override;
    void Wake() override;

    Point Pointer() override;
    Surface SurfaceAt(Point position) override;
    void MovePointer(Point position) override;
    void GrabPointer(Surface surface, bool grab) override;
    bool HoldPointer(Surface surface, Surface view) override;
    void ReleasePointer() override;
    void SetCursor(Surface surface, const Cursor& cursor) override;
    void ResetScreenSaver() override;

    std::vector<Monitor> Monitors() override { return ReadMonitors(*connection_, dpi_); }
    int Dpi() override { return dpi_; }

    std::string ReadClipboard() override { return clipboard_.Read(time_); }
    void WriteClipboard(std::string text) override { clipboard_.Write(std::move(text), time_); }

    NativeView Native(Surface surface) override;

private:
    X11Surface* Find(Surface surface);

    // Parts of Apply
    void SetState(Surface surface, X11Surface& target, const SurfaceState& old);
    void SetStateAlone(Surface surface, X11Surface& target);
    void MoveTo(Surface surface, X11Surface& target, const Rect& place);
    void Show(Surface surface, const X11Surface& target);
    void Hide(Surface surface, const X11Surface& target);

    // In place of a missing window manager
    void RaiseWithOwned(Surface surface);
    void RaiseAndFocus(Surface surface);
    void FocusAnother(Surface gone);

    void Grab(Surface surface, ::Window confines);
    Input AskPointer();
    bool Take(Input& input);
    void ReadEvents();
    void Handle(XEvent& event);
    void HandleKey(const XKeyEvent& event);
    void HandleButton(const XButtonEvent& event);
    void HandleMove(const XMotionEvent& event);
    void QueueHeldMove();
    void HandleCrossing(const XCrossingEvent& event);
    void HandleFocus(const XFocusChangeEvent& event);
    void TakeFocusEvents();
    void HandleConfigure(XConfigureEvent event);
    void HandleExpose(const XExposeEvent& event);
    void HandleProperty(const XPropertyEvent& event);

    template <class Event>
    Input MakeInput(Input::Kind kind, const Event& event);
    void Forget(Surface surface);
    void Queue(Input input);
    void QueuePlaced(Surface surface, X11Surface& target);
    int CountJumps(unsigned long request);
    void LoadKeyMap();

    // Declared first, so it is destroyed last: the members below use its display until their end.
    std::unique_ptr<X11Connection> connection_;
    ::Display* const display_;
    const Colormap colors_;
    X11Pixels pixels_;
    X11Cursors cursors_;
    X11Clipboard clipboard_;
    X11Hand hand_;
    const int wake_;
    // -1 matches no event, so Handle needs no other check for a missing extension.
    int keyboardEvents_ = -1; ///< numbers of the extensions' first events
    int monitorEvents_ = -1;
    int dpi_;

    std::map<Surface, X11Surface> surfaces_; ///< in order of creation
    std::deque<Input> inputs_;
    ::Time time_ = CurrentTime; ///< of the last input

    Keyboard keyboard_;
    // Set at the start and by each event of the keyboard extension; the next key event loads the
    // map.
    bool isKeyMapOld_ = true;
    Surface focus_ = 0;
    // True after a shown window has lost the focus, until the next change of focus that
    // HandleFocus accepts.
    bool hasLostFocus_ = false;

    // The last window that told of the pointer. Moves that don't come from an event of a window
    // are given to it.
    Surface pointerOver_ = 0;
    // The window that the caller wants the pointer grabbed for, or 0. It is kept while the hand
    // holds the pointer, so that ReleasePointer can go back to it.
    Surface grabbing_ = 0;
    // For moves of the held pointer, which bring no modifiers of their own.
    uint32_t heldModifiers_ = 0;
    Cursor cursor_;                          ///< the one set last
    std::deque<unsigned long> jumpRequests_; ///< calls of MovePointer whose effect no event has shown yet
    int jumps_ = 0;
};

X11Display::X11Display(std::unique_ptr<X11Connection> connection)
    : connection_(std::move(connection)), display_(connection_->display),
      colors_(XCreateColormap(display_, connection_->root, connection_->visual.visual, AllocNone)),
      pixels_(display_, connection_->visual.visual, connection_->visual.depth), cursors_(*connection_),
      clipboard_(*connection_), hand_(*connection_), wake_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {
    // Changes of the DPI and the work area come as property events of the root window;
    // HandleProperty waits for them.
    XSelectInput(display_, connection_->root, PropertyChangeMask);
    dpi_ = ReadDpi(*connection_);

    int error = 0;
    if (XRRQueryExtension(display_, &monitorEvents_, &error))
        XRRSelectInput(display_, connection_->root, RRScreenChangeNotifyMask);
    int major = XkbMajorVersion;
    int minor = XkbMinorVersion;
    if (XkbQueryExtension(display_, nullptr, &keyboardEvents_, &error, &major, &minor)) {
        constexpr unsigned Changes = XkbNewKeyboardNotifyMask | XkbMapNotifyMask;
        XkbSelectEvents(display_, XkbUseCoreKbd, Changes, Changes);
        // A key held down then repeats as presses alone, without a release before each of them.
        XkbSetDetectableAutoRepeat(display_, True, nullptr);
    }
}

X11Display::~X11Display() {
    close(wake_);
}

X11Surface* X11Display::Find(Surface surface) {
    const auto found = surfaces_.find(surface);
    return found == surfaces_.end() ? nullptr : &found->second;
}

Surface X11Display::Create(const SurfaceRequest& request) {
    const bool isView = request.kind == SurfaceKind::GraphicsView;
    XVisualInfo visual = connection_->visual;
    if (isView && request.visual) {
        XVisualInfo wanted{};
        wanted.visualid = request.visual;
        int count = 0;
        // The caller's graphics library may need a visual of its own for the view. An unknown one
        // gives surface 0, before anything has been made.
        XVisualInfo* found = XGetVisualInfo(display_, VisualIDMask, &wanted, &count);
        if (!found)
            return 0;
        visual = *found;
        XFree(found);
    }
    X11Surface made;
    made.kind = request.kind;
    made.now.place = LimitSize(request.place);
    // Equal at first, so the first Apply moves the window only if it wants another place than the
    // request.
    made.known = made.now;
    if (isView)
        made.colors = XCreateColormap(display_, connection_->root, visual.visual, AllocNone);

    const bool isPopup = request.kind == SurfaceKind::Popup;
    XSetWindowAttributes attributes{};
    attributes.border_pixel = 0; // Needed, like the colours, where the visual isn't the parent's.
    attributes.colormap = isView ? made.colors : colors_;
    // Before we have painted, nobody sees the desktop through a window; but menus don't flash.
    attributes.background_pixmap = NoResource;
    if (!isPopup)
        attributes.background_pixel = FindPixel(display_, attributes.colormap, visual, request.background);
    // On a change of size the server keeps the old picture at the upper left corner instead of
    // clearing it.
    attributes.bit_gravity = NorthWestGravity;
    // A window manager leaves such windows alone: it gives popups no frame and doesn't place them.
    attributes.override_redirect = isPopup;
    // A view asks for no pointer or key events, so the server passes them on to the window around
    // it.
    attributes.event_mask = isView ? ExposureMask : TopLevelEvents;
    const Rect& place = made.now.place;
    const ::Window window =
        XCreateWindow(display_, isView ? request.parent : connection_->root, place.left, place.top,
                      static_cast<unsigned>(place.Width()), static_cast<unsigned>(place.Height()), 0,
                      visual.depth, InputOutput, visual.visual,
                      (isPopup ? CWBackPixmap : CWBackPixel) | CWBorderPixel | CWColormap | CWBitGravity |
                          CWOverrideRedirect | CWEventMask,
                      &attributes);
    surfaces_.emplace(window, made);
    return window;
}

void X11Display::Destroy(Surface surface) {
    const X11Surface* target = Find(surface);
    if (!target)
        return;
    // Must come while the entry still exists, for FocusAnother looks up the owner of the window
    // that goes.
    if (target->applied.shown)
        Hide(surface, *target);
    XDestroyWindow(display_, surface);
    Forget(surface);
    XFlush(display_);
}

// Also drops the queued inputs of the surface. Take looks up the surface of each Placed with at(),
// which would throw once the entry is gone.
void X11Display::Forget(Surface surface) {
    if (const Colormap colors = surfaces_.at(surface).colors)
        XFreeColormap(display_, colors);
    surfaces_.erase(surface);
    std::erase_if(inputs_, [&](const Input& input) { return input.surface == surface; });
}

void X11Display::Apply(Surface surface, const SurfaceState& state) {
    X11Surface* target = Find(surface);
    if (!target)
        return;
    // The first Apply gives WriteHints no old state. For the comparisons below, old is then a
    // default SurfaceState.
    const bool isNew = !std::exchange(target->isApplied, true);
    const SurfaceState old = std::exchange(target->applied, state);
    target->applied.place = LimitSize(state.place);
    const SurfaceState& now = target->applied;

    // Hints come before Show, because a window manager reads them when the window is mapped.
    if (target->kind != SurfaceKind::GraphicsView)
        WriteHints(*connection_, surface, isNew ? nullptr : &old, now, target->kind == SurfaceKind::Popup);
    if (target->kind == SurfaceKind::TopLevel)
        SetState(surface, *target, old);
    // Compared with what the caller knows, not with the newest place. If the user drags a window
    // from 100 to 300 and the notice still waits, an Apply that repeats 100 doesn't pull the
    // window back. In other states than Normal the place isn't applied at all.
    if (now.place != target->known.place && now.state == WindowState::Normal) {
        MoveTo(surface, *target, now.place);
        target->known.place = now.place;
    }
    if (now.shown && !old.shown)
        Show(surface, *target);
    else if (!now.shown && old.shown)
        Hide(surface, *target);
    XFlush(display_);
}

void X11Display::SetState(Surface surface, X11Surface& target, const SurfaceState& old) {
    const SurfaceState& now = target.applied;
    SurfaceState before = old;
    before.state = target.known.state; // The user may have changed it since.
    target.known.state = now.state;
    target.now.state = now.state;
    // Notices still in the queue have the former state. Taken later, they would tell the caller
    // that its request had been undone.
    if (before.state != now.state) {
        for (Input& input : inputs_)
            if (input.kind == Input::Kind::Placed && input.surface == surface)
                input.state = now.state;
    }
    if (!connection_->HasWindowManager()) {
        // Remembered on each Apply that finds the window normal, so that the last normal place is
        // there when it is maximised or made full screen. Must come before SetStateAlone, which
        // uses it.
        if (before.state == WindowState::Normal)
            target.normalPlace = target.known.place;
        if (before.state != now.state)
            SetStateAlone(surface, target);
        return;
    }
    if (!old.shown || !now.shown)
        return; // Show tells the window manager.
    ChangeStates(*connection_, surface, before, now);
    // Minimising goes through a message to the window manager, and mapping the window again is how
    // a program asks to end it.
    if (before.state != now.state && now.state == WindowState::Minimised)
        XIconifyWindow(display_, surface, DefaultScreen(display_));
    else if (before.state == WindowState::Minimised && now.state != before.state)
        XMapWindow(display_, surface);
}

/// Without a window manager: maximised and full screen are just places.
void X11Display::SetStateAlone(Surface surface, X11Surface& target) {
    WriteStates(*connection_, surface, target.applied);
    if (target.applied.state == WindowState::Normal) {
        MoveTo(surface, target, target.normalPlace);
        return;
    }
    // SetState has just set known to Minimised, so the Normal queued here differs from it; Take
    // passes it on, and the caller learns that the window stayed.
    if (target.applied.state == WindowState::Minimised) { // Nobody could bring it back.
        target.now.state = WindowState::Normal;
        QueuePlaced(surface, target);
        return;
    }
    const bool isFull = target.applied.state == WindowState::FullScreen;
    const std::vector<Monitor> monitors = Monitors();
    // The monitor that has the centre of the normal place, else the first; ReadMonitors gives at
    // least one.
    const auto found = std::ranges::find_if(monitors, [&](const Monitor& monitor) {
        return monitor.whole.Contains(target.normalPlace.Centre());
    });
    const Monitor& monitor = found == monitors.end() ? monitors.front() : *found;
    MoveTo(surface, target, isFull ? monitor.whole : monitor.work);
}

void X11Display::MoveTo(Surface surface, X11Surface& target, const Rect& place) {
    // The number that the next request will get, so nothing may be sent between this line and the
    // move. If it is 500, HandleConfigure drops notices with 498 or 499 and takes those from 500
    // on.
    target.placedBy = NextRequest(display_);
    XMoveResizeWindow(display_, surface, place.left, place.top, static_cast<unsigned>(place.Width()),
                      static_cast<unsigned>(place.Height()));
    target.now.place = place;
    // Older notices in the queue would otherwise report a place that this request has replaced.
    for (Input& input : inputs_)
        if (input.kind == Input::Kind::Placed && input.surface == surface)
            input.place = place;
}

void X11Display::Show(Surface surface, const X11Surface& target) {
    if (target.kind != SurfaceKind::TopLevel) {
        target.kind == SurfaceKind::Popup ? XMapRaised(display_, surface) : XMapWindow(display_, surface);
        return;
    }
    // With activate but before any input there is no time to give, so the property isn't written
    // and the window manager decides by itself.
    if (!target.applied.activate || time_ != CurrentTime) // 0 asks it to leave the focus where it is.
        connection_->Write(surface, "_NET_WM_USER_TIME", XA_CARDINAL, {target.applied.activate ? time_ : 0});
    // Before a window is mapped, its states are set as properties; afterwards the window manager
    // has to be asked, as SetState does.
    WriteStates(*connection_, surface, target.applied);
    XMapWindow(display_, surface);
    if (connection_->HasWindowManager())
        return;
    if (target.applied.activate)
        RaiseAndFocus(surface);
    else
        RaiseWithOwned(surface);
}

void X11Display::Hide(Surface surface, const X11Surface& target) {
    if (target.kind != SurfaceKind::TopLevel) {
        XUnmapWindow(display_, surface);
        return;
    }
    // Asked before the window goes, because the focus leaves with it.
    const bool isLeftAlone = focus_ == surface && !connection_->HasWindowManager();
    // Besides unmapping, this tells the window manager that the window is withdrawn and not
    // minimised.
    XWithdrawWindow(display_, surface, DefaultScreen(display_));
    if (isLeftAlone)
        FocusAnother(surface);
}

void X11Display::Present(Surface surface, const Pixels& pixels, const Region& changed) {
    if (Find(surface))
        pixels_.Put(surface, pixels, changed);
}

void X11Display::Raise(Surface surface, bool activate) {
    const X11Surface* target = Find(surface);
    if (!target || !target->applied.shown)
        return;
    const bool isAlone = target->kind == SurfaceKind::TopLevel && !connection_->HasWindowManager();
    if (isAlone && activate) {
        RaiseAndFocus(surface);
    } else if (isAlone) {
        RaiseWithOwned(surface);
    } else if (activate && target->kind == SurfaceKind::TopLevel) {
        constexpr long FromProgram = 1;
        // A window manager may refuse a plain request for focus; this message lets it judge by the
        // time of the last input.
        connection_->AskWindowManager(surface, "_NET_ACTIVE_WINDOW",
                                      {FromProgram, static_cast<long>(time_), 0});
    } else {
        XRaiseWindow(display_, surface);
    }
    XFlush(display_);
}

bool X11Display::HasLostFocus() {
    // Brings the answer up to date with what has arrived. The inputs read on the way stay in the
    // queue for WaitForInput.
    ReadEvents();
    return hasLostFocus_;
}

/// What it owns stays above it, and popups above everything.
void X11Display::RaiseWithOwned(Surface surface) {
    // The last window raised is on top, so the order is the window, then those it owns, each with
    // its own, and then popups and topmost ones. Owners must not form a circle, or this would
    // never end.
    XRaiseWindow(display_, surface);
    for (const auto& [other, state] : surfaces_)
        if (state.applied.owner == surface && state.kind == SurfaceKind::TopLevel)
            RaiseWithOwned(other);
    for (const auto& [other, state] : surfaces_)
        if (state.kind == SurfaceKind::Popup || state.applied.topMost)
            XRaiseWindow(display_, other);
}

void X11Display::RaiseAndFocus(Surface surface) {
    RaiseWithOwned(surface);
    // The server refuses focus for a window that isn't visible, so Show maps it before it calls
    // this.
    XSetInputFocus(display_, surface, RevertToPointerRoot, CurrentTime);
}

/// The owner of the window that went, else the newest of the others.
void X11Display::FocusAnother(Surface gone) {
    const Surface owner = Find(gone)->applied.owner;
    Surface next = 0;
    for (const auto& [other, state] : surfaces_) {
        const bool canTake = other != gone && state.kind == SurfaceKind::TopLevel && state.applied.shown;
        // Later windows replace earlier ones until the owner is found, which then stays. Of 10, 20
        // and 30, owner 20 wins; without an owner that can take the focus, 30 does.
        if (canTake && (next == 0 || next != owner))
            next = other;
    }
    if (next)
        RaiseAndFocus(next);
}

bool X11Display::WaitForInput(Input& input, int milliseconds) {
    const uint64_t begin = Milliseconds();
    while (true) {
        // Must come before poll: Xlib may have read events into its own memory already, and the
        // socket would show nothing of them. XPending in there also sends waiting requests.
        ReadEvents();
        if (Take(input))
            return true;
        const auto passed = static_cast<int>(std::min<uint64_t>(Milliseconds() - begin, INT32_MAX));
        pollfd sources[] = {{ConnectionNumber(display_), POLLIN, 0}, {wake_, POLLIN, 0}};
        // The time counts from the call, not from the last event: of 100 milliseconds, 70 are left
        // after 30. A negative time waits without end, and 0 only looks.
        if (poll(sources, 2, milliseconds < 0 ? -1 : std::max(milliseconds - passed, 0)) == 0)
            return false;
        if (sources[1].revents) {
            eventfd_t count = 0;
            // Reading sets the counter back to 0, so several calls of Wake before this end one
            // wait, not several.
            eventfd_read(wake_, &count);
            return false;
        }
    }
}

void X11Display::Wake() {
    // The counter stays until it is read, so a Wake that comes before the wait isn't lost. No Xlib
    // call and no queue is involved.
    eventfd_write(wake_, 1);
}

Point X11Display::Pointer() {
    return AskPointer().pointer;
}

Surface X11Display::SurfaceAt(Point position) {
    // Down from the root, through the frames of a window manager.
    ::Window window = connection_->root;
    Surface result = 0;
    while (true) {
        ::Window child = 0;
        Point inside;
        XTranslateCoordinates(display_, connection_->root, window, position.x, position.y, &inside.x,
                              &inside.y, &child);
        // Ends at the first window of ours, so a point over a view gives the window around it.
        // Bare desktop gives 0, and a foreign window with none of ours inside gives
        // ForeignSurface.
        if (!child || Find(child))
            return child ? child : result;
        result = ForeignSurface;
        window = child;
    }
}

/// Position and modifiers as the server has them now.
Input X11Display::AskPointer() {
    ::Window root = 0;
    ::Window child = 0;
    Point inWindow;
    unsigned state = 0;
    Input input;
    input.kind = Input::Kind::Move;
    // Waits for the server's answer, so events that it sent before are in Xlib's queue afterwards;
    // MovePointer relies on that. The surface stays unset for callers to fill in.
    XQueryPointer(display_, connection_->root, &root, &child, &input.pointer.x, &input.pointer.y, &inWindow.x,
                  &inWindow.y, &state);
    input.pointer = hand_.Find(input.pointer, NextRequest(display_));
    input.modifiers = Keyboard::Modifiers(state);
    input.time = static_cast<uint32_t>(time_);
    return input;
}

void X11Display::MovePointer(Point position) {
    // Noted before the request is sent, so that CountJumps can tell events from before the move
    // from those after it.
    jumpRequests_.push_back(NextRequest(display_));
    XWarpPointer(display_, NoResource, connection_->root, 0, 0, 0, 0, position.x, position.y);
    Input reached = AskPointer(); // By now the server has sent what follows from the move.
    ReadEvents();
    // The next request is newer than the warp, so this counts it: with 2 jumps before, reached
    // gets 3. A move in the queue that also has 3 has already told of it.
    reached.jumps = CountJumps(NextRequest(display_));
    const bool isReported = std::ranges::any_of(inputs_, [&](const Input& input) {
        return input.kind == Input::Kind::Move && input.jumps == reached.jumps;
    });
    if (!isReported) { // It was there already, or came over another program's window.
        reached.surface = pointerOver_;
        Queue(std::move(reached));
    }
}

void X11Display::GrabPointer(Surface surface, bool grab) {
    // Kept even while the hand holds the pointer. An unknown surface counts as letting go.
    grabbing_ = grab && Find(surface) ? surface : 0;
    if (hand_.IsHeld())
        return; // ReleasePointer does it.
    if (grabbing_)
        Grab(grabbing_, NoResource);
    else
        XUngrabPointer(display_, CurrentTime);
    XFlush(display_);
}

/// With its cursor, which is seen over all other windows, too.
void X11Display::Grab(Surface surface, ::Window confines) {
    // False makes the server report the pointer to this window alone, even over other windows of
    // ours. NoResource as confines leaves the pointer free to go anywhere.
    XGrabPointer(display_, surface, False, PointerEvents, GrabModeAsync, GrabModeAsync, confines,
                 cursors_.Find(cursor_), CurrentTime);
}

bool X11Display::HoldPointer(Surface surface, Surface view) {
    // False means that this way of holding isn't for this server. True doesn't promise a hold: it
    // also comes back when one of the surfaces is unknown.
    if (!hand_.IsOnWayland())
        return false;
    if (hand_.TellsPlaces() || !Find(surface) || !Find(view))
        return true;
    const unsigned long since = NextRequest(display_);
    const Input begin = AskPointer();
    hand_.Hold(begin.pointer, since);
    heldModifiers_ = begin.modifiers;
    Grab(surface, view);
    XFlush(display_);
    return true;
}

void X11Display::ReleasePointer() {
    if (!hand_.IsHeld())
        return;
    // Comes first, because GrabPointer sends nothing while the hand still holds. Then it either
    // grabs again without the confines or lets the pointer go.
    hand_.Release();
    GrabPointer(grabbing_, grabbing_ != 0);
}

void X11Display::SetCursor(Surface surface, const Cursor& cursor) {
    if (!Find(surface))
        return;
    // Kept for later grabs, which need a cursor of their own. A grab that is active shows its own
    // as well, so it must be told apart from the window.
    cursor_ = cursor;
    XDefineCursor(display_, surface, cursors_.Find(cursor));
    if (grabbing_)
        XChangeActivePointerGrab(display_, PointerEvents, cursors_.Find(cursor), CurrentTime);
    XFlush(display_);
}

void X11Display::ResetScreenSaver() {
    XResetScreenSaver(display_);
    XFlush(display_);
}

NativeView X11Display::Native(Surface surface) {
    return {reinterpret_cast<uintptr_t>(display_), Find(surface) ? surface : 0};
}

bool X11Display::Take(Input& input) {
    while (!inputs_.empty()) {
        input = std::move(inputs_.front());
        inputs_.pop_front();
        if (input.kind != Input::Kind::Placed)
            return true;
        // The entry exists, because Forget removes the queued inputs of a surface together with
        // it.
        X11Surface::Situation& known = surfaces_.at(input.surface).known;
        const X11Surface::Situation now{input.place, input.state};
        if (now != known) {
            known = now;
            return true;
        }
    }
    return false;
}

void X11Display::ReadEvents() {
    for (int count = 1; XPending(display_); ++count) {
        // A socket holds less than 300 events; the server keeps the others back. Fetch them now, or the moves
        // among them would count as later ones.
        if (count % 128 == 0)
            XSync(display_, False);
        XEvent event;
        XNextEvent(display_, &event);
        // Each event goes to the first that claims it: the hand, the clipboard, then the windows.
        if (hand_.Handle(event))
            QueueHeldMove();
        else if (!clipboard_.Handle(event))
            Handle(event);
    }
}

void X11Display::Handle(XEvent& event) {
    // The extensions get their event numbers from the server at run time, so they can't be cases
    // of the switch.
    if (event.type == keyboardEvents_) {
        isKeyMapOld_ = true;
        return;
    }
    if (event.type == monitorEvents_ + RRScreenChangeNotify) {
        // Xlib keeps the size of the screen itself and corrects it only through this call.
        XRRUpdateConfiguration(&event);
        Queue(MakeNotice(Input::Kind::DesktopChanged));
        return;
    }
    switch (event.type) {
    case KeyPress:
    case KeyRelease:
        return HandleKey(event.xkey);
    case ButtonPress:
    case ButtonRelease:
        return HandleButton(event.xbutton);
    case MotionNotify:
        return HandleMove(event.xmotion);
    case EnterNotify:
    case LeaveNotify:
        return HandleCrossing(event.xcrossing);
    case FocusIn:
    case FocusOut:
        return HandleFocus(event.xfocus);
    case KeymapNotify: {
        std::bitset<256> down;
        // One bit for each key code, lowest first: key 38 is bit 6 of byte 4. The server sends
        // this after a window gets the focus, so it restores the keys that Reset in HandleFocus
        // has cleared.
        for (size_t i = 0; i < down.size(); ++i)
            down[i] = event.xkeymap.key_vector[i / 8] >> (i % 8) & 1;
        return keyboard_.SetHeld(down);
    }
    case ConfigureNotify:
        return HandleConfigure(event.xconfigure);
    case Expose:
        return HandleExpose(event.xexpose);
    case PropertyNotify:
        return HandleProperty(event.xproperty);
    case ClientMessage:
        // The window manager only asks. The window stays until the caller answers the Close with
        // Destroy.
        if (static_cast<Atom>(event.xclient.data.l[0]) == connection_->Name("WM_DELETE_WINDOW"))
            Queue(MakeNotice(Input::Kind::Close, event.xclient.window));
        return;
    case DestroyNotify:
        // Ours are forgotten before the server tells of their end: this one another program has taken away.
        if (Find(event.xdestroywindow.window)) {
            Forget(event.xdestroywindow.window);
            Queue(MakeNotice(Input::Kind::Close, event.xdestroywindow.window));
        }
        return;
    default:
        return;
    }
}

/// For events with a pointer position and modifiers.
template <class Event>
Input X11Display::MakeInput(Input::Kind kind, const Event& event) {
    Input input;
    input.kind = kind;
    input.surface = event.window;
    // Positions count from the root window, not from the surface. The event's number goes along
    // because the hand may know another place for that moment.
    input.pointer = hand_.Find({event.x_root, event.y_root}, event.serial);
    input.modifiers = Keyboard::Modifiers(event.state);
    input.jumps = CountJumps(event.serial);
    input.time = static_cast<uint32_t>(event.time);
    // Becomes the time for the clipboard, for activation and for inputs that have none of their
    // own.
    time_ = event.time;
    return input;
}

void X11Display::HandleKey(const XKeyEvent& event) {
    // Loaded here and not at the notice, so several changes in a row cost one load.
    if (std::exchange(isKeyMapOld_, false))
        LoadKeyMap();
    const bool isPress = event.type == KeyPress;
    Input input = MakeInput(isPress ? Input::Kind::KeyDown : Input::Kind::KeyUp, event);
    if (isPress)
        keyboard_.Press(input, event.keycode, event.state);
    else
        keyboard_.Release(input, event.keycode, event.state);
    heldModifiers_ = input.modifiers;
    // Normally a window manager takes this key for itself. Other modifiers beside Alt make it an
    // ordinary key.
    if (isPress && input.key == Key::F4 && input.modifiers == ModifierAlt &&
        !connection_->HasWindowManager()) {
        Queue(MakeNotice(Input::Kind::Close, event.window));
        return;
    }
    Queue(std::move(input));
}

void X11Display::HandleButton(const XButtonEvent& event) {
    const bool isPress = event.type == ButtonPress;
    Input input = MakeInput(isPress ? Input::Kind::ButtonDown : Input::Kind::ButtonUp, event);
    // The wheel comes as buttons 4 and 5, with a press and a release for each notch; counting both
    // would double it. Button 4 gives 120, button 5 gives -120.
    if (event.button == Button4 || event.button == Button5) {
        if (isPress) {
            input.kind = Input::Kind::Wheel;
            input.wheel = event.button == Button4 ? WheelNotch : -WheelNotch;
            Queue(std::move(input));
        }
        return;
    }
    if (event.button < Button1 || event.button > Button3)
        return;
    // Buttons 1 to 3 become 0 to 2, so the values of Button must follow the server's order.
    input.button = static_cast<Button>(event.button - Button1);
    const X11Surface* target = Find(event.window);
    if (isPress && target && target->kind == SurfaceKind::TopLevel && focus_ != event.window &&
        !connection_->HasWindowManager()) {
        // A window manager would give the focus on a click; without one, it is done here.
        RaiseAndFocus(event.window);
        TakeFocusEvents();
    }
    Queue(std::move(input));
}

void X11Display::HandleMove(const XMotionEvent& event) {
    pointerOver_ = event.window;
    Queue(MakeInput(Input::Kind::Move, event));
}

/// The server's own pointer may have come to the edge of the view.
void X11Display::QueueHeldMove() {
    if (!hand_.IsHeld())
        return;
    Input input = MakeNotice(Input::Kind::Move, pointerOver_);
    input.pointer = hand_.Find({}, NextRequest(display_));
    input.modifiers = heldModifiers_;
    // Must be the current count, or Queue would keep this move apart from the last one, and
    // MovePointer wouldn't find it.
    input.jumps = jumps_;
    input.time = static_cast<uint32_t>(time_);
    Queue(std::move(input));
}

void X11Display::HandleCrossing(const XCrossingEvent& event) {
    if (event.detail == NotifyInferior || event.mode == NotifyGrab)
        return; // It is over a view inside the window, or hasn't moved at all.
    // Entering counts as a move, because the server needn't send a separate one for the place
    // where the pointer came in.
    Input input = MakeInput(event.type == EnterNotify ? Input::Kind::Move : Input::Kind::Left, event);
    if (input.kind == Input::Kind::Move) {
        pointerOver_ = event.window;
        // Works while the Left hasn't been taken yet. The caller then sees one move to the new
        // window and no moment outside.
        if (!inputs_.empty() && inputs_.back().kind == Input::Kind::Left)
            inputs_.pop_back(); // From one window of ours to another.
    } else if (grabbing_) {
        return;
    }
    Queue(std::move(input));
}

void X11Display::HandleFocus(const XFocusChangeEvent& event) {
    const bool isOfGrab = event.mode == NotifyGrab || event.mode == NotifyUngrab;
    if (isOfGrab || event.detail == NotifyPointer || event.detail == NotifyInferior)
        return;
    const bool isIn = event.type == FocusIn;
    // Skips what changes nothing. If FocusIn of B came first, a late FocusOut of A finds that
    // focus_ isn't A, and B keeps the focus.
    if (isIn == (focus_ == event.window))
        return;
    focus_ = isIn ? event.window : 0;
    const X11Surface* target = Find(event.window);
    hasLostFocus_ = !isIn && target && target->applied.shown; // A window that we hide loses it, too.
    // Releases that went to another program never arrive here, so no key may count as held any
    // longer.
    keyboard_.Reset();
    Input input = AskPointer(); // Keys may have changed while another program had them.
    input.kind = isIn ? Input::Kind::Activated : Input::Kind::Deactivated;
    input.surface = event.window;
    Queue(std::move(input));
}

/// Before the click that moved the focus, as a window manager does it: they would close the menu that it
/// opens.
void X11Display::TakeFocusEvents() {
    // Waits until the server has carried out the change of focus and its events are here. The loop
    // then picks out those alone; the others stay in their order.
    XSync(display_, False);
    XEvent event;
    while (XCheckMaskEvent(display_, FocusChangeMask, &event))
        HandleFocus(event.xfocus);
}

void X11Display::HandleConfigure(XConfigureEvent event) {
    X11Surface* target = Find(event.window);
    if (!target || target->kind != SurfaceKind::TopLevel)
        return;
    XEvent newer;
    // While a window is dragged, many of these wait. Only the newest matters, and each one would
    // cost a question to the server below.
    while (XCheckTypedWindowEvent(display_, event.window, ConfigureNotify, &newer))
        event = newer.xconfigure;
    if (event.serial < target->placedBy)
        return;
    Point corner{event.x, event.y};
    if (!event.send_event) { // Then it counts from the frame that the window manager has put around it.
        ::Window child = 0;
        // In a frame at 100, 100 with a border of 8 and a title bar of 40, the event says 8, 40;
        // the server's answer is 108, 140. A sent event already counts from the root window.
        XTranslateCoordinates(display_, event.window, connection_->root, 0, 0, &corner.x, &corner.y, &child);
    }
    target->now.place = Rect::At(corner, {event.width, event.height});
    QueuePlaced(event.window, *target);
}

void X11Display::HandleExpose(const XExposeEvent& event) {
    const Rect part = Rect::At({event.x, event.y}, {event.width, event.height});
    // Joins neighbouring events into one box around both, which may cover more than was exposed.
    // With another input in between they stay apart, and the order is kept.
    if (!inputs_.empty() && inputs_.back().kind == Input::Kind::Exposed &&
        inputs_.back().surface == event.window) {
        Region both(part);
        both.Add(inputs_.back().place);
        inputs_.back().place = both.Bounds();
        return;
    }
    Queue(MakeNotice(Input::Kind::Exposed, event.window, part));
}

void X11Display::HandleProperty(const XPropertyEvent& event) {
    const auto is = [&](const char* name) { return event.atom == connection_->Name(name); };
    if (event.window == connection_->root) {
        if (is("RESOURCE_MANAGER")) {
            dpi_ = ReadDpi(*connection_);
            Queue(MakeNotice(Input::Kind::DesktopChanged));
        } else if (is("_NET_WORKAREA")) {
            Queue(MakeNotice(Input::Kind::DesktopChanged));
        }
        return;
    }
    X11Surface* target = Find(event.window);
    // WM_STATE tells of minimising, _NET_WM_STATE of the other states. Without a window manager
    // SetState keeps the state itself, and nothing is read back.
    if (target && (is("_NET_WM_STATE") || is("WM_STATE")) && connection_->HasWindowManager()) {
        target->now.state = ReadState(*connection_, event.window);
        QueuePlaced(event.window, *target);
    }
}

/// Of successive moves and notices only the newest counts.
void X11Display::Queue(Input input) {
    if (!inputs_.empty()) {
        Input& last = inputs_.back();
        // Only the last input can be replaced, so a move, a click and a move stay three. Moves
        // with different jumps stay apart, too, or the caller couldn't tell which came before its
        // MovePointer.
        const bool isSame =
            last.kind == input.kind && last.surface == input.surface && last.jumps == input.jumps;
        const bool replaces = input.kind == Input::Kind::Move || input.kind == Input::Kind::Placed ||
                              input.kind == Input::Kind::DesktopChanged;
        if (isSame && replaces) {
            last = std::move(input);
            return;
        }
    }
    inputs_.push_back(std::move(input));
}

void X11Display::QueuePlaced(Surface surface, X11Surface& target) {
    Queue(MakeNotice(Input::Kind::Placed, surface, target.now.place, target.now.state));
}

/// How many moves of the pointer the server had made when it had come to this request.
int X11Display::CountJumps(unsigned long request) {
    // The requests wait in ascending order. With 120 and 150 waiting, an event of number 130
    // removes the first and raises the count by one; the second counts from 150 on.
    while (!jumpRequests_.empty() && jumpRequests_.front() <= request) {
        jumpRequests_.pop_front();
        ++jumps_;
    }
    return jumps_;
}

void X11Display::LoadKeyMap() {
    // The same connection as Xlib's, seen through XCB, which the keyboard library needs; it isn't
    // ours to close.
    xcb_connection_t* connection = XGetXCBConnection(display_);
    // Without the extension the keyboard keeps the map it has, and the next try comes after the
    // next notice of a change.
    if (!xkb_x11_setup_xkb_extension(connection, XKB_X11_MIN_MAJOR_XKB_VERSION, XKB_X11_MIN_MINOR_XKB_VERSION,
                                     XKB_X11_SETUP_XKB_EXTENSION_NO_FLAGS, nullptr, nullptr, nullptr,
                                     nullptr))
        return;
    const int device = xkb_x11_get_core_keyboard_device_id(connection);
    keyboard_.SetKeyMap(
        xkb_x11_keymap_new_from_device(keyboard_.Context(), connection, device, XKB_KEYMAP_COMPILE_NO_FLAGS));
}

} // namespace

std::unique_ptr<Display> OpenX11Display(std::function<void(std::string)> log, const std::string& name) {
    std::unique_ptr<X11Connection> connection = X11Connection::Open(name, std::move(log));
    // Null when there is no server or no fitting visual, as Open decides; no X11Display is made
    // then.
    return connection ? std::make_unique<X11Display>(std::move(connection)) : nullptr;
}

} // namespace Platform::Windows
