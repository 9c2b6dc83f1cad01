#include "Core/Networking/IPv4Address.h"

#include "Core/Types/StringFormatter.h"

#include <string_view>

namespace Core::Networking {

namespace {

/// The number at the beginning, in the way of the C library; 256 stands for all that don't fit a byte.
uint32_t ParsePart(std::u32string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(U" \t\n\v\f\r"), text.size()));
    const bool negative = text.starts_with(U'-');
    if (negative || text.starts_with(U'+'))
        text.remove_prefix(1);
    uint32_t number = 0;
    for (; !text.empty() && text[0] >= U'0' && text[0] <= U'9'; text.remove_prefix(1))
        number = std::min(number * 10 + (text[0] - U'0'), 256u);
    return negative && number > 0 ? 256 : number;
}

} // namespace

Types::String FormatIPv4Address(uint32_t address) {
    return Types::Format(U"{0}.{1}.{2}.{3}", address >> 24, address >> 16 & 255, address >> 8 & 255,
                         address & 255);
}

bool ParseIPv4Address(const Types::String& text, uint32_t& address) {
    std::u32string_view rest = text.GetView();
    uint32_t result = 0;
    int parts = 0;
    while (!rest.empty()) {
        const size_t length = std::min(rest.find(U'.'), rest.size());
        if (length > 0) {
            const uint32_t part = ParsePart(rest.substr(0, length));
            if (part > 255 || ++parts > 4)
                return false;
            result = result << 8 | part;
        }
        rest.remove_prefix(std::min(length + 1, rest.size()));
    }
    if (parts != 4)
        return false;
    address = result;
    return true;
}

} // namespace Core::Networking
