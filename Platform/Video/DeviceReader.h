#pragma once

#include "Platform/Video/FramePacker.h"
#include "Platform/Video/FrameReader.h"

#include <optional>
#include <vector>

struct v4l2_buffer;
struct v4l2_format;

namespace Platform::Video {

/// Captures what a camera or grabber shows. The newest frame waits until somebody asks for it.
class DeviceReader : public FrameReader {
public:
    explicit DeviceReader(std::string path) : path_(std::move(path)) {}
    ~DeviceReader() override { Close(); }

    bool Open() override;
    Progress Read(Sample& sample) override;

    int GetInput() const override { return device_; }
    bool Capture() override;

private:
    struct Mapping {
        uint8_t* bytes;
        size_t size;
    };

    void Close();
    bool ChooseFormat();
    bool Adopt(const v4l2_format& format);
    bool OpenCodec(AVCodecID id);
    bool MapBuffers();
    bool HasSourceChanged();

    void Keep(const v4l2_buffer& buffer);
    void GiveBack();
    bool Decode(const uint8_t* bytes, size_t size);
    bool Wrap(uint8_t* bytes, size_t size);

    const std::string path_;
    int device_ = -1;
    std::vector<Mapping> mappings_;
    FfmpegPointer<AVCodecContext> codec_; ///< of a device that compresses
    bool needsAllFrames_ = false;         ///< each builds on the one before

    // The newest frame
    std::optional<uint32_t> held_; ///< its buffer, which the device doesn't have back yet
    size_t heldSize_ = 0;
    bool isNew_ = false;
    int64_t time_ = 0;

    // What is common to all pictures of a device that doesn't compress
    int format_ = AV_PIX_FMT_NONE;
    int width_ = 0;
    int height_ = 0;
    int stride_ = 0;
    bool isFullRange_ = false;
    AVColorSpace matrix_ = AVCOL_SPC_UNSPECIFIED;

    bool hasFrames_ = false; ///< since it was opened
    std::optional<int64_t> start_;
    FfmpegPointer<AVFrame> picture_;
    FramePacker packer_;
    Frame frame_;
};

} // namespace Platform::Video
