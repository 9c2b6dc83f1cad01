/*
 * Runs a reader on a detached thread and links it to a receiver through a shared `Work`. Callers
 * change the orders under a mutex and then signal an eventfd. The thread sleeps in `poll` on that
 * descriptor and on the reader's input, takes the orders, and closes, flushes, seeks or reads.
 * Source and thread each hold `Work` by shared pointer, so it lives until the last of them lets
 * go.
 */
#include "Platform/Video/SourceThread.h"

#include "Platform/Threads.h"

#include <atomic>
#include <mutex>
#include <optional>

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

namespace Platform::Video {

/// What thread and source share.
class SourceThread::Work {
public:
    struct Orders {
        bool close = false;
        bool flush = false;
        bool request = false;
        std::optional<int64_t> seek;
    };

    Work(std::unique_ptr<FrameReader> reader, Receiver& receiver)
        : reader_(std::move(reader)), receiver_(&receiver), wake_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}
    Work(const Work&) = delete;
    Work& operator=(const Work&) = delete;
    ~Work() {
        if (wake_ >= 0)
            close(wake_);
    }

    // Opening happens here, on the thread, so the constructor doesn't wait for it. An ordered
    // close makes `Serve` return true and isn't counted as a failure.
    void Run() { hasFailed = wake_ < 0 || !reader_->Open() || !Serve(); }

    template <typename Change>
    void Order(Change change) {
        {
            const std::lock_guard lock(mutex_);
            change(orders_);
        }
        eventfd_write(wake_, 1);
    }

    /// Afterwards the receiver isn't called any more.
    void Cut() {
        // The interrupt comes first, so that a slow read can end early. Taking the receiver's
        // mutex then waits for a call that is under way.
        reader_->Interrupt();
        Order([](Orders& orders) { orders.close = true; });
        const std::lock_guard lock(receiverMutex_);
        receiver_ = nullptr;
    }

    std::atomic<bool> hasFailed = false;

private:
    bool Serve();
    bool WaitForWork();
    Orders TakeOrders();
    bool Deliver();
    template <typename Call>
    void Tell(Call call) {
        const std::lock_guard lock(receiverMutex_);
        if (receiver_)
            call(*receiver_);
    }

    const std::unique_ptr<FrameReader> reader_;
    std::mutex receiverMutex_; ///< held while the receiver is called
    Receiver* receiver_;
    const int wake_; ///< readable when there are new orders

    std::mutex mutex_;
    Orders orders_; ///< guarded by the mutex
};

SourceThread::SourceThread(std::unique_ptr<FrameReader> reader, Receiver& receiver)
    : work_(std::make_shared<Work>(std::move(reader), receiver)) {
    if (!RunDetached("Video", [work = work_] { work->Run(); }))
        work_->hasFailed = true;
}

SourceThread::~SourceThread() {
    work_->Cut();
}

void SourceThread::Request() {
    work_->Order([](Work::Orders& orders) { orders.request = true; });
}

void SourceThread::Flush() {
    work_->Order([](Work::Orders& orders) {
        orders.flush = true;
        orders.request = false;
        orders.seek.reset();
    });
}

void SourceThread::Seek(int64_t time) {
    work_->Order([time](Work::Orders& orders) { orders.seek = time; });
}

bool SourceThread::HasFailed() const {
    return work_->hasFailed;
}

/// False: the source has failed.
bool SourceThread::Work::Serve() {
    while (WaitForWork()) {
        const Orders orders = TakeOrders();
        if (orders.close)
            return true;
        if (orders.flush) {
            Tell([](Receiver& receiver) { receiver.OnFlush(); });
            continue;
        }
        // Seeking goes before reading, so a request that came with a seek is served from the new
        // place.
        if (orders.seek && !reader_->Seek(*orders.seek))
            return false;
        if (orders.request && !Deliver())
            return false;
    }
    return false;
}

/// False: the device is gone.
bool SourceThread::Work::WaitForWork() {
    // `poll` skips a negative descriptor, so a reader without an input wakes nothing here.
    pollfd events[] = {{wake_, POLLIN, 0}, {reader_->GetInput(), POLLIN | POLLPRI, 0}};
    if (poll(events, 2, -1) < 0)
        return true; // interrupted by a signal
    eventfd_t count = 0;
    if (events[0].revents)
        eventfd_read(wake_, &count);
    return !events[1].revents || reader_->Capture();
}

/// The request stays until it is served.
SourceThread::Work::Orders SourceThread::Work::TakeOrders() {
    const std::lock_guard lock(mutex_);
    const Orders orders = orders_;
    orders_.flush = false;
    orders_.seek.reset();
    return orders;
}

// The read runs without the lock. A close or flush that came meanwhile is still in the orders, so
// the sample is dropped and the next round carries that order out. On `Nothing` the request stays,
// and the next wake-up tries again.
bool SourceThread::Work::Deliver() {
    Sample sample;
    const FrameReader::Progress progress = reader_->Read(sample);
    if (progress != FrameReader::Progress::Sample)
        return progress == FrameReader::Progress::Nothing;
    {
        const std::lock_guard lock(mutex_);
        if (orders_.close || orders_.flush)
            return true;
        // Cleared before the receiver is called, or a new request made from within `OnSample`
        // would be lost.
        orders_.request = false;
    }
    Tell([&sample](Receiver& receiver) { receiver.OnSample(sample); });
    return true;
}

} // namespace Platform::Video
