/*
 * Reads numbers, bytes and text at given offsets of a datagram that it doesn't own. The numbers
 * are put together from GetByte, so a field cut off by the end is padded with zeros. The spans and
 * texts go through GetBytes, which shortens them instead.
 */
#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <string_view>

namespace Communication::Providers {

/// The bytes of a datagram. What lies behind its end reads as 0, so a field needs no check of its own.
class Packet {
public:
    Packet(const uint8_t* data, uint32_t length) : bytes_(data, length) {}
    explicit Packet(std::span<const uint8_t> bytes) : bytes_(bytes) {}

    size_t GetLength() const { return bytes_.size(); }
    uint8_t GetByte(size_t offset) const { return offset < bytes_.size() ? bytes_[offset] : 0; }

    // Of a datagram with the single byte 0x12, this gives 0x1200 at offset 0, and GetLittle16
    // gives 0x0012.
    uint16_t GetBig16(size_t offset) const {
        return static_cast<uint16_t>(GetByte(offset) << 8 | GetByte(offset + 1));
    }
    uint32_t GetBig32(size_t offset) const {
        return static_cast<uint32_t>(GetBig16(offset)) << 16 | GetBig16(offset + 2);
    }
    uint16_t GetLittle16(size_t offset) const {
        return static_cast<uint16_t>(GetByte(offset) | GetByte(offset + 1) << 8);
    }
    uint32_t GetLittle32(size_t offset) const {
        return GetLittle16(offset) | static_cast<uint32_t>(GetLittle16(offset + 2)) << 16;
    }

    /// As many of them as there are.
    std::span<const uint8_t> GetBytes(size_t offset, size_t count) const {
        // With the offset limited first, the subtraction below can't wrap around; an offset behind
        // the end gives an empty span.
        offset = std::min(offset, bytes_.size());
        return bytes_.subspan(offset, std::min(count, bytes_.size() - offset));
    }

    /// Up to the first 0.
    std::string_view GetText(size_t offset, size_t count) const {
        // The view points into the datagram and has no 0 behind it. Without a 0 in the range, it
        // takes the whole range.
        const auto bytes = GetBytes(offset, count);
        return {reinterpret_cast<const char*>(bytes.data()),
                static_cast<size_t>(std::ranges::find(bytes, 0) - bytes.begin())};
    }

    bool Has(size_t offset, std::string_view text) const {
        const auto bytes = GetBytes(offset, text.size());
        // A text that reaches over the end never matches, as the lengths differ.
        return std::ranges::equal(bytes, text, [](uint8_t byte, char character) {
            return byte == static_cast<uint8_t>(character);
        });
    }

private:
    // The memory must outlive the packet and the views taken from it.
    std::span<const uint8_t> bytes_;
};

} // namespace Communication::Providers
