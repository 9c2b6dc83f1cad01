#pragma once

#include "Platform/Video/Ffmpeg.h"
#include "Platform/Video/VideoSource.h"

#include <tuple>

namespace Platform::Video {

/// Brings decoded pictures of any kind into one of the four layouts: RGB and YUV of BT.709 become BGRA, other
/// YUV becomes NV12 in video range.
class FramePacker {
public:
    FramePacker();

    /// The result may point into the picture; it is good until the next call. False: it can't be converted.
    bool Pack(const AVFrame& picture, Frame& frame);

private:
    bool Convert(const AVFrame& picture, bool isFullRange, Frame& frame);
    bool Prepare(const AVFrame& picture, AVPixelFormat target, bool isFullRange);

    using Setup = std::tuple<int, int, int, int, bool>; ///< width, height, both formats, full range
    Setup setup_;
    FfmpegPointer<SwsContext> scaler_;
    FfmpegPointer<uint8_t> bytes_;
};

} // namespace Platform::Video
