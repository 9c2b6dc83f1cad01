/*
 * Looks up short texts in a table by their hash, and decodes a text only when its place holds
 * another one.
 */
#include "Core/Types/RecentStrings.h"

namespace Core::Types {

namespace {

constexpr size_t Longest = 32;

/// Of ASCII texts alone: there a byte is a character.
bool IsSame(const String& string, std::string_view text) {
    const char32_t* character = string.GetCharacters();
    if (!character)
        return false;
    for (const char byte : text) {
        if (byte <= 0 || *character++ != static_cast<char32_t>(byte))
            return false;
    }
    return *character == 0;
}

} // namespace

String RecentStrings::FromUtf8(std::string_view text) {
    // Longer texts go past the table and leave its places alone.
    if (text.size() > Longest)
        return String::FromUtf8(text);
    uint32_t hash = 0;
    for (const char byte : text)
        hash = (hash ^ static_cast<uint8_t>(byte)) * 0x01000193;
    // The shift leaves the top 10 of 32 bits, an index from 0 to 1023.
    String& place = strings_[(hash * 0x9E3779B1) >> 22];
    if (!IsSame(place, text))
        place = String::FromUtf8(text);
    return place;
}

} // namespace Core::Types
