#pragma once

#include <cstdint>
#include <span>

/// The asset pack: pictures, fonts, shaders, models and texts that travel inside the executable.
///
///   item ... | entry ... | u32 size of all entries | u32 magic | 4 bytes without a meaning
///
/// An entry is
///
///   name | 0 | u32 offset | u32 size
///
/// Integers are little-endian, offsets count from the start of the pack, and items begin at multiples of 16.
namespace Core::Resource {

constexpr uint32_t PackMagic = 0x1CEDB10B;

struct Item {
    uint32_t size = 0;
    const uint8_t* data = nullptr;

    std::span<const uint8_t> Bytes() const { return {data, size}; }
};

/// Indexes the pack, which must outlive the index; nothing of it is copied. Tests that need items call it
/// with Assets::Pack(). False when the pack is damaged: the caller then ends with the assertion
/// "initialized".
bool Initialize(std::span<const uint8_t> pack);

/// The item of exactly this name, for instance "Texts/English.tvl", or null. Any thread may ask.
const Item* Find(const char* name);

void Shutdown();

} // namespace Core::Resource
