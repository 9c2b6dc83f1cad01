/*
 * Keeps a block from realloc of which `length_` bytes out of `capacity_` are in use; the length
 * must never exceed the capacity, as Reserve subtracts the two. Append and Resize get their memory
 * before they touch the length, so a failure leaves the content as it was.
 */
#include "Core/IO/Buffer.h"

#include "Core/FailAssertion.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace Core::IO {

bool Buffer::Append(const void* data, uint32_t size) {
    if (!Reserve(size))
        return false;
    if (size > 0)
        std::memcpy(data_.get() + length_, data, size);
    length_ += size;
    return true;
}

bool Buffer::Reserve(uint32_t dataSize) {
    if (capacity_ - length_ >= dataSize)
        return true;
    // The first block is rounded up only when small: 5 gives 8, 12 gives 16, 40 gives 40.
    if (!data_)
        return Reallocate(dataSize < 8 ? 8 : dataSize < 16 ? 16 : dataSize);
    const uint32_t maxDataSize = UINT32_MAX - length_;
    CORE_ASSERT(dataSize < maxDataSize);
    const uint32_t doubled = capacity_ >= 0x80000000 ? UINT32_MAX : capacity_ * 2;
    // With a capacity of 16, 10 bytes in use and 30 more asked, this is max(32, 40) = 40.
    return Reallocate(std::max(doubled, length_ + dataSize));
}

bool Buffer::Resize(uint32_t length) {
    if (length > capacity_ && !Reallocate(length))
        return false;
    length_ = length;
    return true;
}

// `size` must be at most the length, or the subtraction wraps around.
void Buffer::RemoveFront(uint32_t size) {
    length_ -= size;
    if (length_ > 0)
        std::memmove(data_.get(), data_.get() + size, length_);
}

bool Buffer::Reallocate(uint32_t capacity) {
    // When realloc fails, the old block is still valid and `data_` still owns it.
    void* const data = std::realloc(data_.get(), capacity);
    if (!data)
        return false;
    static_cast<void>(data_.release()); // realloc has taken it.
    data_.reset(static_cast<uint8_t*>(data));
    capacity_ = capacity;
    return true;
}

void Buffer::Swap(Buffer& other) noexcept {
    std::swap(data_, other.data_);
    std::swap(capacity_, other.capacity_);
    std::swap(length_, other.length_);
}

} // namespace Core::IO
