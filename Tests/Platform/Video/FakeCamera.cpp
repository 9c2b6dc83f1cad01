/*
 * Plays a V4L2 camera by replacing ioctl for the whole program. Requests of the video type go to
 * the living FakeCamera, if there is one, and others to the system's function. Control answers
 * them from the lists of formats, buffers and pictures; the pictures themselves are written into a
 * plain file, at the offsets that VIDIOC_QUERYBUF gave out. cameraLock guards which camera exists
 * and is taken before mutex_, which guards its state.
 */
#include "Tests/Platform/Video/FakeCamera.h"

#include "Platform/Clock.h"
#include "Platform/Threads.h"

#include <algorithm>
#include <cerrno>
#include <cstdarg>
#include <optional>

#include <dlfcn.h>
#include <fcntl.h>
#include <linux/videodev2.h>
#include <sys/ioctl.h>
#include <unistd.h>

namespace {

// The file has room for eight buffers of this size, so indices go up to 7, at offset 458752. A
// picture mustn't be larger than one buffer, or it would run into the next.
constexpr uint32_t BufferSize = 1 << 16;

std::mutex cameraLock; ///< The thread that reads from it may outlive it.
FakeCamera* camera = nullptr;

/// None when it is for somebody else.
std::optional<int> AskCamera(unsigned long request, void* argument) {
    if (_IOC_TYPE(request) != 'V')
        return {};
    // Held during the whole call, so the destructor waits until a request that is under way has
    // been answered.
    const std::lock_guard lock(cameraLock);
    return camera ? std::optional(camera->Control(request, argument)) : std::nullopt;
}

} // namespace

/// In place of the system's, for the whole test program.
extern "C" int ioctl(int file, unsigned long request, ...) noexcept {
    va_list arguments;
    va_start(arguments, request);
    void* const argument = va_arg(arguments, void*);
    va_end(arguments);
    const std::optional<int> error = AskCamera(request, argument);
    // No value means that the request isn't the camera's, while 0 means that the camera has done
    // it.
    if (!error) {
        static const auto next =
            reinterpret_cast<int (*)(int, unsigned long, ...)>(dlsym(RTLD_NEXT, "ioctl"));
        return next(file, request, argument);
    }
    // Its file always looks as if there were something to read.
    if (error == EAGAIN)
        Platform::SleepUntil(Platform::Nanoseconds() + 1'000'000);
    // Set after the sleep, which might change it.
    errno = *error;
    return *error ? -1 : 0;
}

FakeCamera::FakeCamera(std::vector<Format> formats)
    : path_(folder_.Write("camera", std::string(8 * BufferSize, 0))), formats_(std::move(formats)) {
    // Registers only when the members are ready, since a request may come from another thread at
    // once.
    const std::lock_guard lock(cameraLock);
    camera = this;
}

FakeCamera::~FakeCamera() {
    const std::lock_guard lock(cameraLock);
    camera = nullptr;
}

void FakeCamera::Show(const std::string& frame) {
    const std::lock_guard lock(mutex_);
    frames_.push_back(frame);
}

bool FakeCamera::HasShownAll() {
    const std::lock_guard lock(mutex_);
    return frames_.empty();
}

void FakeCamera::ChangeSignal(uint32_t width, uint32_t height, uint32_t stride) {
    const std::lock_guard lock(mutex_);
    // Stays set until VIDIOC_DQEVENT fetches it, so several changes before that make one event.
    isChanged_ = true;
    for (Format& format : formats_)
        format = {format.code, width, height, stride};
}

void FakeCamera::Unplug() {
    const std::lock_guard lock(mutex_);
    isUnplugged_ = true;
    // What has the file open keeps it, but the path can't be opened again.
    unlink(path_.c_str());
}

int FakeCamera::Control(unsigned long request, void* argument) {
    const std::lock_guard lock(mutex_);
    if (isUnplugged_)
        return ENODEV;
    switch (request) {
    case VIDIOC_ENUM_FMT: {
        auto& description = *static_cast<v4l2_fmtdesc*>(argument);
        if (description.index >= formats_.size())
            return EINVAL;
        description.pixelformat = formats_[description.index].code;
        return 0;
    }
    case VIDIOC_G_FMT:
        return 0;
    case VIDIOC_S_FMT: {
        v4l2_pix_format& pixels = static_cast<v4l2_format*>(argument)->fmt.pix;
        // The code must be one that VIDIOC_ENUM_FMT has listed. The size is the camera's own,
        // whatever the caller wished for.
        const auto format =
            std::ranges::find_if(formats_, [&](const Format& one) { return one.code == pixels.pixelformat; });
        pixels.width = format->width;
        pixels.height = format->height;
        pixels.bytesperline = format->stride;
        return 0;
    }
    case VIDIOC_REQBUFS:
        buffers_.clear();
        return 0;
    case VIDIOC_QUERYBUF: {
        auto& buffer = *static_cast<v4l2_buffer*>(argument);
        buffer.length = BufferSize;
        buffer.m.offset = buffer.index * BufferSize;
        return 0;
    }
    case VIDIOC_QBUF:
        buffers_.push_back(static_cast<v4l2_buffer*>(argument)->index);
        return 0;
    case VIDIOC_DQBUF:
        return Dequeue(argument);
    case VIDIOC_DQEVENT:
        if (!std::exchange(isChanged_, false))
            return ENOENT;
        static_cast<v4l2_event*>(argument)->type = V4L2_EVENT_SOURCE_CHANGE;
        return 0;
    case VIDIOC_STREAMON:
    case VIDIOC_STREAMOFF:
    case VIDIOC_SUBSCRIBE_EVENT:
        return 0;
    }
    return ENOTTY;
}

// Control calls this with mutex_ held.
int FakeCamera::Dequeue(void* argument) {
    // A picture stays in the queue until the program hands over a buffer, so none is lost.
    if (frames_.empty() || buffers_.empty())
        return EAGAIN;
    auto& buffer = *static_cast<v4l2_buffer*>(argument);
    buffer.index = buffers_.front();
    buffer.bytesused = static_cast<uint32_t>(frames_.front().size());
    // Each picture is one second later than the one before, however fast they are fetched.
    buffer.timestamp = {seconds_++, 0};
    const int file = open(path_.c_str(), O_WRONLY);
    // If the file couldn't be opened this fails as well and becomes EIO. Picture and buffer are
    // used up even then.
    const ssize_t written = pwrite(file, frames_.front().data(), buffer.bytesused, buffer.index * BufferSize);
    close(file);
    buffers_.pop_front();
    frames_.pop_front();
    return written < 0 ? EIO : 0;
}
