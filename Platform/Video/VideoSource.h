#pragma once

#include "Platform/Drawing/Orientation.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>

/// Video files and cameras. Each is read on a thread of its own, and delivers one frame for each request.
namespace Platform::Video {

enum class PixelLayout : uint8_t {
    Bgra,  ///< the fourth byte says nothing
    Bgr24, ///< blue, green, red
    Yuy2,  ///< pairs of pixels: Y0 U Y1 V
    Nv12,  ///< rows of Y, and then rows of U V, one for each 2 x 2 pixels
};

/// A decoded picture. In YUV, black is 16 and white is 235.
struct Frame {
    PixelLayout layout = PixelLayout::Bgra;
    uint32_t width = 0;
    uint32_t height = 0;
    int32_t stride = 0; ///< bytes from one row to the next below; negative when the lowest row comes first
    std::span<const uint8_t> bytes;
    Drawing::Orientation orientation{};
};

struct Sample {
    bool succeeded = true;        ///< false: this frame is damaged; the next may be fine
    bool ended = false;           ///< after the last frame of a file, without a frame
    bool isReplaced = false;      ///< the first frame of a file that has changed since it was opened
    int64_t time = 0;             ///< from the first frame, in units of 100 ns
    int64_t duration = 0;         ///< until the next one; devices don't know
    const Frame* frame = nullptr; ///< only during the call
};

/// What a source calls on its thread. It may call the source from there.
class Receiver {
public:
    virtual void OnSample(const Sample& sample) = 0;
    virtual void OnFlush() = 0;

protected:
    ~Receiver() = default;
};

/// No call ever waits for the file or device. Deleting ends the thread, so nobody deletes a source while
/// holding a lock that its receiver takes.
class VideoSource {
public:
    virtual ~VideoSource() = default;

    /// One sample, please. Further requests before its delivery ask for the same one.
    virtual void Request() = 0;
    /// Drops the request, and answers when nothing from before it can arrive any more.
    virtual void Flush() = 0;
    /// The next sample is the key frame before this time, in units of 100 ns. Nothing for devices. Before the
    /// first sample only the start is known.
    virtual void Seek(int64_t time) = 0;
    /// It could not be opened, or the device is gone. No samples come any more.
    virtual bool HasFailed() const = 0;
};

/// What gives a source its receiver, at once. Null: there is no such device.
using SourceOpener = std::function<std::unique_ptr<VideoSource>(Receiver& receiver)>;

/// Only local files are read, whatever the name or content asks for. One that isn't there fails like one that
/// can't be decoded: soon, but nobody waits for its disk.
std::unique_ptr<VideoSource> OpenVideoFile(const std::string& path, Receiver& receiver);
/// By the device's link in /dev/v4l/by-id/.
std::unique_ptr<VideoSource> OpenVideoDevice(const std::string& link, Receiver& receiver);

} // namespace Platform::Video
