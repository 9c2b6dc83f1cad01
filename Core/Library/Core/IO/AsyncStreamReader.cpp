/*
 * Fills a ring of eight buffers on a worker thread while the consumer copies out of them. Two
 * running counts decide who may touch a buffer: the worker fills number n once n is below
 * `returned_` + 8, and the consumer reads it once `filled_` is above n. Both counts change only
 * under the mutex, while filling and copying go on without it. An empty buffer marks the end, and
 * the worker stops after it.
 */
#include "Core/IO/AsyncStreamReader.h"

#include "Core/Thread.h"

#include <algorithm>
#include <cstring>

namespace Core::IO {

namespace {
constexpr uint32_t AheadSize = 256 * 1024;
}

class AsyncStreamReader::Worker : public Thread {
public:
    explicit Worker(AsyncStreamReader& reader) : Thread(U"AsyncWorkerThread"), reader_(reader) {}
    ~Worker() override { Join(); }

protected:
    void Run() override { reader_.ReadAhead(); }

private:
    AsyncStreamReader& reader_;
};

AsyncStreamReader::AsyncStreamReader(StreamReader& source)
    : BufferedStreamReader(8 * 1024), source_(source), worker_(new Worker(*this)) {
    for (Buffer& buffer : buffers_)
        buffer.data.reset(new uint8_t[AheadSize]);
    if (worker_->Start())
        return;
    // Without a worker nobody raises `filled_`, so `ended_` keeps FetchBuffer from waiting
    // forever.
    ended_ = true;
    Fail();
}

AsyncStreamReader::~AsyncStreamReader() {
    {
        const std::lock_guard lock(mutex_);
        stop_ = true;
    }
    changed_.notify_all();
    // The worker looks at `stop_` only between buffers, so this waits for a read of the source
    // that is under way.
    worker_->Join();
}

void AsyncStreamReader::ReadAhead() {
    for (uint64_t number = 0;; ++number) {
        std::unique_lock lock(mutex_);
        // With nothing returned yet, numbers 0 to 7 are filled and number 8 waits; once
        // `returned_` is 1, it goes into buffer 0.
        changed_.wait(lock, [&] { return stop_ || number < returned_ + buffers_.size(); });
        if (stop_)
            return;
        lock.unlock();
        Buffer& buffer = buffers_[number % buffers_.size()];
        Fill(buffer);
        const bool isLast = buffer.count == 0;
        lock.lock();
        ++filled_;
        changed_.notify_all();
        if (isLast)
            return;
    }
}

void AsyncStreamReader::Fill(Buffer& buffer) {
    buffer.count = source_.ReadSome(buffer.data.get(), AheadSize);
    buffer.hasFailed = source_.IsFailed();
    // Turns the failed buffer into the end mark, which also ends ReadAhead.
    if (buffer.hasFailed)
        buffer.count = 0;
}

uint32_t AsyncStreamReader::ReadFromSource(void* destination, uint32_t size) {
    auto* next = static_cast<uint8_t*>(destination);
    uint32_t total = 0;
    while (total < size && (current_ || FetchBuffer())) {
        const uint32_t count = std::min(size - total, current_->count - offset_);
        std::memcpy(next + total, current_->data.get() + offset_, count);
        total += count;
        offset_ += count;
        if (offset_ == current_->count)
            ReturnBuffer();
    }
    return total;
}

/// False at the end of the data.
bool AsyncStreamReader::FetchBuffer() {
    if (ended_)
        return false;
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [&] { return filled_ > returned_; });
    Buffer& buffer = buffers_[returned_ % buffers_.size()];
    ended_ = buffer.count == 0;
    sourceFailed_ = buffer.hasFailed;
    if (ended_)
        return false;
    current_ = &buffer;
    offset_ = 0;
    return true;
}

void AsyncStreamReader::ReturnBuffer() {
    current_ = nullptr;
    {
        const std::lock_guard lock(mutex_);
        // From here on the worker may overwrite the buffer, so `current_` is cleared before.
        ++returned_;
    }
    changed_.notify_all();
}

} // namespace Core::IO
