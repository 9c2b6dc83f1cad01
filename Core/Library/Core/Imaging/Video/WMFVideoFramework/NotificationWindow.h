#pragma once

#include "Core/Windows/Window.h"
#include "Platform/Video/DeviceNotices.h"

#include <optional>

namespace Core::Imaging::Video::WMFVideoFramework {

/// A hidden window that hears of video input devices that come and go, and opens those that sessions wait
/// for. One for the program, until it is destroyed.
class NotificationWindow : public Windows::Window {
public:
    /// Posted by the thread that listens to the system.
    static constexpr uint32_t DevicesChanged = 0x8010;

    static NotificationWindow* Create(); ///< null when there can't be a window

    intptr_t DefaultProcedure(const Windows::Message& message) override;

private:
    std::optional<Platform::Video::DeviceNotices> notices_;
};

} // namespace Core::Imaging::Video::WMFVideoFramework
