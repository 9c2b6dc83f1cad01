#pragma once

#include "Core/Destructable.h"
#include "Core/Types/String.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Application {

/// Every text that the user sees, in the user's language or else in English. It never changes once it is
/// made, so any thread may ask.
///
/// The rest of the program asks `Core::GetPhrase`, behind which start-up puts this.
class Translator : public Core::Destructable {
public:
    using String = Core::Types::String;

    struct Phrase {
        String key;
        String text;
    };
    struct Section {
        String name;
        std::vector<Phrase> phrases;
    };

    /// One language file: lines of UTF-8, each a keyword, one blank, and its value.
    ///
    ///   Language English          these five first, in this order
    ///   ISO en
    ///   Version 1
    ///   Warnings 0
    ///   Author Trelvan
    ///
    ///   Section Common
    ///     Phrase Ok Ok            key and text
    ///
    /// Lines without a blank, with other keywords or of damaged UTF-8 are passed over. Of equal names the
    /// first one counts.
    struct Language {
        /// Null without the five lines.
        static std::unique_ptr<Language> Parse(std::span<const uint8_t> file);

        String GetPhrase(const String& section, const String& key) const; ///< null when there is none

        String name;
        String isoCode;
        uint32_t version = 0;
        uint32_t warnings = 0;
        String author;
        std::vector<Section> sections;
    };
    using Languages = std::vector<std::unique_ptr<const Language>>;

    /// With the languages of the asset pack. Null when neither the user's language nor English is there.
    static std::unique_ptr<Translator> Create();
    /// With the codes of the languages that the user's locale and his setting name; he may have set none.
    static std::unique_ptr<Translator> Create(Languages languages, const String& locale,
                                              const String& setting);

    /// Null when no language has the phrase.
    String GetPhrase(const String& section, const String& key) const;

    const Languages& GetLanguages() const { return languages_; } ///< by name

private:
    Translator() = default;
    const Language* Find(const String& isoCode) const;

    Languages languages_;
    const Language* chosen_ = nullptr;   ///< the user's; null when it isn't there
    const Language* fallback_ = nullptr; ///< English
};

} // namespace Application
