#include "Core/Windows/Controls/IntEditBoxFormatter.h"

#include <algorithm>
#include <limits>

namespace Core::Windows::Controls {

using Types::String;

LeadingInteger::LeadingInteger(const String& text) {
    const String trimmed = text.Trim();
    const std::u32string_view characters = trimmed.GetView();
    const bool isNegative = characters.starts_with(U'-');
    const size_t first = isNegative || characters.starts_with(U'+') ? 1 : 0;

    using Limits = std::numeric_limits<int32_t>;
    const int64_t largest = isNegative ? -int64_t{Limits::min()} : int64_t{Limits::max()};
    int64_t number = 0;
    size_t next = first;
    for (; next < characters.size() && characters[next] >= U'0' && characters[next] <= U'9'; ++next) {
        number = number * 10 + (characters[next] - U'0');
        isInRange = isInRange && number <= largest;
        number = std::min(number, largest);
    }
    value = static_cast<int32_t>(isNegative ? -number : number);
    isWhole = next > first && next == characters.size();
}

String IntEditBoxFormatter::GetAllowedCharacters() const {
    return minimum_ < 0 ? String(U"-0123456789") : String(U"0123456789");
}

bool IntEditBoxFormatter::Validate(const String& text) const {
    const LeadingInteger number(text);
    return number.isWhole && number.isInRange && number.value >= minimum_ && number.value <= maximum_;
}

} // namespace Core::Windows::Controls
