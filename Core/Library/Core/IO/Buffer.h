#pragma once

#include "Core/Types/String.h"

#include <cstdint>

namespace Core::IO {

/// A growable block of bytes: what a memory writer fills, and what a socket has received.
class Buffer {
public:
    Buffer() = default;
    Buffer(Buffer&& other) noexcept { Swap(other); }
    Buffer& operator=(Buffer&& other) noexcept {
        Buffer(std::move(other)).Swap(*this);
        return *this;
    }

    /// Copies the bytes to the end. False, and nothing changed, when there is no memory; so with the next
    /// two.
    bool Append(const void* data, uint32_t size);
    /// Room for so many more bytes.
    bool Reserve(uint32_t dataSize);
    /// The content is kept; what is new is undefined.
    bool Resize(uint32_t length);
    /// The rest moves down.
    void RemoveFront(uint32_t size);
    /// Gives the memory back, too.
    void Clear() { *this = Buffer(); }

    uint8_t* GetData() { return data_.get(); }
    const uint8_t* GetData() const { return data_.get(); }
    uint32_t GetLength() const { return length_; }
    uint32_t GetCapacity() const { return capacity_; }

private:
    bool Reallocate(uint32_t capacity);
    void Swap(Buffer& other) noexcept;

    OwnedBuffer<uint8_t> data_;
    uint32_t capacity_ = 0;
    uint32_t length_ = 0;
};

} // namespace Core::IO
