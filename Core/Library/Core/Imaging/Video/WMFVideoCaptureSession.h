#pragma once

#include "Core/Destructable.h"
#include "Core/Imaging/Video/WMFSourceReader.h"
#include "Core/Types/String.h"

#include <mutex>

namespace Core::Imaging::Video {

/// Shows the live picture of a video input device in an image. While the device is missing the session waits
/// for it, and goes on by itself when it comes (back).
///
/// Operations may be called on any thread, and none waits for the device.
class WMFVideoCaptureSession final : public Destructable {
public:
    /// By the device's link in /dev/v4l/by-id/.
    explicit WMFVideoCaptureSession(const Types::String& link);
    /// With another kind of device.
    explicit WMFVideoCaptureSession(Platform::Video::SourceOpener device);
    WMFVideoCaptureSession(const WMFVideoCaptureSession&) = delete;
    WMFVideoCaptureSession& operator=(const WMFVideoCaptureSession&) = delete;
    ~WMFVideoCaptureSession() override;

    /// False when the device isn't there (yet). Nothing when it is open.
    bool Open();
    void SetTarget(const Types::Ref<Image>& image);
    void Start();
    /// Once per frame of the program. False while there is no device; one that has failed is released, and
    /// opened again by the next notice.
    bool Update(bool& hasNewFrame);

    /// Opens the devices of all sessions that wait for one. Called when devices have come or gone.
    static void OpenWaiting();

private:
    const Platform::Video::SourceOpener device_;
    std::mutex mutex_; ///< guards what follows
    std::unique_ptr<WMFSourceReader> reader_;
    Types::Ref<Image> target_;
    bool isRunning_ = false;
};

} // namespace Core::Imaging::Video
