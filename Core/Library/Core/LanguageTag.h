#pragma once

#include "Core/Types/String.h"

#include <array>
#include <cstddef>
#include <cstdint>

namespace Core {

/// A language as fonts and texts name it, cut into its parts: "zh-Hant-TW" is the language "zh" in the script
/// "hant" of the region "tw". All parts are lower-case ASCII, ended by a 0; an absent part is empty.
struct LanguageTag {
    template <size_t Length>
    using Part = std::array<char, Length + 1>;
    /// As ISO 15924 has it, for instance "latn".
    using Script = Part<4>;

    /// What four letters at the beginning are: fonts name mere scripts ("Hani"), users and texts never do.
    enum class FourLetters { Language, Script };

    /// What fits nowhere ends the tag; the parts before it stay. "-" and "_" both separate.
    static LanguageTag Parse(const Types::String& text, FourLetters fourLetters);

    /// How well a font made for `candidate` serves this language; 0 when it doesn't.
    uint32_t Match(const LanguageTag& candidate) const;

    Types::String text; ///< the whole tag as it was given
    Part<8> language{};
    std::array<Part<3>, 3> extendedLanguages{};
    Script script{};
    Part<3> region{}; ///< two letters or three digits
    std::array<Part<8>, 3> variants{};
};

} // namespace Core
