/*
 * Watches udev for video4linux devices on a thread of its own and calls a function after each
 * notice. Listen prepares the monitor and an eventfd; only if both work does the thread start, and
 * Run then waits for either of them. The destructor wakes it through the eventfd.
 */
#include "Platform/Video/DeviceNotices.h"

#include "Platform/Threads.h"

#include <libudev.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

namespace Platform::Video {

DeviceNotices::DeviceNotices(std::function<void()> changed) : changed_(std::move(changed)) {
    if (Listen())
        thread_ = std::thread([this] { Run(); });
}

DeviceNotices::~DeviceNotices() {
    // Run uses the monitor and the eventfd, so it must have ended before they are released.
    if (thread_.joinable()) {
        eventfd_write(stop_, 1);
        thread_.join();
    }
    if (stop_ >= 0)
        close(stop_);
    udev_monitor_unref(monitor_);
    udev_unref(udev_);
}

/// The notices of the service, not those of the kernel: only after them the device has its links.
bool DeviceNotices::Listen() {
    stop_ = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    udev_ = udev_new();
    monitor_ = udev_ ? udev_monitor_new_from_netlink(udev_, "udev") : nullptr;
    return stop_ >= 0 && monitor_ &&
           udev_monitor_filter_add_match_subsystem_devtype(monitor_, "video4linux", nullptr) >= 0 &&
           udev_monitor_enable_receiving(monitor_) >= 0;
}

void DeviceNotices::Run() {
    SetThreadName("Video devices");
    pollfd events[] = {{udev_monitor_get_fd(monitor_), POLLIN, 0}, {stop_, POLLIN, 0}};
    while (true) {
        if (poll(events, 2, -1) < 0)
            continue; // interrupted by a signal
        if (events[1].revents)
            return;
        // An error would stay pending, and poll would return at once forever.
        if (events[0].revents & ~POLLIN)
            return;
        if (udev_device* const device = udev_monitor_receive_device(monitor_)) {
            udev_device_unref(device);
            changed_();
        }
    }
}

} // namespace Platform::Video
