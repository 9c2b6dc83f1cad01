#include "Core/TextBoundaries.h"

#include <unicode/locid.h>
#include <unicode/ubrk.h>

namespace Core {

static icu::Locale GetLocale(const LanguageTag& tag) {
    const bool isCountry = tag.region[0] && !tag.region[2]; // rather than a number for a part of the world
    return icu::Locale(tag.language.data(), isCountry ? tag.region.data() : nullptr, tag.variants[0].data());
}

TextBoundaries::TextBoundaries(const LanguageTag& language, const Types::String& text) {
    text_.Set(text);
    UErrorCode error = U_ZERO_ERROR;
    iterator_.reset(ubrk_open(UBRK_CHARACTER, GetLocale(language).getName(), text_.units.GetData(),
                              static_cast<int32_t>(text_.units.GetCount()), &error));
}

uint32_t TextBoundaries::GetNext(uint32_t index) const {
    return Find(ubrk_following, index);
}

uint32_t TextBoundaries::GetPrevious(uint32_t index) const {
    return Find(ubrk_preceding, index);
}

uint32_t TextBoundaries::Find(int32_t (*find)(UBreakIterator*, int32_t), uint32_t index) const {
    const int32_t unit =
        iterator_ ? find(iterator_.get(), static_cast<int32_t>(text_.FindUnit(index))) : UBRK_DONE;
    return unit == UBRK_DONE ? index : text_.index[static_cast<uint32_t>(unit)];
}

void TextBoundaries::Deleter::operator()(UBreakIterator* iterator) const {
    ubrk_close(iterator);
}

} // namespace Core
