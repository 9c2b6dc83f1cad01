#pragma once

#include "Platform/Video/FramePacker.h"
#include "Platform/Video/FrameReader.h"

#include <optional>

#include <sys/stat.h>

namespace Platform::Video {

/// Decodes the best video stream of a file, one picture ahead: when the next one begins, a picture is over.
class FileReader : public FrameReader {
public:
    explicit FileReader(std::string path) : path_(std::move(path)) {}

    bool Open() override;
    Progress Read(Sample& sample) override;
    /// To the start also in a file that has been written anew.
    bool Seek(int64_t time) override;

private:
    bool OpenFormat();
    bool OpenCodec();
    bool HasChanged() const;
    bool OpenAnew();
    bool JumpTo(int64_t time);
    void ForgetPictures(int64_t time);
    Progress ReadNext(Sample& sample);
    bool Decode();
    void Feed();

    const std::string path_;
    struct stat file_ {}; ///< when it was opened
    FfmpegPointer<AVFormatContext> format_;
    FfmpegPointer<AVCodecContext> codec_;
    FfmpegPointer<AVPacket> packet_;
    FfmpegPointer<AVFrame> picture_;
    FfmpegPointer<AVFrame> next_;
    FramePacker packer_;
    Frame frame_;
    Drawing::Orientation orientation_; ///< as it was told last

    AVStream* stream_ = nullptr;
    int64_t start_ = AV_NOPTS_VALUE; ///< of the first frame, in the units of the stream
    int64_t nextTime_ = 0;           ///< of the next frame; at the end, when the last one is over
    bool hasNext_ = false;
    bool hasFrames_ = false;
    bool isReplaced_ = false;       ///< no frame was read since the file was opened anew
    std::optional<int64_t> wanted_; ///< no frame was read since the jump to this time
};

} // namespace Platform::Video
