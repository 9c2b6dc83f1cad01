#include "Platform/SystemFonts.h"

#include <memory>

#include <fontconfig/fontconfig.h>

namespace Platform {
namespace {

using Pattern = std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)>;
using FontSet = std::unique_ptr<FcFontSet, decltype(&FcFontSetDestroy)>;

std::string GetText(const FcPattern* font, const char* property) {
    FcChar8* text = nullptr;
    return FcPatternGetString(font, property, 0, &text) == FcResultMatch ? reinterpret_cast<char*>(text) : "";
}

bool IsTrue(const FcPattern* font, const char* property) {
    FcBool value = FcFalse;
    return FcPatternGetBool(font, property, 0, &value) == FcResultMatch && value == FcTrue;
}

} // namespace

std::vector<SystemFont> FindSystemFonts(bool bold) {
    const Pattern wanted(FcPatternBuild(nullptr, FC_FAMILY, FcTypeString, "sans-serif", FC_WEIGHT,
                                        FcTypeInteger, bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR, FC_SCALABLE,
                                        FcTypeBool, FcTrue, FC_COLOR, FcTypeBool, FcFalse, nullptr),
                         FcPatternDestroy);
    FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
    FcDefaultSubstitute(wanted.get());
    FcResult result = FcResultNoMatch;
    const FontSet sorted(FcFontSort(nullptr, wanted.get(), FcTrue, nullptr, &result), FcFontSetDestroy);

    std::vector<SystemFont> fonts;
    for (int i = 0; sorted && i < sorted->nfont; ++i) {
        const FcPattern* const font = sorted->fonts[i];
        if (IsTrue(font, FC_SCALABLE) && !IsTrue(font, FC_COLOR))
            fonts.push_back({GetText(font, FC_FILE), GetText(font, FC_FAMILY)});
    }
    return fonts;
}

} // namespace Platform
