/*
 * Converts between an IPv4 address number and its dotted text; parsing writes the caller's address
 * only after exactly four parts have passed, so a failure leaves it alone.
 */
#include "Core/Networking/IPv4Address.h"

#include "Core/Types/StringFormatter.h"

#include <string_view>

namespace Core::Networking {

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
            const int64_t part = Types::String::ParseInteger(rest.substr(0, length));
            if (part < 0 || part > 255 || ++parts > 4)
                return false;
            result = result << 8 | static_cast<uint32_t>(part);
        }
        rest.remove_prefix(std::min(length + 1, rest.size()));
    }
    if (parts != 4)
        return false;
    address = result;
    return true;
}

} // namespace Core::Networking
