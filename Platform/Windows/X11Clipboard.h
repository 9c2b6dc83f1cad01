#pragma once

#include "Platform/Windows/X11Connection.h"

#include <deque>

namespace Platform::Windows {

/// Text between programs. Long texts go and come in parts.
class X11Clipboard {
public:
    explicit X11Clipboard(X11Connection& connection);

    /// Waits for the other program, but not for long; empty when it has no text.
    std::string Read(::Time now);
    void Write(std::string text, ::Time now);

    /// True when the event was about the clipboard.
    bool Handle(const XEvent& event);

private:
    using Text = std::shared_ptr<const std::string>;

    /// A long text on its way to another program, which asks for each part by deleting the last.
    struct Transfer {
        ::Window window;
        Atom property;
        Atom type;
        Text text;
        size_t sent;
    };

    bool WaitFor(XEvent& event, int type, uint64_t until);
    bool TakePart(std::string& text, Atom& type);
    void Answer(const XSelectionRequestEvent& request);
    bool Offer(::Window window, Atom property, Atom target);
    void SendNextPart(std::deque<Transfer>::iterator transfer);

    X11Connection& connection_;
    ::Window window_;
    Text text_; ///< while this program owns the clipboard
    ::Time since_ = 0;
    std::deque<Transfer> transfers_;
};

} // namespace Platform::Windows
