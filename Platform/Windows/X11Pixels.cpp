#include "Platform/Windows/X11Pixels.h"

#include <algorithm>

#include <sys/ipc.h>
#include <sys/shm.h>

namespace Platform::Windows {

namespace {

constexpr size_t LeastSegment = 8 << 20;

/// Row after row. The visual may have alpha, of which painters know nothing.
void CopyOpaque(const Pixels& pixels, const Rect& part, uint32_t* target) {
    for (int y = part.top; y < part.bottom; ++y) {
        const uint32_t* row = pixels.data + static_cast<ptrdiff_t>(y) * pixels.stride;
        target = std::transform(row + part.left, row + part.right, target,
                                [](uint32_t pixel) { return pixel | 0xFF000000; });
    }
}

} // namespace

X11Pixels::X11Pixels(X11Connection& connection)
    : connection_(connection), canShare_(XShmQueryExtension(connection.display)) {
    // A context belongs to a depth, and the root window may have another one.
    const Pixmap sample = XCreatePixmap(connection.display, connection.root, 1, 1,
                                        static_cast<unsigned>(connection.visual.depth));
    context_ = XCreateGC(connection.display, sample, 0, nullptr);
    XFreePixmap(connection.display, sample);
}

X11Pixels::~X11Pixels() {
    Release();
    XFreeGC(connection_.display, context_);
}

void X11Pixels::Put(::Window window, const Pixels& pixels, const Region& changed) {
    for (const Rect& rect : changed.Rects()) {
        const Rect part = rect.Cut({0, 0, pixels.width, pixels.height});
        if (part.IsEmpty())
            continue;
        const size_t size = static_cast<size_t>(part.Width()) * static_cast<size_t>(part.Height()) * 4;
        if (Reserve(size))
            PutShared(window, pixels, part);
        else
            PutDirectly(window, pixels, part);
    }
    XFlush(connection_.display);
}

void X11Pixels::PutShared(::Window window, const Pixels& pixels, const Rect& part) {
    char* const target = segment_.shmaddr + used_;
    CopyOpaque(pixels, part, reinterpret_cast<uint32_t*>(target));
    const auto width = static_cast<unsigned>(part.Width());
    const auto height = static_cast<unsigned>(part.Height());
    XImage* image = XShmCreateImage(connection_.display, connection_.visual.visual,
                                    static_cast<unsigned>(connection_.visual.depth), ZPixmap, target,
                                    &segment_, width, height);
    XShmPutImage(connection_.display, window, context_, image, 0, 0, part.left, part.top, width, height,
                 False);
    image->data = nullptr; // It is ours.
    XDestroyImage(image);
    used_ += size_t{width} * height * 4;
}

void X11Pixels::PutDirectly(::Window window, const Pixels& pixels, const Rect& part) {
    const auto width = static_cast<unsigned>(part.Width());
    const auto height = static_cast<unsigned>(part.Height());
    std::vector<uint32_t> copy(size_t{width} * height);
    CopyOpaque(pixels, part, copy.data());
    XImage* image = XCreateImage(connection_.display, connection_.visual.visual,
                                 static_cast<unsigned>(connection_.visual.depth), ZPixmap, 0,
                                 reinterpret_cast<char*>(copy.data()), width, height, 32, 0);
    XPutImage(connection_.display, window, context_, image, 0, 0, part.left, part.top, width, height);
    image->data = nullptr;
    XDestroyImage(image);
}

/// Makes room in the shared memory. False when there is none to share.
bool X11Pixels::Reserve(size_t size) {
    if (!canShare_ || used_ + size <= size_)
        return canShare_;
    if (size <= size_) {
        XSync(connection_.display, False); // The server has read everything now.
        used_ = 0;
        return true;
    }
    Release();
    const size_t wanted = std::max(size + size / 2, LeastSegment);
    segment_.shmid = shmget(IPC_PRIVATE, wanted, IPC_CREAT | 0600);
    segment_.shmaddr = segment_.shmid < 0 ? nullptr : static_cast<char*>(shmat(segment_.shmid, nullptr, 0));
    const bool isMapped = segment_.shmaddr && segment_.shmaddr != reinterpret_cast<char*>(-1);
    canShare_ = isMapped && connection_.Try([this] { XShmAttach(connection_.display, &segment_); });
    if (segment_.shmid >= 0)
        shmctl(segment_.shmid, IPC_RMID, nullptr); // It goes with its last user, also after a crash.
    if (!canShare_) {
        if (isMapped)
            shmdt(segment_.shmaddr);
        return false;
    }
    size_ = wanted;
    return true;
}

void X11Pixels::Release() {
    if (size_ == 0)
        return;
    XShmDetach(connection_.display, &segment_);
    XSync(connection_.display, False);
    shmdt(segment_.shmaddr);
    size_ = 0;
    used_ = 0;
}

} // namespace Platform::Windows
