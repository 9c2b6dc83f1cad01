#include "Core/Types/StringFormatter.h"

#include <cinttypes>
#include <cstdarg>
#include <cstdio>

namespace Core::Types {

namespace {

std::u32string Widen(std::string_view text) {
    std::u32string result(text.size(), U'\0');
    std::ranges::transform(text, result.begin(), [](char byte) { return static_cast<uint8_t>(byte); });
    return result;
}

} // namespace

StringFormatter& StringFormatter::Append(std::u32string argument) {
    if (count_ < arguments_.size())
        arguments_[count_++] = std::move(argument);
    return *this;
}

StringFormatter& StringFormatter::AppendArgument(const String& argument) {
    return Append(std::u32string(argument.GetView()));
}

StringFormatter& StringFormatter::AppendCStringArgument(const char* argument) {
    return Append(Widen(argument ? argument : ""));
}

StringFormatter& StringFormatter::AppendPrintfArgument(const char* format, ...) {
    va_list values, again;
    va_start(values, format);
    va_copy(again, values);
    const int length = std::vsnprintf(nullptr, 0, format, values);
    std::string text(length > 0 ? static_cast<size_t>(length) + 1 : 0, '\0');
    if (!text.empty()) {
        std::vsnprintf(text.data(), text.size(), format, again);
        text.pop_back();
    }
    va_end(again);
    va_end(values);
    return Append(Widen(text));
}

StringFormatter& StringFormatter::AppendInteger(int64_t number) {
    return AppendPrintfArgument("%" PRId64, number);
}

StringFormatter& StringFormatter::AppendNumber(uint64_t number, int width) {
    return AppendPrintfArgument("%.*" PRIu64, width, number); // A negative width counts as none.
}

String StringFormatter::ToString() const {
    const std::u32string_view pattern = pattern_.GetView();
    std::u32string result;
    result.reserve(pattern.size());
    for (size_t i = 0; i < pattern.size(); ++i) {
        const std::u32string_view place = pattern.substr(i, 3);
        if (place.size() == 3 && place[0] == U'{' && place[2] == U'}' && place[1] >= U'0' &&
            place[1] <= U'9') {
            result += arguments_[place[1] - U'0'];
            i += 2;
        } else {
            result += pattern[i];
        }
    }
    return String::FromUtf32(result.c_str());
}

} // namespace Core::Types
