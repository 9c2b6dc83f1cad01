/*
 * Collects small writes in a buffer and hands it to WriteToSink when it is full; what doesn't fill
 * it waits for Flush. Once `failed_` is set, further writes are dropped.
 */
#include "Core/IO/BufferedStreamWriter.h"

#include <algorithm>
#include <cstring>

namespace Core::IO {

BufferedStreamWriter::BufferedStreamWriter(uint32_t capacity)
    : buffer_(new uint8_t[capacity]), capacity_(capacity) {}

void BufferedStreamWriter::Write(const void* data, uint32_t size) {
    const auto* next = static_cast<const uint8_t*>(data);
    while (size > 0 && !failed_) {
        // With a capacity of 100, 30 bytes waiting and 250 to write, 70 fill the buffer and go out
        // with it, then the other 180 go straight to the sink. Requiring an empty buffer keeps the
        // bytes in order.
        if (fill_ == 0 && size >= capacity_) {
            failed_ = !WriteToSink(next, size);
            position_ += failed_ ? 0 : size;
            return;
        }
        const uint32_t count = std::min(size, capacity_ - fill_);
        std::memcpy(buffer_.get() + fill_, next, count);
        next += count;
        size -= count;
        fill_ += count;
        position_ += count;
        if (fill_ == capacity_)
            Flush();
    }
}

void BufferedStreamWriter::Flush() {
    if (failed_ || fill_ == 0)
        return;
    failed_ = !WriteToSink(buffer_.get(), fill_);
    // Emptied after a failure, too, so these bytes aren't tried again.
    fill_ = 0;
}

} // namespace Core::IO
