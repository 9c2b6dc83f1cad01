#include "Core/Windows/Controls/IntEditBoxFormatter.h"

#include <algorithm>
#include <limits>

namespace Core::Windows::Controls {

using Types::String;

LeadingInteger::LeadingInteger(const String& text) {
    using Limits = std::numeric_limits<int32_t>;
    const String trimmed = text.Trim();
    size_t end = 0;
    const int64_t number = String::ParseInteger(trimmed.GetView(), &end);
    value = static_cast<int32_t>(std::clamp<int64_t>(number, Limits::min(), Limits::max()));
    isInRange = value == number;
    isWhole = end != 0 && end == trimmed.GetLength();
}

String IntEditBoxFormatter::GetAllowedCharacters() const {
    return minimum_ < 0 ? String(U"-0123456789") : String(U"0123456789");
}

bool IntEditBoxFormatter::Validate(const String& text) const {
    const LeadingInteger number(text);
    return number.isWhole && number.isInRange && number.value >= minimum_ && number.value <= maximum_;
}

} // namespace Core::Windows::Controls
