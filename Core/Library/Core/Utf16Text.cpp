/*
 * Splits a text into UTF-16 units and notes the character of each, so that positions can be
 * translated both ways.
 */
#include "Core/Utf16Text.h"

#include <algorithm>

namespace Core {

void Utf16Text::Set(const Types::String& text) {
    const std::u32string_view characters = text.GetView();
    units.Clear();
    index.Clear();
    units.Reserve(static_cast<uint32_t>(characters.size()));
    index.Reserve(static_cast<uint32_t>(characters.size()) + 1);
    uint32_t next = 0;
    for (const char32_t character : characters) {
        if (character > 0xFFFF) {
            // U+1F600 becomes 0xD83D and 0xDE00. Both units get the same index.
            units.Add(static_cast<char16_t>(0xD800 | ((character - 0x10000) >> 10 & 0x3FF)));
            units.Add(static_cast<char16_t>(0xDC00 | (character & 0x3FF)));
            index.Add(next);
        } else {
            units.Add(static_cast<char16_t>(character));
        }
        index.Add(next++);
    }
    index.Add(next);
}

uint32_t Utf16Text::FindUnit(uint32_t character) const {
    // The index never descends, so a binary search finds the first unit of a pair. A character
    // beyond the end gives the number of units.
    const auto* const found = std::ranges::lower_bound(index, character);
    return std::min(static_cast<uint32_t>(found - index.begin()), units.GetCount());
}

} // namespace Core
