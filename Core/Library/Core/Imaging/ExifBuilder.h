#pragma once

#include "Core/Types/Collections/ValBuffer.h"

#include <array>
#include <cstdint>
#include <utility>
#include <vector>

namespace Core::Imaging {

/// Makes the Exif block of a JPEG file:
///
///   "Exif" 0 0 | "II" | u16 42 | u32 8 | first directory | Exif directory | second directory | FF D8 FF D9
///
/// Offsets in it count from "II". A directory is
///
///   u16 count | { u16 tag | u16 type | u32 count | value or offset } ... | u32 next directory | value ...
///
/// where values of up to 4 bytes stand in their entry, and longer ones behind the entries.
class ExifBuilder {
public:
    enum class Directory { First, Exif, Second };
    enum Type : uint16_t { Short = 3, Long = 4 };
    using Bytes = Types::Collections::ValBuffer<uint8_t>;

    struct Entry {
        uint16_t tag = 0;
        uint16_t type = 0;
        uint32_t count = 0;
        Bytes value; ///< as in the file, little-endian
    };

    /// The block keeps the order in which entries are added.
    void AddEntry(Directory directory, Entry entry) {
        directories_[static_cast<size_t>(directory)].push_back(std::move(entry));
    }

    Bytes Build() const;

private:
    std::array<std::vector<Entry>, 3> directories_;
};

} // namespace Core::Imaging
