/*
 * Cuts a language tag into its parts and scores how well two cut tags fit each other. Parse folds
 * the text character by character, gathers a part up to each separator and hands it to a Parser,
 * which writes straight into the tag and remembers which kind may come next. That position only
 * moves forward, so a script behind a region ends the tag. Match compares the fields as whole
 * arrays, which works because parts are lower-case and filled up with zeros.
 */
#include "Core/LanguageTag.h"

#include <algorithm>
#include <string_view>

namespace Core {
namespace {

constexpr char Separator = '-';

/// Lower case; 0 for whatever ends a tag.
char Fold(char32_t character) {
    if (character >= U'A' && character <= U'Z')
        return static_cast<char>(character - U'A' + 'a');
    if ((character >= U'a' && character <= U'z') || (character >= U'0' && character <= U'9'))
        return static_cast<char>(character);
    return character == U'-' || character == U'_' ? Separator : '\0';
}

bool IsDigit(char character) {
    return character >= '0' && character <= '9';
}

// Parts consist of folded letters and digits, so one without digits is all letters. An empty part
// passes too, here and in IsDigits; the callers therefore check the length.
bool IsLetters(std::string_view part) {
    return std::ranges::none_of(part, IsDigit);
}

bool IsDigits(std::string_view part) {
    return std::ranges::all_of(part, IsDigit);
}

template <size_t Size>
void Store(std::string_view part, std::array<char, Size>& field) {
    // The field must be longer than the part, since nothing here writes the closing 0: it is left
    // over from the zeros that the tag starts with.
    std::ranges::copy(part, field.begin());
}

/// The first slot that is free; null when none is.
template <typename Slots>
auto FindFree(Slots& slots) {
    const auto free = std::ranges::find_if(slots, [](const auto& slot) { return !slot[0]; });
    return free == slots.end() ? nullptr : &*free;
}

/// Parts come in a fixed order, and each may be absent. So a part that doesn't fit where the tag has got to
/// is tried as the next kind.
class Parser {
public:
    Parser(LanguageTag& tag, LanguageTag::FourLetters fourLetters) : tag_(tag), fourLetters_(fourLetters) {}

    /// False when the part fits nowhere.
    bool Add(std::string_view part) {
        switch (next_) {
        case Kind::Language:
            // "Hani" with FourLetters::Script falls through to AddScript, as AddExtendedLanguage
            // takes three letters only. The language then stays empty.
            if (part.size() != 4 || fourLetters_ == LanguageTag::FourLetters::Language)
                return AddLanguage(part);
            [[fallthrough]];
        case Kind::ExtendedLanguage:
            if (AddExtendedLanguage(part))
                return true;
            [[fallthrough]];
        case Kind::Script:
            if (AddScript(part))
                return true;
            [[fallthrough]];
        case Kind::Region:
            if (AddRegion(part))
                return true;
            [[fallthrough]];
        case Kind::Variant:
            return AddVariant(part);
        }
        return false;
    }

private:
    enum class Kind { Language, ExtendedLanguage, Script, Region, Variant };

    bool AddLanguage(std::string_view part) {
        if (part.size() < 2 || part.size() > 8 || !IsLetters(part))
            return false;
        Store(part, tag_.language);
        // Extended languages follow short codes only: "zh-yue" fills one, but behind a language of
        // four or more letters "yue" fits nowhere and ends the tag.
        next_ = part.size() <= 3 ? Kind::ExtendedLanguage : Kind::Script;
        return true;
    }

    bool AddExtendedLanguage(std::string_view part) {
        if (part.size() != 3 || !IsLetters(part))
            return false;
        // A slot is certainly free here, because filling the last one moves on to the script.
        Store(part, *FindFree(tag_.extendedLanguages));
        if (!FindFree(tag_.extendedLanguages))
            next_ = Kind::Script;
        return true;
    }

    bool AddScript(std::string_view part) {
        if (part.size() != 4 || !IsLetters(part))
            return false;
        Store(part, tag_.script);
        next_ = Kind::Region;
        return true;
    }

    bool AddRegion(std::string_view part) {
        if (!(part.size() == 2 && IsLetters(part)) && !(part.size() == 3 && IsDigits(part)))
            return false;
        Store(part, tag_.region);
        next_ = Kind::Variant;
        return true;
    }

    /// A single character begins an extension, which ends what we read.
    bool AddVariant(std::string_view part) {
        // A digit in front tells a variant of four characters from a script: "1996" is one, "latn"
        // isn't.
        const bool isVariant =
            (part.size() >= 5 && part.size() <= 8) || (part.size() == 4 && IsDigit(part[0]));
        if (!isVariant)
            return false;
        // When all slots are taken, a further variant is dropped but still accepted, so reading
        // goes on.
        if (auto* const free = FindFree(tag_.variants))
            Store(part, *free);
        next_ = Kind::Variant;
        return true;
    }

    LanguageTag& tag_;
    LanguageTag::FourLetters fourLetters_;
    Kind next_ = Kind::Language;
};

bool IsPrivate(std::u32string_view text) {
    return text.starts_with(U"x-") || text.starts_with(U"X-");
}

template <typename Slots>
uint32_t CountCommon(const Slots& wanted, const Slots& offered) {
    // The order plays no part. Empty slots have to be skipped, or they would match the empty ones
    // on the other side.
    return static_cast<uint32_t>(std::ranges::count_if(wanted, [&](const auto& slot) {
        return slot[0] && std::ranges::find(offered, slot) != offered.end();
    }));
}

} // namespace

LanguageTag LanguageTag::Parse(const Types::String& text, FourLetters fourLetters) {
    LanguageTag tag;
    tag.text = text;
    if (text.IsNullOrEmpty() || IsPrivate(text.GetView()))
        return tag;

    Parser parser(tag, fourLetters);
    std::array<char, 9> part; // one more than any part may have
    size_t length = 0;
    for (const char32_t* next = text.GetCharacters();; ++next) {
        const char character = Fold(*next);
        if (character && character != Separator) {
            // A longer part is cut to nine characters, which is still too long for any kind. With
            // a limit of eight, its beginning would pass for a language or variant.
            if (length < part.size())
                part[length++] = character;
            continue;
        }
        // The part is added before the end is looked at, so the last one counts as well. An empty
        // part, as in "de--at", fits nowhere and leaves just "de".
        if (!parser.Add({part.data(), length}) || !character)
            return tag;
        length = 0;
    }
}

uint32_t LanguageTag::Match(const LanguageTag& candidate) const {
    const bool haveLanguages = language[0] && candidate.language[0];
    if (haveLanguages && language != candidate.language)
        return 0;
    const bool haveRegions = region[0] && candidate.region[0];
    if (haveRegions && region != candidate.region)
        return 0;
    // An absent language or region is no conflict, and a different script merely earns nothing.
    // For "zh-Hant-TW", the candidate "zh-Hant" gets 1 + 1 + 0 + 1 = 3, the full tag 4 and "ja" 0.
    return 1 + haveLanguages + haveRegions + (script[0] && script == candidate.script) +
           CountCommon(extendedLanguages, candidate.extendedLanguages) +
           CountCommon(variants, candidate.variants);
}

} // namespace Core
