#pragma once

#include "Core/Imaging/Image.h"
#include "Platform/Video/VideoSource.h"

#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

namespace Core::Imaging::Video {

/// Turns the frames of a source into BGRA pictures, at the pace of a playing clock. Files follow the clock;
/// devices give what they have. The program's own name for what reads video; the work is done by FFmpeg and
/// Video4Linux.
///
/// Every operation may be called on any thread, and none waits for the source.
class WMFSourceReader final : private Platform::Video::Receiver {
public:
    enum class Mode { File, Device };

    /// Null when the opener gives no source. The clock stands still until the first frame is there.
    static std::unique_ptr<WMFSourceReader> Open(Mode mode, const Platform::Video::SourceOpener& open);
    WMFSourceReader(const WMFSourceReader&) = delete;
    WMFSourceReader& operator=(const WMFSourceReader&) = delete;
    ~WMFSourceReader();

    /// Where `Update` stretches the frames.
    void SetTarget(Types::Ref<Image> image);
    /// Goes on from where the clock stands.
    void ResetClock();
    void Pause(); ///< The first frame is shown all the same.
    /// From the first frame, which is shown also when the clock doesn't run.
    void Restart();
    /// Once per frame of the program: copies a new picture into the target, and advances the clock. False
    /// when the source has failed.
    bool Update(bool& hasNewFrame);

    bool IsAtEnd() const;              ///< when the last frame is over
    uint64_t GetSkippedFrames() const; ///< those that came too late to be shown

private:
    struct Picture {
        uint32_t width = 0;
        uint32_t height = 0;
        std::vector<uint8_t> pixels; ///< BGRA, the top row of what is stored first
        Platform::Drawing::Orientation orientation;
        int64_t dueTime = 0; ///< it isn't shown before
    };

    explicit WMFSourceReader(Mode mode) : mode_(mode) {}

    void OnSample(const Platform::Video::Sample& sample) override;
    void OnFlush() override;

    enum class Use { Ignore, Pass, Show };
    Use Note(const Platform::Video::Sample& sample);
    void RequestNext();
    void CatchUp();
    /// The last sample should be over already.
    bool IsLate() const { return targetTime_ > lastSampleEnd_; }
    void AdvanceClock();

    const Mode mode_;
    Picture back_; ///< being converted; only for the thread of the source

    mutable std::mutex mutex_; ///< guards what follows
    std::unique_ptr<Platform::Video::VideoSource> source_;
    Picture front_;
    bool hasNewFrame_ = false;
    Types::Ref<Image> target_;

    // Times are in units of 100 ns.
    uint64_t lastCounter_ = 0; ///< nanoseconds at the last step of the clock
    uint64_t lastShown_ = 0;
    uint64_t elapsed_ = 0;   ///< playing time in nanoseconds
    int64_t targetTime_ = 0; ///< the same as a time of the stream
    int64_t lastSampleEnd_ = 0;
    int64_t nextJump_ = 0; ///< no jump forward before this time of the stream

    bool isOpen_ = false;
    bool isRunning_ = false;
    bool isAtEnd_ = false;
    bool isFlushing_ = false;
    bool isRequested_ = false;
    bool isRestarted_ = false; ///< the next frame is the first, and due whatever its time
    uint64_t skippedFrames_ = 0;
};

} // namespace Core::Imaging::Video
