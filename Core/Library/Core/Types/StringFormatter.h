#pragma once

#include "Core/Types/String.h"

#include <array>
#include <string>

namespace Core::Types {

/// Puts texts in the places {0} to {9} of a pattern. A place without an argument stays empty; any other brace
/// is an ordinary character.
///
///     StringFormatter(U"{0} of {1}").AppendArgument(name).AppendInteger(count).ToString()
///     Format(U"{0} of {1}", name, count)                                                   // the same
class StringFormatter {
public:
    explicit StringFormatter(String pattern) : pattern_(std::move(pattern)) {}

    /// The null String is an empty argument. An eleventh argument is ignored.
    StringFormatter& AppendArgument(const String& argument);
    /// 8-bit text: each byte is the character of the same value.
    StringFormatter& AppendCStringArgument(const char* argument);
    StringFormatter& AppendPrintfArgument(const char* format, ...) __attribute__((format(printf, 2, 3)));
    StringFormatter& AppendInteger(int64_t number);
    /// With a width: at least so many digits.
    StringFormatter& AppendNumber(uint64_t number, int width = -1);

    String ToString() const;

private:
    StringFormatter& Append(std::u32string argument);

    String pattern_;
    std::array<std::u32string, 10> arguments_;
    uint32_t count_ = 0;
};

/// Fills a pattern with texts and whole numbers.
template <typename... Arguments>
String Format(const String& pattern, const Arguments&... arguments) {
    StringFormatter formatter(pattern);
    [[maybe_unused]] const auto append = [&formatter](const auto& argument) {
        using T = std::decay_t<decltype(argument)>;
        if constexpr (std::is_integral_v<T> && std::is_signed_v<T>)
            formatter.AppendInteger(argument);
        else if constexpr (std::is_integral_v<T>)
            formatter.AppendNumber(argument);
        else
            formatter.AppendArgument(argument);
    };
    (append(arguments), ...);
    return formatter.ToString();
}

} // namespace Core::Types
