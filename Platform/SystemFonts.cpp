#include "Platform/SystemFonts.h"

#include <memory>

#include <fontconfig/fontconfig.h>

namespace Platform {
namespace {

using Pattern = std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)>;
using FontSet = std::unique_ptr<FcFontSet, decltype(&FcFontSetDestroy)>;
using Languages = std::unique_ptr<FcLangSet, decltype(&FcLangSetDestroy)>;

std::string GetText(const FcPattern* font, const char* property) {
    FcChar8* text = nullptr;
    return FcPatternGetString(font, property, 0, &text) == FcResultMatch ? reinterpret_cast<char*>(text) : "";
}

bool IsTrue(const FcPattern* font, const char* property) {
    FcBool value = FcFalse;
    return FcPatternGetBool(font, property, 0, &value) == FcResultMatch && value == FcTrue;
}

/// Tells of one font after the other whether it can write a language that none before it could.
class NewLanguages {
public:
    bool operator()(const FcPattern* font) {
        FcLangSet* languages = nullptr;
        if (FcPatternGetLangSet(font, FC_LANG, 0, &languages) != FcResultMatch ||
            FcLangSetContains(known_.get(), languages))
            return false;
        known_.reset(FcLangSetUnion(known_.get(), languages));
        return true;
    }

private:
    Languages known_{FcLangSetCreate(), FcLangSetDestroy};
};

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
    std::vector<SystemFont> others;
    NewLanguages addsLanguage;
    for (int i = 0; sorted && i < sorted->nfont; ++i) {
        const FcPattern* const font = sorted->fonts[i];
        if (IsTrue(font, FC_SCALABLE) && !IsTrue(font, FC_COLOR))
            (addsLanguage(font) ? fonts : others)
                .push_back({GetText(font, FC_FILE), GetText(font, FC_FAMILY)});
    }
    fonts.insert(fonts.end(), others.begin(), others.end());
    return fonts;
}

} // namespace Platform
