#include "Platform/Video/SourceThread.h"

#include "Platform/Threads.h"

#include <system_error>

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

namespace Platform::Video {

SourceThread::SourceThread(std::unique_ptr<FrameReader> reader, Receiver& receiver)
    : reader_(std::move(reader)), receiver_(receiver), wake_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {
    try {
        thread_ = std::thread([this] { Run(); });
    } catch (const std::system_error&) { // no more threads
        hasFailed_ = true;
    }
}

SourceThread::~SourceThread() {
    reader_->Interrupt();
    Order([](Orders& orders) { orders.close = true; });
    if (thread_.joinable())
        thread_.join();
    if (wake_ >= 0)
        close(wake_);
}

void SourceThread::Request() {
    Order([](Orders& orders) { orders.request = true; });
}

void SourceThread::Flush() {
    Order([](Orders& orders) {
        orders.flush = true;
        orders.request = false;
        orders.seek.reset();
    });
}

void SourceThread::Seek(int64_t time) {
    Order([time](Orders& orders) { orders.seek = time; });
}

template <typename Change>
void SourceThread::Order(Change change) {
    {
        const std::lock_guard lock(mutex_);
        change(orders_);
    }
    eventfd_write(wake_, 1);
}

void SourceThread::Run() {
    SetThreadName("Video");
    hasFailed_ = wake_ < 0 || !reader_->Open() || !Serve();
}

/// False: the source has failed.
bool SourceThread::Serve() {
    while (WaitForWork()) {
        const Orders orders = TakeOrders();
        if (orders.close)
            return true;
        if (orders.flush) {
            receiver_.OnFlush();
            continue;
        }
        if (orders.seek && !reader_->Seek(*orders.seek))
            return false;
        if (orders.request && !Deliver())
            return false;
    }
    return false;
}

/// False: the device is gone.
bool SourceThread::WaitForWork() {
    pollfd events[] = {{wake_, POLLIN, 0}, {reader_->GetInput(), POLLIN | POLLPRI, 0}};
    if (poll(events, 2, -1) < 0)
        return true; // interrupted by a signal
    eventfd_t count = 0;
    if (events[0].revents)
        eventfd_read(wake_, &count);
    return !events[1].revents || reader_->Capture();
}

/// The request stays until it is served.
SourceThread::Orders SourceThread::TakeOrders() {
    const std::lock_guard lock(mutex_);
    const Orders orders = orders_;
    orders_.flush = false;
    orders_.seek.reset();
    return orders;
}

bool SourceThread::Deliver() {
    Sample sample;
    const FrameReader::Progress progress = reader_->Read(sample);
    if (progress != FrameReader::Progress::Sample)
        return progress == FrameReader::Progress::Nothing;
    {
        const std::lock_guard lock(mutex_);
        if (orders_.close || orders_.flush)
            return true;
        orders_.request = false;
    }
    receiver_.OnSample(sample);
    return true;
}

} // namespace Platform::Video
