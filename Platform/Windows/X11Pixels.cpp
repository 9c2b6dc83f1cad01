#include "Platform/Windows/X11Pixels.h"

#include "Platform/Random.h"

#include <algorithm>

#include <sys/ipc.h>
#include <sys/shm.h>

namespace Platform::Windows {

namespace {

constexpr size_t LeastPixels = 2 << 20;

bool hasFailed = false;

int NoteFailure(::Display*, XErrorEvent*) {
    hasFailed = true;
    return 0;
}

/// The server says only later that it can't reach the memory, and by an error that would end programs without
/// a handler.
bool Attach(::Display* display, XShmSegmentInfo& segment) {
    XSync(display, False);
    hasFailed = false;
    const auto handler = XSetErrorHandler(NoteFailure);
    const bool isAsked = XShmAttach(display, &segment);
    XSync(display, False);
    XSetErrorHandler(handler);
    return isAsked && !hasFailed;
}

/// Row after row. The visual may have alpha, of which painters know nothing.
void CopyOpaque(const Pixels& pixels, const Rect& part, uint32_t* target) {
    for (int y = part.top; y < part.bottom; ++y) {
        const uint32_t* row = pixels.data + static_cast<ptrdiff_t>(y) * pixels.stride;
        target = std::transform(row + part.left, row + part.right, target,
                                [](uint32_t pixel) { return pixel | 0xFF000000; });
    }
}

} // namespace

X11Pixels::X11Pixels(::Display* display, Visual* visual, int depth)
    : display_(display), visual_(visual), depth_(depth),
      sample_(XCreatePixmap(display, DefaultRootWindow(display), 1, 1, static_cast<unsigned>(depth))),
      // A context belongs to a depth, and the root window may have another one.
      context_(XCreateGC(display, sample_, 0, nullptr)), canShare_(XShmQueryExtension(display)) {}

X11Pixels::~X11Pixels() {
    Release();
    XFreeGC(display_, context_);
    XFreePixmap(display_, sample_);
}

void X11Pixels::Put(::Window window, const Pixels& pixels, const Region& changed) {
    for (const Rect& rect : changed.Rects()) {
        const Rect part = rect.Cut({0, 0, pixels.width, pixels.height});
        if (part.IsEmpty())
            continue;
        uint32_t* const copy =
            Reserve(static_cast<size_t>(part.Width()) * static_cast<size_t>(part.Height()));
        CopyOpaque(pixels, part, copy);
        Show(window, copy, part);
    }
    XFlush(display_);
}

uint32_t* X11Pixels::Reserve(size_t count) {
    if (used_ + count > size_) {
        XSync(display_, False); // The server has read everything now.
        used_ = 0;
    }
    if (count > size_) {
        Release();
        size_ = std::max(count + count / 2, LeastPixels);
        canShare_ = canShare_ && Share(size_ * 4);
        if (!canShare_) {
            ownMemory_.resize(size_);
            memory_ = ownMemory_.data();
        }
    }
    used_ += count;
    return memory_ + used_ - count;
}

void X11Pixels::Show(::Window window, uint32_t* reserved, const Rect& place) {
    const auto width = static_cast<unsigned>(place.Width());
    const auto height = static_cast<unsigned>(place.Height());
    XImage* image = XShmCreateImage(display_, visual_, static_cast<unsigned>(depth_), ZPixmap,
                                    reinterpret_cast<char*>(reserved), &segment_, width, height);
    if (canShare_)
        XShmPutImage(display_, window, context_, image, 0, 0, place.left, place.top, width, height, False);
    else
        XPutImage(display_, window, context_, image, 0, 0, place.left, place.top, width, height);
    image->data = nullptr; // It is ours.
    XDestroyImage(image);
}

/// False where the server can't read the memory.
bool X11Pixels::Share(size_t bytes) {
    segment_.shmid = shmget(IPC_PRIVATE, bytes, IPC_CREAT | 0600);
    if (segment_.shmid < 0)
        return false;
    void* const mapped = shmat(segment_.shmid, nullptr, 0);
    const bool isMapped = mapped != reinterpret_cast<void*>(-1);
    segment_.shmaddr = static_cast<char*>(mapped);
    const bool isAttached = isMapped && Attach(display_, segment_);
    shmctl(segment_.shmid, IPC_RMID, nullptr); // It goes with its last user, also after a crash.
    memory_ = static_cast<uint32_t*>(mapped);
    if (isAttached && IsRead())
        return true;
    if (isAttached)
        XShmDetach(display_, &segment_);
    if (isMapped)
        shmdt(mapped);
    return false;
}

/// Containers count their memory apart: the server may have found another program's under the same number.
bool X11Pixels::IsRead() {
    uint32_t color = 0;
    RandomBytes(&color, 3);
    *memory_ = color;
    Show(sample_, memory_, {0, 0, 1, 1});
    XImage* const shown = XGetImage(display_, sample_, 0, 0, 1, 1, AllPlanes, ZPixmap);
    const bool isRead = shown && XGetPixel(shown, 0, 0) == color;
    if (shown)
        XDestroyImage(shown);
    return isRead;
}

/// The server has read everything.
void X11Pixels::Release() {
    if (size_ == 0)
        return;
    if (canShare_) {
        XShmDetach(display_, &segment_);
        XSync(display_, False);
        shmdt(memory_);
    }
    ownMemory_ = {};
    size_ = 0;
    used_ = 0;
}

} // namespace Platform::Windows
