#pragma once

#include "Platform/Windows/Display.h"
#include "Platform/Windows/X11Connection.h"

#include <X11/extensions/XShm.h>

namespace Platform::Windows {

/// Brings pixels into windows: through memory shared with the server, or through the connection where the
/// server can't reach it, as over a network and from containers.
class X11Pixels {
public:
    /// For windows that have this visual.
    X11Pixels(::Display* display, Visual* visual, int depth);
    ~X11Pixels();
    X11Pixels(const X11Pixels&) = delete;
    X11Pixels& operator=(const X11Pixels&) = delete;

    void Put(::Window window, const Pixels& pixels, const Region& changed);

    /// Room for pixels that are to be shown: rows without gaps.
    uint32_t* Reserve(size_t count);
    void Show(::Window window, uint32_t* reserved, const Rect& place);

private:
    bool Share(size_t bytes);
    bool IsRead();
    void Release();

    ::Display* const display_;
    Visual* const visual_;
    const int depth_;
    const Pixmap sample_; ///< one pixel
    GC context_;
    bool canShare_ = false;
    XShmSegmentInfo segment_{};
    std::vector<uint32_t> ownMemory_; ///< where the server can't share it
    uint32_t* memory_ = nullptr;
    size_t size_ = 0;
    size_t used_ = 0; ///< the server may still read what lies before it
};

} // namespace Platform::Windows
