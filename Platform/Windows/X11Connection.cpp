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

} // namespace

std::unique_ptr<X11Connection> X11Connection::Open(const std::string& name,
                                                   std::function<void(std::string)> log) {
    XInitThreads(); // The graphics driver may use the connection from threads of its own.
    ::Display* display = XOpenDisplay(name.empty() ? nullptr : name.c_str());
    if (!display) {
        return nullptr;
    }
    XVisualInfo visual{};
    if (!XMatchVisualInfo(display, DefaultScreen(display), 24, TrueColor, &visual) ||
        visual.red_mask != 0xFF0000) {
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
    XCloseDisplay(display);
    current = nullptr;
}

int X11Connection::OnError(::Display* display, XErrorEvent* error) {
    if (!current || current->isTrying_) {
        if (current) {
            current->hasFailed_ = true;
        }
        return 0;
    }
    char text[200] = "";
    XGetErrorText(display, error->error_code, text, sizeof text);
    if (current->log_) {
        current->log_("Display: " + std::string(text) + ", request " + std::to_string(error->request_code) +
                      "." + std::to_string(error->minor_code));
    }
    return 0;
}

bool X11Connection::Try(const std::function<void()>& requests) {
    XSync(display, False); // Earlier errors are none of ours.
    isTrying_ = true;
    hasFailed_ = false;
    requests();
    XSync(display, False);
    isTrying_ = false;
    return !hasFailed_;
}

Atom X11Connection::Name(std::string_view name) {
    const auto found = names_.find(name);
    if (found != names_.end()) {
        return found->second;
    }
    const std::string text(name);
    return names_[text] = XInternAtom(display, text.c_str(), False);
}

bool X11Connection::HasWindowManager() const {
    XWindowAttributes attributes{};
    XGetWindowAttributes(display, root, &attributes);
    return attributes.all_event_masks & SubstructureRedirectMask;
}

std::string X11Connection::ReadText(::Window window, std::string_view property, Atom type, long limit) {
    Atom actual = 0;
    int format = 0;
    unsigned long count = 0;
    unsigned long rest = 0;
    unsigned char* data = nullptr;
    std::string result;
    const int answer = XGetWindowProperty(display, window, Name(property), 0, limit / 4, False, type, &actual,
                                          &format, &count, &rest, &data);
    if (answer == Success && format == 8) {
        result.assign(reinterpret_cast<const char*>(data), count);
    }
    if (data) {
        XFree(data);
    }
    return result;
}

std::vector<unsigned long> X11Connection::ReadNumbers(::Window window, std::string_view property, Atom type) {
    Atom actual = 0;
    int format = 0;
    unsigned long count = 0;
    unsigned long rest = 0;
    unsigned char* data = nullptr;
    std::vector<unsigned long> result;
    const int answer = XGetWindowProperty(display, window, Name(property), 0, 1024, False, type, &actual,
                                          &format, &count, &rest, &data);
    if (answer == Success && format == 32) {
        const auto* numbers = reinterpret_cast<const unsigned long*>(data);
        result.assign(numbers, numbers + count);
    }
    if (data) {
        XFree(data);
    }
    return result;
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
    std::copy_n(numbers.begin(), std::min<size_t>(numbers.size(), 5), event.xclient.data.l);
    XSendEvent(display, root, False, SubstructureNotifyMask | SubstructureRedirectMask, &event);
}

} // namespace Platform::Windows
