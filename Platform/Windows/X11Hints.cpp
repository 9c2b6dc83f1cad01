/*
 * Describes a window to the window manager through properties, and reads back what became of it.
 * WriteHints compares the old state with the new one and rewrites just the groups that differ;
 * without an old state it writes them all, including the identity, which doesn't change later.
 * Modal, topmost, full screen and maximised go another way: WriteStates sets the whole list
 * itself, while ChangeStates asks the window manager for each difference. Both build on
 * ListStates, so they agree on what a state is called.
 */
#include "Platform/Windows/X11Hints.h"

#include <unistd.h>

namespace Platform::Windows {

namespace {

constexpr char ProgramName[] = "quelmar";
constexpr char ProgramClass[] = "Quelmar";

void WriteIdentity(X11Connection& connection, ::Window window) {
    // Xlib's struct wants pointers to non-const characters, but XSetClassHint only reads them.
    XClassHint classHint{const_cast<char*>(ProgramName), const_cast<char*>(ProgramClass)};
    XSetClassHint(connection.display, window, &classHint);

    XWMHints hints{};
    hints.flags = InputHint | StateHint;
    hints.input = True;
    hints.initial_state = NormalState;
    XSetWMHints(connection.display, window, &hints);

    // With this protocol, closing the window arrives as a message. Without it, the window manager
    // may cut the program's connection instead.
    Atom deleteWindow = connection.Name("WM_DELETE_WINDOW");
    XSetWMProtocols(connection.display, window, &deleteWindow, 1);

    // The array starts as zeros and gethostname gets one byte less than its size, so a name that
    // is cut still has an end.
    char host[256] = "";
    gethostname(host, sizeof host - 1);
    // A process number means something only together with the machine it runs on, so the two are
    // written as a pair.
    connection.Write(window, "_NET_WM_PID", XA_CARDINAL, {static_cast<unsigned long>(getpid())});
    XChangeProperty(connection.display, window, XA_WM_CLIENT_MACHINE, XA_STRING, 8, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(host),
                    static_cast<int>(std::string_view(host).size()));
}

/// Static gravity: places are those of the client area, with or without a frame around it.
void WriteSizes(X11Connection& connection, ::Window window, const SurfaceState& state) {
    XSizeHints hints{};
    hints.flags = PPosition | PSize | PWinGravity;
    hints.x = state.place.left;
    hints.y = state.place.top;
    hints.width = state.place.Width();
    hints.height = state.place.Height();
    hints.win_gravity = StaticGravity;
    // Equal least and greatest sizes are what fixes a size: a place of 400 by 300 gives 400 by 300
    // for both. They must follow each change of the place, or the window manager would hold the
    // window to its former size.
    if (!state.sizable) {
        hints.flags |= PMinSize | PMaxSize;
        hints.min_width = hints.max_width = state.place.Width();
        hints.min_height = hints.max_height = state.place.Height();
    } else if (state.leastSize != Size{}) {
        hints.flags |= PMinSize;
        hints.min_width = state.leastSize.width;
        hints.min_height = state.leastSize.height;
    }
    XSetWMNormalHints(connection.display, window, &hints);
}

/// The old hints that every window manager still reads: which parts the frame has.
void WriteFrame(X11Connection& connection, ::Window window, const SurfaceState& state) {
    enum : unsigned long { HasFunctions = 1, HasDecorations = 2 };
    enum : unsigned long { Resize = 2, Move = 4, Minimise = 8, Maximise = 0x10, Close = 0x20 };
    // A sizable window with boxes gets 0x24 | 2 | 8 | 0x10 = 0x3E. With a fixed size it gets 0x24
    // | 8 = 0x2C: it can be minimised, but not maximised, as that would resize it.
    unsigned long functions = Move | Close;
    functions |= state.sizable ? Resize : 0UL;
    functions |= state.minMaxBoxes ? Minimise | (state.sizable ? Maximise : 0UL) : 0UL;
    const unsigned long decorations = state.captioned ? 1 : 0;
    // The first number says which of the others count. The last two are not claimed by it and stay
    // 0.
    connection.Write(window, "_MOTIF_WM_HINTS", connection.Name("_MOTIF_WM_HINTS"),
                     {HasFunctions | HasDecorations, functions, decorations, 0, 0});
}

// A window that loses its owner must lose the property too, or it would stay tied to the former
// one.
void WriteOwner(X11Connection& connection, ::Window window, const SurfaceState& state, bool isPopup) {
    if (state.owner)
        XSetTransientForHint(connection.display, window, state.owner);
    else
        XDeleteProperty(connection.display, window, XA_WM_TRANSIENT_FOR);
    // Popup is tested first, so a menu that has an owner is still a menu and not a dialog.
    const char* kind = isPopup       ? "_NET_WM_WINDOW_TYPE_POPUP_MENU"
                       : state.owner ? "_NET_WM_WINDOW_TYPE_DIALOG"
                                     : "_NET_WM_WINDOW_TYPE_NORMAL";
    connection.Write(window, "_NET_WM_WINDOW_TYPE", XA_ATOM, {connection.Name(kind)});
}

// All icons go into one property, one after another, each as width, height and pixels. One of 16
// by 16 with its 256 pixels takes 258 numbers. The pixels must match the size, as nothing else
// marks where the next icon begins.
void WriteIcons(X11Connection& connection, ::Window window, const std::vector<Icon>& icons) {
    std::vector<unsigned long> numbers;
    for (const Icon& icon : icons) {
        numbers.push_back(static_cast<unsigned long>(icon.size.width));
        numbers.push_back(static_cast<unsigned long>(icon.size.height));
        numbers.insert(numbers.end(), icon.pixels.begin(), icon.pixels.end());
    }
    connection.Write(window, "_NET_WM_ICON", XA_CARDINAL, numbers);
}

/// The desktop keeps the states as a list of names. Maximised has two, which change together.
struct DesktopState {
    // At most two, since one request to the window manager in ChangeStates carries no more.
    std::vector<const char*> names;
    bool isSet = false;
};

/// Windows with an owner are above it anyway. "Above" would put them over all other programs, too.
std::vector<DesktopState> ListStates(const SurfaceState& state) {
    // The entries and their order are the same for every window, set or not. ChangeStates compares
    // two such lists by index and relies on that.
    return {{{"_NET_WM_STATE_MODAL"}, state.modal},
            {{"_NET_WM_STATE_ABOVE"}, state.topMost && !state.owner},
            {{"_NET_WM_STATE_FULLSCREEN"}, state.state == WindowState::FullScreen},
            {{"_NET_WM_STATE_MAXIMIZED_VERT", "_NET_WM_STATE_MAXIMIZED_HORZ"},
             state.state == WindowState::Maximised}};
}

} // namespace

// A null `old` stands for a window that has no hints yet. `sizable` is compared twice because both
// the size limits and the frame's functions depend on it.
void WriteHints(X11Connection& connection, ::Window window, const SurfaceState* old, const SurfaceState& now,
                bool isPopup) {
    if (!old)
        WriteIdentity(connection, window);
    if (!old || old->title != now.title) {
        connection.Write(window, "_NET_WM_NAME", now.title);
        connection.Write(window, "WM_NAME", now.title);
    }
    if (!old || old->place != now.place || old->leastSize != now.leastSize || old->sizable != now.sizable)
        WriteSizes(connection, window, now);
    if (!old || old->captioned != now.captioned || old->sizable != now.sizable ||
        old->minMaxBoxes != now.minMaxBoxes)
        WriteFrame(connection, window, now);
    if (!old || old->owner != now.owner)
        WriteOwner(connection, window, now, isPopup);
    // Without new icons, those written earlier stay.
    if (now.icons && (!old || old->icons != now.icons))
        WriteIcons(connection, window, *now.icons);
}

// Minimised is looked for first, because such a window can keep its full screen or maximised names
// for when it comes back. The property WM_STATE has a type of the same name.
WindowState ReadState(X11Connection& connection, ::Window window) {
    const std::vector<unsigned long> managed =
        connection.ReadNumbers(window, "WM_STATE", connection.Name("WM_STATE"));
    if (!managed.empty() && managed[0] == IconicState)
        return WindowState::Minimised;
    const std::vector<unsigned long> names = connection.ReadNumbers(window, "_NET_WM_STATE", XA_ATOM);
    const auto has = [&](const char* name) {
        return std::ranges::find(names, connection.Name(name)) != names.end();
    };
    // This goes before maximised, since a window can carry the names of both.
    if (has("_NET_WM_STATE_FULLSCREEN"))
        return WindowState::FullScreen;
    // A window stretched in one direction only counts as normal.
    return has("_NET_WM_STATE_MAXIMIZED_VERT") && has("_NET_WM_STATE_MAXIMIZED_HORZ") ? WindowState::Maximised
                                                                                      : WindowState::Normal;
}

// Replaces the whole list at once, which suits a window that the window manager hasn't taken over
// yet. For one it manages, ChangeStates asks instead.
void WriteStates(X11Connection& connection, ::Window window, const SurfaceState& state) {
    std::vector<unsigned long> names;
    for (const DesktopState& entry : ListStates(state)) {
        for (const char* name : entry.names)
            if (entry.isSet)
                names.push_back(connection.Name(name));
    }
    connection.Write(window, "_NET_WM_STATE", XA_ATOM, names);
}

// From maximised to full screen, the first round takes away both maximised names and the second
// adds full screen. States that are alike in `old` and `now` send nothing.
void ChangeStates(X11Connection& connection, ::Window window, const SurfaceState& old,
                  const SurfaceState& now) {
    const std::vector<DesktopState> before = ListStates(old);
    const std::vector<DesktopState> after = ListStates(now);
    // What ends comes first: a full screen window isn't asked any more whether it is maximised.
    for (const bool isSet : {false, true}) {
        for (size_t i = 0; i < after.size(); ++i) {
            // Passes over what belongs to the other round and what was already so before.
            if (after[i].isSet != isSet || before[i].isSet == isSet)
                continue;
            const std::vector<const char*>& names = after[i].names;
            const Atom second = names.size() > 1 ? connection.Name(names[1]) : NoResource;
            constexpr long FromProgram = 1;
            // The first number is 1 to add and 0 to remove. Both maximised names travel in one
            // request, so the window never stops halfway.
            connection.AskWindowManager(window, "_NET_WM_STATE",
                                        {isSet, static_cast<long>(connection.Name(names[0])),
                                         static_cast<long>(second), FromProgram});
        }
    }
}

} // namespace Platform::Windows
