/*
 * Parses with wcstoll, which demands that wchar_t is as wide as char32_t; a null String is
 * answered beforehand.
 */
#include "Interoperability/Integer.h"

#include <cwchar>

namespace Interoperability {

int64_t ParseInteger(const Core::Types::String& text) {
    static_assert(sizeof(wchar_t) == sizeof(char32_t));
    return text.IsNull() ? 0
                         : std::wcstoll(reinterpret_cast<const wchar_t*>(text.GetCharacters()), nullptr, 10);
}

} // namespace Interoperability
