/*
 * Connects to an X server, accepts it only with a visual whose red mask is 0xFF0000, and then
 * reads and writes window properties and sends messages through it. Open checks the display and
 * its visual before it constructs the object, so an X11Connection that exists has both. Xlib's
 * error callbacks get no context of ours; they reach the log through the one global pointer, which
 * is set from constructor to destructor. Property names turn into atoms through Name, which
 * remembers them.
 */
#include "Platform/Windows/X11Connection.h"

#include <cstdio>

#include <unistd.h>

namespace Platform::Windows {

namespace {

/// Xlib's error handler has no argument for it. There is one connection at a time.
X11Connection* current = nullptr;

/// The desktop is gone. Destructors would only wait for it.
int OnLostConnection(::Display*) {
    std::fputs("The connection to the display is lost.\n", stderr);
    _exit(1);
}

constexpr long MostBytes = 1 << 20;

/// Its items as Xlib gives them; none when it is missing, or has another type or format.
template <typename Items>
Items ReadProperty(::Display* display, ::Window window, Atom property, Atom type, int format) {
    Atom actualType = 0;
    int actualFormat = 0;
    unsigned long count = 0;
    unsigned long rest = 0;
    unsigned char* data = nullptr;
    // Xlib counts the length in units of 32 bits: 1048576 bytes are 262144 of them. What lies
    // beyond is left out without notice. When the type differs, the server tells the true format
    // but gives no items, so the result is empty even where the formats agree.
    const int answer = XGetWindowProperty(display, window, property, 0, MostBytes / 4, False, type,
                                          &actualType, &actualFormat, &count, &rest, &data);
    Items items;
    if (answer == Success && actualFormat == format) {
        // Format 32 comes as an array of long, which has 8 bytes on 64-bit Linux; so the items
        // must be unsigned long then, and char for format 8.
        const auto* first = reinterpret_cast<const typename Items::value_type*>(data);
        items.assign(first, first + count);
    }
    if (data)
        XFree(data);
    return items;
}

/// With pixels as we paint them. Screens of 30 bits have such a visual only with alpha. So have some of 16
/// bits, but they don't show its colours.
bool FindVisual(::Display* display, XVisualInfo& visual) {
    const int screen = DefaultScreen(display);
    const bool isFound = XMatchVisualInfo(display, screen, 24, TrueColor, &visual) ||
                         XMatchVisualInfo(display, screen, 32, TrueColor, &visual);
    return isFound && visual.red_mask == 0xFF0000 && DefaultDepth(display, screen) >= 24;
}

} // namespace

std::unique_ptr<X11Connection> X11Connection::Open(const std::string& name,
                                                   std::function<void(std::string)> log) {
    XInitThreads(); // The graphics driver may use the connection from threads of its own.
    ::Display* display = XOpenDisplay(name.empty() ? nullptr : name.c_str());
    if (!display)
        return nullptr;
    XVisualInfo visual{};
    if (!FindVisual(display, visual)) {
        XCloseDisplay(display);
        return nullptr;
    }
    return std::unique_ptr<X11Connection>(new X11Connection(display, visual, std::move(log)));
}

X11Connection::X11Connection(::Display* display, const XVisualInfo& visual,
                             std::function<void(std::string)> log)
    : display(display), root(DefaultRootWindow(display)), visual(visual), log_(std::move(log)) {
    current = this;
    XSetErrorHandler(OnError);
    XSetIOErrorHandler(OnLostConnection);
}

X11Connection::~X11Connection() {
    // Closing may still bring errors, and OnError needs current and log_ for them.
    XCloseDisplay(display);
    current = nullptr;
}

// Xlib's default handler would end the program. This one logs the failed request and returns, so
// the program goes on; Xlib ignores the number returned.
int X11Connection::OnError(::Display* display, XErrorEvent* error) {
    if (!current || !current->log_)
        return 0;
    char text[200] = "";
    XGetErrorText(display, error->error_code, text, sizeof text);
    current->log_("Display: " + std::string(text) + ", request " + std::to_string(error->request_code) + "." +
                  std::to_string(error->minor_code));
    return 0;
}

Atom X11Connection::Name(std::string_view name) {
    const auto found = names_.find(name);
    if (found != names_.end())
        return found->second;
    // XInternAtom needs a terminating zero, which a string_view needn't have. False makes the
    // server create a name that it doesn't know yet.
    const std::string text(name);
    return names_[text] = XInternAtom(display, text.c_str(), False);
}

bool X11Connection::HasWindowManager() const {
    XWindowAttributes attributes{};
    XGetWindowAttributes(display, root, &attributes);
    // One client at a time can select this mask on the root, and a window manager has to. The
    // answer costs a round trip and isn't kept, so a manager may come or go while we run.
    return attributes.all_event_masks & SubstructureRedirectMask;
}

std::string X11Connection::ReadText(::Window window, std::string_view property, Atom type) {
    return ReadProperty<std::string>(display, window, Name(property), type, 8);
}

std::vector<unsigned long> X11Connection::ReadNumbers(::Window window, std::string_view property, Atom type) {
    return ReadProperty<std::vector<unsigned long>>(display, window, Name(property), type, 32);
}

void X11Connection::Write(::Window window, std::string_view property, Atom type,
                          const std::vector<unsigned long>& numbers) {
    XChangeProperty(display, window, Name(property), type, 32, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(numbers.data()), static_cast<int>(numbers.size()));
}

void X11Connection::Write(::Window window, std::string_view property, std::string_view utf8) {
    XChangeProperty(display, window, Name(property), Name("UTF8_STRING"), 8, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(utf8.data()), static_cast<int>(utf8.size()));
}

void X11Connection::AskWindowManager(::Window about, std::string_view message,
                                     const std::vector<long>& numbers) {
    XEvent event{};
    event.xclient.type = ClientMessage;
    event.xclient.window = about;
    event.xclient.message_type = Name(message);
    event.xclient.format = 32;
    // A message of format 32 has room for five numbers: further ones are dropped, and those not
    // given stay 0.
    std::copy_n(numbers.begin(), std::min<size_t>(numbers.size(), 5), event.xclient.data.l);
    XSendEvent(display, root, False, SubstructureNotifyMask | SubstructureRedirectMask, &event);
}

} // namespace Platform::Windows
