#pragma once

#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/String.h"

#include <cstdint>

namespace Core {

/// A text as ICU takes it, with the way back to its characters. Nothing is validated: lone surrogates pass.
struct Utf16Text {
    void Set(const Types::String& text);
    /// Where the character begins in the units.
    uint32_t FindUnit(uint32_t character) const;

    Types::Collections::ValBuffer<char16_t> units;
    /// For each unit the index of its character; and at the end, the number of characters.
    Types::Collections::ValBuffer<uint32_t> index;
};

} // namespace Core
