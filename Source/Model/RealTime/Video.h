#pragma once

#include "Communication/Base/MediaStream.h"
#include "Core/Imaging/Video/WMFVideoCaptureSession.h"
#include "Core/Imaging/Video/WMFVideoReader.h"
#include "Model/RealTime/MediaFile.h"
#include "Model/RealTime/RealTimeTask.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Model::RealTime {

class RealTimeManager;

/// Plays a film, a still or a laser show of this computer, or shows what a camera sees, into a stream that
/// materials and fixtures find by its name. What can't be shown leaves the last picture standing.
///
/// All calls come from the main thread.
class Video final : public Communication::Base::MediaStream, private RealTimeTask {
public:
    struct Settings {
        Core::Types::Uuid identity;
        String name;
        uint32_t width = 0; ///< Of all pictures.
        uint32_t height = 0;
        uint32_t laserFrameRate = 25; ///< In frames per second. Films have their own.
    };

    /// Null without live links.
    static std::unique_ptr<Video> Create(const Settings& settings);
    ~Video() override;

    void SetName(const String& name);
    void SetSize(uint32_t width, uint32_t height);
    void SetLaserFrameRate(uint32_t framesPerSecond);

    // Either takes the place of the other, and plays at once.

    /// By the device's link; null for none.
    void SetSource(const String& device);
    /// The first of these paths that is there. What shows the same file already plays on.
    void SetFile(std::vector<String> paths);

    void Play();
    void Pause();
    void Restart(); ///< From the first picture, which is shown also while it is paused.

    String GetDisplayName() const override { return settings_.name; }
    String GetPathKey() const override;
    Entry CreateEntry() const override;

private:
    class ILDAReader;

    Video(RealTimeManager& manager, const Settings& settings);

    void Step(uint32_t time) override;

    void Open();
    void ShowContent(MediaFile::Content& content);
    void ShowPicture();

    RealTimeManager& manager_;
    Settings
        settings_; ///< The name changes only while the stream isn't registered: any thread may ask for it.
    String device_;
    std::vector<String> paths_;
    bool isPlaying_ = true;

    // At most one of these is open.

    std::unique_ptr<MediaFile> file_; ///< Being read.
    std::unique_ptr<Core::Imaging::Video::WMFVideoCaptureSession> camera_;
    Core::Imaging::Video::WMFVideoReader film_;
    std::unique_ptr<ILDAReader> laserShow_;

    Core::Types::Ref<Core::Imaging::Image> picture_; ///< The same as long as its size doesn't change.
};

} // namespace Model::RealTime
