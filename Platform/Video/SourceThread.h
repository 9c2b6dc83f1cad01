#pragma once

#include "Platform/Video/FrameReader.h"

#include <atomic>
#include <mutex>
#include <optional>
#include <thread>

namespace Platform::Video {

/// The thread of a source. Callers leave their orders and go; it carries them out.
class SourceThread : public VideoSource {
public:
    SourceThread(std::unique_ptr<FrameReader> reader, Receiver& receiver);
    SourceThread(const SourceThread&) = delete;
    SourceThread& operator=(const SourceThread&) = delete;
    ~SourceThread() override;

    void Request() override;
    void Flush() override;
    void Seek(int64_t time) override;
    bool HasFailed() const override { return hasFailed_; }

private:
    struct Orders {
        bool close = false;
        bool flush = false;
        bool request = false;
        std::optional<int64_t> seek;
    };

    void Run();
    bool Serve();
    bool WaitForWork();
    Orders TakeOrders();
    bool Deliver();
    template <typename Change>
    void Order(Change change);

    const std::unique_ptr<FrameReader> reader_;
    Receiver& receiver_;
    std::atomic<bool> hasFailed_ = false;
    int wake_ = -1; ///< readable when there are new orders

    std::mutex mutex_;
    Orders orders_; ///< guarded by the mutex

    std::thread thread_;
};

} // namespace Platform::Video
