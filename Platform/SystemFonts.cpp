/*
 * Takes fontconfig's fallback list for sans-serif text and regroups it by what each font adds.
 * FindSystemFonts walks the list in order of preference and asks KnownText about one font after
 * the other; the answers depend on the fonts asked about before, so the order matters. Three lists
 * collect the results and are joined at the end. What fontconfig creates is held by smart pointers
 * with its own destroy functions, while what is read out of a pattern still belongs to the
 * pattern.
 */
#include "Platform/SystemFonts.h"

#include <memory>
#include <set>
#include <string>
#include <utility>

#include <fontconfig/fontconfig.h>

namespace Platform {
namespace {

using Pattern = std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)>;
using FontSet = std::unique_ptr<FcFontSet, decltype(&FcFontSetDestroy)>;

// The text is copied, so it outlives the font set. A missing property gives an empty string.
std::string GetText(const FcPattern* font, const char* property) {
    FcChar8* text = nullptr;
    return FcPatternGetString(font, property, 0, &text) == FcResultMatch ? reinterpret_cast<char*>(text) : "";
}

bool IsTrue(const FcPattern* font, const char* property) {
    FcBool value = FcFalse;
    return FcPatternGetBool(font, property, 0, &value) == FcResultMatch && value == FcTrue;
}

/// Tells of one font after the other what it adds to those before it.
class KnownText {
public:
    /// A language that none before it could write. Each counts by itself: fontconfig's own comparison takes
    /// the Punjabi of Pakistan for that of India, which has other letters.
    bool AddLanguages(const FcPattern* font) {
        FcLangSet* languages = nullptr;
        if (FcPatternGetLangSet(font, FC_LANG, 0, &languages) != FcResultMatch)
            return false;
        const Names names(FcLangSetGetLangs(languages), FcStrSetDestroy);
        const std::unique_ptr<FcStrList, decltype(&FcStrListDone)> list(FcStrListCreate(names.get()),
                                                                        FcStrListDone);
        bool isNew = false;
        // Inserting goes on after the first new language, or a later font would get credit for the
        // rest.
        while (const FcChar8* const name = FcStrListNext(list.get()))
            isNew |= languages_.insert(reinterpret_cast<const char*>(name)).second;
        return isNew;
    }

    /// How many symbols none before it has: arrows, signs, letters in circles, pictures.
    uint32_t AddSymbols(const FcPattern* font) {
        FcCharSet* characters = nullptr;
        if (FcPatternGetCharSet(font, FC_CHARSET, 0, &characters) != FcResultMatch)
            return 0;
        const Characters symbols(FcCharSetIntersect(characters, allSymbols_.get()), FcCharSetDestroy);
        // The count must come before the union, which makes these symbols known. A font with 500
        // symbols, 350 of them known, adds 150.
        const uint32_t count = FcCharSetSubtractCount(symbols.get(), symbols_.get());
        symbols_.reset(FcCharSetUnion(symbols_.get(), symbols.get()));
        return count;
    }

private:
    using Names = std::unique_ptr<FcStrSet, decltype(&FcStrSetDestroy)>;
    using Characters = std::unique_ptr<FcCharSet, decltype(&FcCharSetDestroy)>;

    static Characters MakeSymbols() {
        Characters symbols(FcCharSetCreate(), FcCharSetDestroy);
        // 3,072 and 2,816 code points. Characters outside these ranges never count as symbols,
        // however many a font has.
        for (const auto& [first, last] : {std::pair(0x2000u, 0x2BFFu), {0x1F000u, 0x1FAFFu}}) {
            for (uint32_t character = first; character <= last; ++character)
                FcCharSetAddChar(symbols.get(), character);
        }
        return symbols;
    }

    std::set<std::string> languages_;
    const Characters allSymbols_ = MakeSymbols();
    Characters symbols_{FcCharSetCreate(), FcCharSetDestroy};
};

} // namespace

std::vector<SystemFont> FindSystemFonts(bool bold) {
    const Pattern wanted(FcPatternBuild(nullptr, FC_FAMILY, FcTypeString, "sans-serif", FC_WEIGHT,
                                        FcTypeInteger, bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR, FC_SCALABLE,
                                        FcTypeBool, FcTrue, FC_COLOR, FcTypeBool, FcFalse, nullptr),
                         FcPatternDestroy);
    // Both substitutions have to come before the sort: the first applies the configured rules,
    // such as what stands for "sans-serif", and the second fills in what is still unset.
    FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
    FcDefaultSubstitute(wanted.get());
    FcResult result = FcResultNoMatch;
    // FcTrue trims the list: fonts that add no character to those before them are dropped.
    const FontSet sorted(FcFontSort(nullptr, wanted.get(), FcTrue, nullptr, &result), FcFontSetDestroy);

    // Lists of fonts are short. Symbols belong to no language, but everybody uses them; then each language
    // gets its turn.
    constexpr uint32_t ManySymbols = 200;
    std::vector<SystemFont> fonts;
    std::vector<SystemFont> languages;
    std::vector<SystemFont> others;
    KnownText known;
    for (int i = 0; sorted && i < sorted->nfont; ++i) {
        const FcPattern* const font = sorted->fonts[i];
        // The pattern states wishes, and the sort may return other fonts too. They are skipped
        // before KnownText sees them, so that what they cover doesn't count as known.
        if (!IsTrue(font, FC_SCALABLE) || IsTrue(font, FC_COLOR))
            continue;
        const bool addsLanguage = known.AddLanguages(font);
        // Both questions are asked of each font kept, because the answers also update what is
        // known. The first font leads whatever it adds. After it, 900 new symbols and no new
        // language put a font in the first list, 900 with a new language among the languages, and
        // 150 without one among the others.
        const bool addsMany = known.AddSymbols(font) >= ManySymbols;
        (fonts.empty() || (addsMany && !addsLanguage) ? fonts
         : addsLanguage                               ? languages
                                                      : others)
            .push_back({GetText(font, FC_FILE), GetText(font, FC_FAMILY)});
    }
    fonts.insert(fonts.end(), languages.begin(), languages.end());
    fonts.insert(fonts.end(), others.begin(), others.end());
    return fonts;
}

} // namespace Platform
