/*
 * Prepares texts with Hebrew or Arabic letters for drawing from left to right, with the help of
 * ICU. Both conversions hand their ICU call to Rewrite, which skips texts that don't need it and
 * does the way to UTF-16 and back.
 */
#include "Core/VisualText.h"

#include "Core/Utf16Text.h"

#include <algorithm>
#include <memory>
#include <vector>

#include <unicode/ubidi.h>
#include <unicode/uchar.h>
#include <unicode/ushape.h>

namespace Core {
namespace {

using Types::String;

constexpr char32_t FirstRightToLeft = 0x0590; ///< Hebrew; nearly all texts are done here
constexpr char32_t MaxCodePoint = 0x10FFFF;

bool IsRightToLeft(char32_t character) {
    // The comparison spares most characters the lookup in ICU; values above the last code point
    // are no characters to ask about.
    if (character < FirstRightToLeft || character > MaxCodePoint)
        return false;
    const UCharDirection direction = u_charDirection(static_cast<UChar32>(character));
    return direction == U_RIGHT_TO_LEFT || direction == U_RIGHT_TO_LEFT_ARABIC;
}

/// What the function makes of the text in UTF-16, which never gets longer; the text itself when it fails.
template <typename Function>
String Rewrite(const String& text, const Function& function) {
    if (!HasRightToLeft(text))
        return text;
    Utf16Text source;
    source.Set(text);
    const auto length = static_cast<int32_t>(source.units.GetCount());
    std::vector<char16_t> result(source.units.GetCount());
    UErrorCode error = U_ZERO_ERROR;
    const int32_t count = function(source.units.GetData(), length, result.data(), error);
    // A result that fills the buffer leaves no room for a terminating null. ICU reports that as a
    // warning, which U_FAILURE doesn't count.
    return U_FAILURE(error) ? text : String::FromUtf16(result.data(), count);
}

} // namespace

bool HasRightToLeft(const String& text) {
    return std::ranges::any_of(text.GetView(), IsRightToLeft);
}

String JoinLetters(const String& text) {
    // Without a flag for the direction ICU expects the logical order, so letters must be joined
    // before GetVisualOrder rearranges them.
    constexpr uint32_t Options = U_SHAPE_LETTERS_SHAPE | U_SHAPE_LENGTH_GROW_SHRINK;
    return Rewrite(text, [](const char16_t* source, int32_t length, char16_t* result, UErrorCode& error) {
        return u_shapeArabic(source, length, result, length, Options, &error);
    });
}

String GetVisualOrder(const String& text) {
    constexpr uint16_t Options = UBIDI_DO_MIRRORING | UBIDI_KEEP_BASE_COMBINING | UBIDI_REMOVE_BIDI_CONTROLS;
    return Rewrite(text, [](const char16_t* source, int32_t length, char16_t* result, UErrorCode& error) {
        // ICU calls do nothing once error holds a failure, so the single check in Rewrite covers
        // all three.
        const std::unique_ptr<UBiDi, decltype(&ubidi_close)> order(ubidi_openSized(length, 0, &error),
                                                                   ubidi_close);
        // The first letter with a direction decides that of the whole text; without one it runs
        // from left to right.
        ubidi_setPara(order.get(), source, length, UBIDI_DEFAULT_LTR, nullptr, &error);
        return ubidi_writeReordered(order.get(), result, length, Options, &error);
    });
}

} // namespace Core
