/*
 * Answers questions about the user's locale with ICU's data. Each getter takes the locale's name
 * from the POSIX category that governs its subject, so the answers may come from different
 * locales. Where the name is empty or ICU reports an error, a fixed default takes the place of the
 * result.
 */
#include "Core/Locale.h"

#include "Platform/Machine.h"

#include <array>
#include <memory>
#include <string>

#include <unicode/uloc.h>
#include <unicode/ulocdata.h>
#include <unicode/unum.h>

namespace Core {
namespace {

using Types::String;

/// ICU's name of the locale; empty for none, C and POSIX. The encoding behind a "." plays no part.
std::string GetLocale(const char* category) {
    std::string name = Platform::GetLocaleName(category);
    // Without a ".", find gives npos, at which erase would throw; the minimum makes it erase
    // nothing instead. "de_DE.UTF-8" becomes "de_DE".
    name.erase(std::min(name.find('.'), name.size()));
    return name == "C" || name == "POSIX" ? "" : name;
}

String GetMeasurementSystem() {
    const std::string locale = GetLocale("LC_MEASUREMENT");
    UErrorCode error = U_ZERO_ERROR;
    const bool american = !locale.empty() && ulocdata_getMeasurementSystem(locale.c_str(), &error) == UMS_US;
    // Whatever ICU returned counts only if the call succeeded. Its separate value for the British
    // system ends up as metric here.
    return american && U_SUCCESS(error) ? String(U"1") : String(U"0");
}

String GetDecimalSeparator() {
    const std::string locale = GetLocale("LC_NUMERIC");
    if (locale.empty())
        return U".";
    UErrorCode error = U_ZERO_ERROR;
    // The pointer closes the format on every way out, and leaves a null one from a failed opening
    // alone.
    const std::unique_ptr<UNumberFormat, void (*)(UNumberFormat*)> format(
        unum_open(UNUM_DECIMAL, nullptr, 0, locale.c_str(), nullptr, &error), unum_close);
    std::array<char16_t, 16> symbol{};
    if (U_SUCCESS(error))
        unum_getSymbol(format.get(), UNUM_DECIMAL_SEPARATOR_SYMBOL, symbol.data(), symbol.size(), &error);
    // The error code is shared by both calls, so a failure of either leads to the default.
    return U_SUCCESS(error) && symbol[0] ? String::FromUtf16(symbol.data()) : String(U".");
}

String GetLanguage() {
    const std::string locale = GetLocale("LC_MESSAGES");
    std::array<char, ULOC_LANG_CAPACITY> language{};
    UErrorCode error = U_ZERO_ERROR;
    uloc_getLanguage(locale.c_str(), language.data(), language.size(), &error);
    return !locale.empty() && U_SUCCESS(error) && language[0] ? String::FromUtf8(language.data())
                                                              : String(U"en");
}

} // namespace

String GetLocaleInfoString(LocaleInformation information) {
    switch (information) {
    case LocaleInformation::MeasurementSystem:
        return GetMeasurementSystem();
    case LocaleInformation::DecimalSeparator:
        return GetDecimalSeparator();
    case LocaleInformation::Language:
        return GetLanguage();
    }
    return {};
}

} // namespace Core
