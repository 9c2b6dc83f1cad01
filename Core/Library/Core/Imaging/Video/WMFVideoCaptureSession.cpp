/*
 * Keeps a reader for a device while it works, and makes a new one when the device is back. Each
 * session enters itself in one registry for the program, and `OpenWaiting` goes through it to call
 * `Open`, which leaves open ones alone. `Update` drops a reader that fails, which is what makes
 * the session wait again.
 */
#include "Core/Imaging/Video/WMFVideoCaptureSession.h"

#include <vector>

namespace Core::Imaging::Video {

namespace {

/// Sessions come and go on any thread, while the notice of a device walks them on the main thread.
struct Registry {
    std::mutex mutex;
    std::vector<WMFVideoCaptureSession*> sessions;
};

Registry& GetRegistry() {
    static Registry registry;
    return registry;
}

} // namespace

WMFVideoCaptureSession::WMFVideoCaptureSession(const Types::String& link)
    : WMFVideoCaptureSession([path = link.ToStdString()](Platform::Video::Receiver& receiver) {
          // The path is a copy of its own, since `Open` calls this again after a reader is lost.
          return Platform::Video::OpenVideoDevice(path, receiver);
      }) {}

WMFVideoCaptureSession::WMFVideoCaptureSession(Platform::Video::SourceOpener device)
    : device_(std::move(device)) {
    Registry& registry = GetRegistry();
    const std::lock_guard lock(registry.mutex);
    registry.sessions.push_back(this);
}

WMFVideoCaptureSession::~WMFVideoCaptureSession() {
    Registry& registry = GetRegistry();
    const std::lock_guard lock(registry.mutex);
    std::erase(registry.sessions, this);
}

bool WMFVideoCaptureSession::Open() {
    const std::lock_guard lock(mutex_);
    if (reader_)
        return true;
    reader_ = WMFSourceReader::Open(WMFSourceReader::Mode::Device, device_);
    if (!reader_)
        return false;
    // Target and running state live in the session, so that each new reader gets them.
    reader_->SetTarget(target_);
    if (isRunning_)
        reader_->ResetClock();
    return true;
}

void WMFVideoCaptureSession::SetTarget(const Types::Ref<Image>& image) {
    const std::lock_guard lock(mutex_);
    target_ = image;
    if (reader_)
        reader_->SetTarget(image);
}

void WMFVideoCaptureSession::Start() {
    const std::lock_guard lock(mutex_);
    isRunning_ = true;
    if (reader_)
        reader_->ResetClock();
}

bool WMFVideoCaptureSession::Update(bool& hasNewFrame) {
    const std::lock_guard lock(mutex_);
    hasNewFrame = false;
    if (reader_ && !reader_->Update(hasNewFrame))
        reader_ = nullptr;
    return reader_ != nullptr;
}

void WMFVideoCaptureSession::OpenWaiting() {
    Registry& registry = GetRegistry();
    // Held during the whole walk, so that a destructor waits before its session leaves the list.
    // `Open` locks the session inside it: nothing may take the registry while holding a session's
    // mutex.
    const std::lock_guard lock(registry.mutex);
    for (WMFVideoCaptureSession* const session : registry.sessions)
        session->Open();
}

} // namespace Core::Imaging::Video
