#pragma once

#include <array>
#include <cstdint>

namespace Platform::Gx {

/// Memory that the processor writes and the device reads while both run: parameters, matrices, vertices of a
/// single draw. It is used in a circle, in parts; before a part is written again, the ring waits until the
/// device has read it.
///
/// What was written stays good for draws until two more parts have been filled. IsAlive tells.
class RingBuffer {
public:
    struct Range {
        uint64_t position = 0; ///< counts on for ever; 0 is no range
        uint32_t offset = 0;   ///< in the buffer
        uint32_t size = 0;
        uint8_t* data = nullptr;
    };

    explicit RingBuffer(uint32_t alignment);
    ~RingBuffer();
    RingBuffer(const RingBuffer&) = delete;
    RingBuffer& operator=(const RingBuffer&) = delete;

    /// At most PartSize bytes; what one draw needs together stays below that too.
    Range Allocate(uint32_t size);
    /// Copies the bytes; the rest up to `size` is zero.
    Range Write(const void* data, uint32_t bytes, uint32_t size);
    bool IsAlive(const Range& range) const {
        return range.position != 0 && range.position / PartSize + 2 >= position_ / PartSize;
    }
    uint32_t GetName() const { return name_; }

    static constexpr uint32_t PartSize = 4 * 1024 * 1024;

private:
    void EnterNextPart();

    static constexpr uint32_t Parts = 8;

    const uint32_t alignment_;
    uint32_t name_ = 0;
    uint8_t* memory_ = nullptr;
    uint64_t position_ = PartSize;      ///< the first round starts in part 1, so that no range has position 0
    std::array<void*, Parts> fences_{}; ///< set when the part was entered
};

} // namespace Platform::Gx
