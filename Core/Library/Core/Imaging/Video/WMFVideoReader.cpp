/*
 * Forwards playback calls to a reader in file mode, if there is one. `Open` makes it and a failing
 * `Update` drops it, after which a new `Open` is needed.
 */
#include "Core/Imaging/Video/WMFVideoReader.h"

namespace Core::Imaging::Video {

bool WMFVideoReader::Open(const Types::String& path) {
    // The old reader is destroyed before the new source is opened, not after.
    reader_ = nullptr;
    reader_ = WMFSourceReader::Open(WMFSourceReader::Mode::File, [&](Platform::Video::Receiver& receiver) {
        return Platform::Video::OpenVideoFile(path.ToStdString(), receiver);
    });
    return reader_ != nullptr;
}

void WMFVideoReader::SetTarget(const Types::Ref<Image>& image) {
    if (reader_)
        reader_->SetTarget(image);
}

void WMFVideoReader::ResetClock() {
    if (reader_)
        reader_->ResetClock();
}

void WMFVideoReader::Pause() {
    if (reader_)
        reader_->Pause();
}

void WMFVideoReader::Restart() {
    if (reader_)
        reader_->Restart();
}

bool WMFVideoReader::Update(bool& hasNewFrame) {
    hasNewFrame = false;
    if (reader_ && !reader_->Update(hasNewFrame))
        reader_ = nullptr;
    return reader_ != nullptr;
}

} // namespace Core::Imaging::Video
