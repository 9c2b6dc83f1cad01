#pragma once

#include "Platform/Windows/Display.h"
#include "Platform/Windows/X11Connection.h"

#include <X11/extensions/XShm.h>

namespace Platform::Windows {

/// Brings pixels into windows: through memory shared with the server, or through the connection when the
/// server runs on another machine.
class X11Pixels {
public:
    explicit X11Pixels(X11Connection& connection);
    ~X11Pixels();
    X11Pixels(const X11Pixels&) = delete;
    X11Pixels& operator=(const X11Pixels&) = delete;

    void Put(::Window window, const Pixels& pixels, const Region& changed);

private:
    void PutShared(::Window window, const Pixels& pixels, const Rect& part);
    void PutDirectly(::Window window, const Pixels& pixels, const Rect& part);
    bool Reserve(size_t size);
    void Release();

    X11Connection& connection_;
    GC context_;
    bool canShare_ = false;
    XShmSegmentInfo segment_{};
    size_t size_ = 0;
    size_t used_ = 0; ///< the server may still read what lies before it
};

} // namespace Platform::Windows
