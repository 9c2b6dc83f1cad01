#pragma once

#include "Core/Imaging/Image.h"
#include "Platform/Video/VideoSource.h"

#include <atomic>
#include <vector>

namespace Core::Imaging::Video {

/// A camera or file whose cable the test holds: it delivers when the test says so, on the test's thread.
struct MadeUpVideo {
    bool isPresent = true;
    std::atomic<bool> hasFailed = false;
    Platform::Video::Receiver* receiver = nullptr; ///< of the source that is open; else null
    int requests = 0;
    int flushes = 0;
    std::vector<int64_t> seeks;

    Platform::Video::SourceOpener GetOpener() {
        return
            [this](Platform::Video::Receiver& newReceiver) -> std::unique_ptr<Platform::Video::VideoSource> {
                if (!isPresent)
                    return nullptr;
                receiver = &newReceiver;
                return std::make_unique<Source>(*this);
            };
    }

    /// A picture of one colour; the last byte of each pixel is junk.
    void Deliver(int64_t time, uint8_t blue, uint8_t green, uint8_t red, int64_t duration = 0) {
        const std::vector<uint8_t> pixels = {blue, green, red, 7, blue, green, red, 9};
        const Platform::Video::Frame frame{Platform::Video::PixelLayout::Bgra, 2, 1, 8, pixels};
        receiver->OnSample({.time = time, .duration = duration, .frame = &frame});
    }

    struct Source : Platform::Video::VideoSource {
        explicit Source(MadeUpVideo& owner) : video(owner) {}
        ~Source() override { video.receiver = nullptr; }
        void Request() override { ++video.requests; }
        void Flush() override { ++video.flushes; }
        void Seek(int64_t time) override { video.seeks.push_back(time); }
        bool HasFailed() const override { return video.hasFailed; }

        MadeUpVideo& video;
    };
};

inline Types::Ref<Image> MakeTarget(uint32_t width = 4, uint32_t height = 4) {
    return Image::Create(Types::Uuid(), width, height, Alpha::Opaque, PixelFormat::Bgra8);
}

} // namespace Core::Imaging::Video
