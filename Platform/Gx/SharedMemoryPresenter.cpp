#include "Platform/Gx/SharedMemoryPresenter.h"

#include "Platform/Gx/Device.h"

#include <algorithm>

#include <sys/ipc.h>
#include <sys/shm.h>
#include <X11/Xlib.h> // last: its macros have common names
#include <X11/Xutil.h>
#include <X11/extensions/XShm.h>

namespace Platform::Gx {

struct SharedMemoryPresenter::Segment : XShmSegmentInfo {};

namespace {

bool attachFailed = false;

int NoteFailure(::Display*, XErrorEvent*) {
    attachFailed = true;
    return 0;
}

/// The display says only later that it can't reach the segment, and by an error that would end the program.
bool Attach(::Display* display, XShmSegmentInfo& segment) {
    XSync(display, False);
    attachFailed = false;
    const auto handler = XSetErrorHandler(NoteFailure);
    const bool attached = XShmAttach(display, &segment);
    XSync(display, False);
    XSetErrorHandler(handler);
    return attached && !attachFailed;
}

} // namespace

std::unique_ptr<SharedMemoryPresenter> SharedMemoryPresenter::Create(Device& device, uintptr_t window) {
    ::Display* display = device.GetDisplay();
    XWindowAttributes attributes{};
    if (!display || !XShmQueryExtension(display) || !XGetWindowAttributes(display, window, &attributes) ||
        attributes.visual->red_mask != 0xFF0000 || attributes.visual->blue_mask != 0xFF)
        return nullptr;
    std::unique_ptr<SharedMemoryPresenter> presenter(new SharedMemoryPresenter(device, display, window));
    return presenter->Resize(8, 8) ? std::move(presenter) : nullptr;
}

SharedMemoryPresenter::SharedMemoryPresenter(Device& device, _XDisplay* display, uintptr_t window)
    : device_(device), display_(display), window_(window), context_(XCreateGC(display, window, 0, nullptr)) {}

SharedMemoryPresenter::~SharedMemoryPresenter() {
    Release();
    XFreeGC(display_, context_);
}

bool SharedMemoryPresenter::Present(Texture& texture) {
    const TextureDescriptor& descriptor = texture.GetDescriptor();
    const uint32_t width = descriptor.width;
    const uint32_t height = descriptor.height;
    if (image_)
        XSync(display_, False); // the display may still read the last frame
    if ((!image_ || image_->width != static_cast<int>(width) || image_->height != static_cast<int>(height)) &&
        !Resize(width, height))
        return false;
    const size_t size = size_t{width} * height * 4;
    if (!device_.GetTransfers().Read(texture, {0, 0, width, height},
                                     {reinterpret_cast<uint8_t*>(image_->data), size}))
        return false;
    if (image_->depth == 32) // The window has alpha, and the desktop would shine through it.
        std::ranges::for_each(std::span(reinterpret_cast<uint32_t*>(image_->data), size_t{width} * height),
                              [](uint32_t& pixel) { pixel |= 0xFF000000; });
    XShmPutImage(display_, window_, context_, image_, 0, 0, 0, 0, width, height, False);
    XFlush(display_);
    return true;
}

bool SharedMemoryPresenter::Resize(uint32_t width, uint32_t height) {
    Release();
    XWindowAttributes attributes{};
    if (!XGetWindowAttributes(display_, window_, &attributes))
        return false;
    segment_ = std::make_unique<Segment>();
    image_ = XShmCreateImage(display_, attributes.visual, static_cast<unsigned>(attributes.depth), ZPixmap,
                             nullptr, segment_.get(), width, height);
    if (!image_ || image_->bytes_per_line != static_cast<int>(width * 4)) {
        Release();
        return false;
    }
    segment_->shmid = shmget(IPC_PRIVATE, size_t{width} * height * 4, IPC_CREAT | 0600);
    void* memory = segment_->shmid >= 0 ? shmat(segment_->shmid, nullptr, 0) : reinterpret_cast<void*>(-1);
    segment_->shmaddr = image_->data =
        memory == reinterpret_cast<void*>(-1) ? nullptr : static_cast<char*>(memory);
    const bool attached = segment_->shmaddr && Attach(display_, *segment_);
    if (segment_->shmid >= 0)
        shmctl(segment_->shmid, IPC_RMID, nullptr); // it goes with its last user, also after a crash
    if (!attached)
        Release();
    return attached;
}

void SharedMemoryPresenter::Release() {
    if (image_) {
        image_->data = nullptr; // XDestroyImage would free it
        XDestroyImage(image_);
        image_ = nullptr;
    }
    if (segment_ && segment_->shmaddr) {
        XShmDetach(display_, segment_.get());
        XSync(display_, False);
        shmdt(segment_->shmaddr);
    }
    segment_ = nullptr;
}

} // namespace Platform::Gx
