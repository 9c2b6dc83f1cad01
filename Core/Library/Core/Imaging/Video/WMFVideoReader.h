#pragma once

#include "Core/Destructable.h"
#include "Core/Imaging/Video/WMFSourceReader.h"
#include "Core/Types/String.h"

namespace Core::Imaging::Video {

/// Plays a video file into an image.
///
///     WMFVideoReader reader;
///     if (reader.Open(path)) {
///         reader.SetTarget(image);
///         reader.ResetClock();
///     }
///     ... and in every frame:
///     bool hasNewFrame = false;
///     reader.Update(hasNewFrame);
///     if (reader.IsAtEnd())
///         reader.Restart();
///
/// No operation waits for the file. All but `Open` do nothing while none is open.
class WMFVideoReader : public Destructable {
public:
    /// False when there is no such file. Whether it can be played shows later: then `Update` fails.
    bool Open(const Types::String& path);

    void SetTarget(const Types::Ref<Image>& image);
    void ResetClock(); ///< plays on from where it stands
    void Pause();
    void Restart(); ///< from the first frame, which is shown also while paused
    /// False: the file can't be played. It is closed then.
    bool Update(bool& hasNewFrame);
    bool IsAtEnd() const { return reader_ && reader_->IsAtEnd(); }

private:
    std::unique_ptr<WMFSourceReader> reader_;
};

} // namespace Core::Imaging::Video
