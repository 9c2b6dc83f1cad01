#include "Core/Imaging/Video/WMFSourceReader.h"

#include "Core/Imaging/Video/FrameConverter.h"
#include "Platform/Clock.h"

#include <utility>

namespace Core::Imaging::Video {

using Platform::Video::Sample;

namespace {

/// A file that is further behind is not decoded through.
constexpr int64_t LongestLag = 10 * 10'000'000;

/// Where decoding is slower than playing, every frame is late. After this time one is shown all the same.
constexpr uint64_t LongestStandstill = 100'000'000; ///< nanoseconds

} // namespace

std::unique_ptr<WMFSourceReader> WMFSourceReader::Open(Mode mode, const Platform::Video::SourceOpener& open) {
    std::unique_ptr<WMFSourceReader> reader(new WMFSourceReader(mode));
    reader->source_ = open(*reader);
    return reader->source_ ? std::move(reader) : nullptr;
}

/// The thread of the source may be about to deliver, so it ends without the lock being held.
WMFSourceReader::~WMFSourceReader() {
    std::unique_ptr<Platform::Video::VideoSource> source;
    const std::lock_guard lock(mutex_);
    source = std::move(source_);
}

void WMFSourceReader::SetTarget(Types::Ref<Image> image) {
    const std::lock_guard lock(mutex_);
    target_ = std::move(image);
    hasNewFrame_ = false;
}

void WMFSourceReader::ResetClock() {
    const std::lock_guard lock(mutex_);
    lastCounter_ = Platform::Nanoseconds();
    isAtEnd_ = false;
    isRunning_ = true;
    RequestNext();
}

void WMFSourceReader::Pause() {
    const std::lock_guard lock(mutex_);
    isRunning_ = false;
}

void WMFSourceReader::Restart() {
    const std::lock_guard lock(mutex_);
    elapsed_ = 0;
    targetTime_ = 0;
    lastSampleEnd_ = 0;
    nextJump_ = 0;
    isAtEnd_ = false;
    isFlushing_ = true;
    isRestarted_ = true;
    hasNewFrame_ = false;
    source_->Flush();
}

void WMFSourceReader::OnFlush() {
    const std::lock_guard lock(mutex_);
    if (!source_)
        return;
    isFlushing_ = false;
    isRequested_ = false;
    source_->Seek(0);
    RequestNext();
}

bool WMFSourceReader::Update(bool& hasNewFrame) {
    const std::lock_guard lock(mutex_);
    if (isRunning_)
        AdvanceClock();
    hasNewFrame = hasNewFrame_ && target_ && front_.dueTime <= targetTime_;
    if (hasNewFrame) {
        target_->SetPixelsScaled(front_.pixels.data(), front_.width, front_.height, front_.width * 4,
                                 front_.orientation);
        hasNewFrame_ = false;
    }
    if (source_->HasFailed())
        return false;
    if (isRunning_)
        RequestNext();
    return true;
}

void WMFSourceReader::AdvanceClock() {
    const uint64_t now = Platform::Nanoseconds();
    if (isOpen_)
        elapsed_ += now - lastCounter_;
    lastCounter_ = now;
    targetTime_ = static_cast<int64_t>(elapsed_ / 100);
}

void WMFSourceReader::RequestNext() {
    const bool isOneWaiting = mode_ == Mode::File && hasNewFrame_ && !IsLate();
    if (isRequested_ || isFlushing_ || isAtEnd_ || isOneWaiting)
        return;
    isRequested_ = true;
    source_->Request();
}

/// Converts without the lock, so that nobody waits for it. The next frame isn't requested meanwhile: it would
/// take the place of this one.
void WMFSourceReader::OnSample(const Sample& sample) {
    const Use use = Note(sample);
    if (use == Use::Ignore)
        return;
    const bool isConverted = use == Use::Show && ConvertToBgra(*sample.frame, back_.pixels);
    const std::lock_guard lock(mutex_);
    isRequested_ = false;
    if (isConverted && !isFlushing_) {
        back_.width = sample.frame->width;
        back_.height = sample.frame->height;
        back_.orientation = sample.frame->orientation;
        std::swap(front_, back_);
        hasNewFrame_ = true;
    }
    CatchUp();
}

WMFSourceReader::Use WMFSourceReader::Note(const Sample& sample) {
    const std::lock_guard lock(mutex_);
    if (!source_ || isFlushing_ || !sample.succeeded) {
        isRequested_ = false;
        return Use::Ignore;
    }
    const uint64_t now = Platform::Nanoseconds();
    if (!std::exchange(isOpen_, true) || sample.isReplaced) {
        elapsed_ = 0;
        targetTime_ = 0;
        lastCounter_ = now;
    }
    lastSampleEnd_ = sample.time + sample.duration;
    isAtEnd_ = sample.ended;
    const bool isDue = std::exchange(isRestarted_, false) || mode_ == Mode::Device;
    back_.dueTime = isDue ? 0 : sample.time;
    const bool isTooLate = mode_ == Mode::File && IsLate() && now - lastShown_ < LongestStandstill;
    skippedFrames_ += sample.frame && isTooLate;
    if (!sample.frame || isTooLate)
        return Use::Pass;
    lastShown_ = now;
    return Use::Show;
}

/// A file that is behind the clock goes on at once; others wait for the next `Update`.
void WMFSourceReader::CatchUp() {
    if (!source_ || mode_ == Mode::Device || !isRunning_ || !IsLate())
        return;
    // The key frame may lie far before the time that is asked for: jumping there again would never end.
    if (targetTime_ - lastSampleEnd_ > LongestLag && targetTime_ >= nextJump_) {
        source_->Seek(targetTime_);
        nextJump_ = targetTime_ + LongestLag;
    }
    RequestNext();
}

bool WMFSourceReader::IsAtEnd() const {
    const std::lock_guard lock(mutex_);
    return isAtEnd_ && targetTime_ >= lastSampleEnd_;
}

uint64_t WMFSourceReader::GetSkippedFrames() const {
    const std::lock_guard lock(mutex_);
    return skippedFrames_;
}

} // namespace Core::Imaging::Video
