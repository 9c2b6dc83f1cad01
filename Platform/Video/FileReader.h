#pragma once

#include "Platform/Video/FramePacker.h"
#include "Platform/Video/FrameReader.h"

#include <optional>

namespace Platform::Video {

/// Decodes the best video stream of a file.
class FileReader : public FrameReader {
public:
    explicit FileReader(std::string path) : path_(std::move(path)) {}

    bool Open() override;
    Progress Read(Sample& sample) override;
    bool Seek(int64_t time) override;

private:
    bool JumpTo(int64_t time);
    Progress ReadNext(Sample& sample);
    bool OpenFormat();
    bool OpenCodec();
    void Feed();
    bool Take(Sample& sample);

    const std::string path_;
    FfmpegPointer<AVFormatContext> format_;
    FfmpegPointer<AVCodecContext> codec_;
    FfmpegPointer<AVPacket> packet_;
    FfmpegPointer<AVFrame> picture_;
    FramePacker packer_;
    Frame frame_;

    AVStream* stream_ = nullptr;
    int64_t start_ = AV_NOPTS_VALUE; ///< of the first frame, in the units of the stream
    int64_t time_ = 0;               ///< of the last frame
    int64_t nextTime_ = 0;           ///< for a frame without a time of its own
    bool hasFrames_ = false;
    std::optional<int64_t> wanted_; ///< no frame was read since the jump to this time
};

} // namespace Platform::Video
