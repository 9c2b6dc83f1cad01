#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include <X11/Xatom.h>
#include <X11/Xlib.h>
#include <X11/Xutil.h>

#undef None // An ordinary word elsewhere.

/// For the files of the X11 display only. Xlib's own names are written with "::".
namespace Platform::Windows {

constexpr unsigned long NoResource = 0;

/// The connection, and what several parts need of it: names, properties, messages to the window manager.
class X11Connection {
public:
    /// Null without a server, or with one that shows fewer colours than 24 bits have.
    static std::unique_ptr<X11Connection> Open(const std::string& name, std::function<void(std::string)> log);
    ~X11Connection();
    X11Connection(const X11Connection&) = delete;
    X11Connection& operator=(const X11Connection&) = delete;

    Atom Name(std::string_view name); ///< asks the server once for each
    bool HasWindowManager() const;

    // Both are empty when the property is missing or has another type.
    std::string ReadText(::Window window, std::string_view property, Atom type);
    std::vector<unsigned long> ReadNumbers(::Window window, std::string_view property, Atom type);
    void Write(::Window window, std::string_view property, Atom type,
               const std::vector<unsigned long>& numbers);
    void Write(::Window window, std::string_view property, std::string_view utf8);
    void AskWindowManager(::Window about, std::string_view message, const std::vector<long>& numbers);

    ::Display* const display;
    const ::Window root;
    const XVisualInfo visual;

private:
    X11Connection(::Display* display, const XVisualInfo& visual, std::function<void(std::string)> log);
    static int OnError(::Display* display, XErrorEvent* error);

    std::function<void(std::string)> log_;
    std::map<std::string, Atom, std::less<>> names_;
};

} // namespace Platform::Windows
