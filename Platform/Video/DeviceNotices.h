#pragma once

#include <functional>
#include <thread>

struct udev;
struct udev_monitor;

namespace Platform::Video {

/// Tells when cameras and other video inputs come or go. Where the system doesn't know, it never does.
class DeviceNotices {
public:
    /// The function is called on a thread of this object.
    explicit DeviceNotices(std::function<void()> changed);
    DeviceNotices(const DeviceNotices&) = delete;
    DeviceNotices& operator=(const DeviceNotices&) = delete;
    ~DeviceNotices();

private:
    bool Listen();
    void Run();

    std::function<void()> changed_;
    udev* udev_ = nullptr;
    udev_monitor* monitor_ = nullptr;
    int stop_ = -1; ///< readable when the thread shall end
    std::thread thread_;
};

} // namespace Platform::Video
