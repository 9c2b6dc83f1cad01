/*
 * Reads language files into sections of phrases and answers requests for a phrase from the chosen
 * language, then from English. Parsing goes line by line through LineReader, which hands out
 * views, and Language keeps copies of them. Create sorts the languages and settles the chosen one
 * and the fallback once; both are plain pointers into the list that the translator owns, so that
 * list must stay as it is afterwards.
 */
#include "Application/Options/Translator.h"

#include "Application/Options/Configuration.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/Locale.h"
#include "Core/Log.h"
#include "Core/Resource.h"
#include "Core/Types/StringFormatter.h"

#include <algorithm>
#include <array>

namespace Application {

using Core::Types::Format;
using Core::Types::String;

namespace {

// Owns no text: whatever is to be kept must go through ToString before the next line is read.
struct Line {
    std::u32string_view keyword;
    std::u32string_view value;
};

String ToString(std::u32string_view text) {
    return String::FromUtf32(text.data(), static_cast<int32_t>(text.size()));
}

/// False for a text without a blank.
bool SplitAtBlank(std::u32string_view text, std::u32string_view& word, std::u32string_view& rest) {
    // Only the first blank divides: "Phrase Open Open a file" gives "Phrase" and "Open Open a
    // file". A blank at the very end leaves an empty rest.
    const size_t blank = text.find(U' ');
    if (blank == text.npos)
        return false;
    word = text.substr(0, blank);
    rest = text.substr(blank + 1);
    return true;
}

std::u32string_view SkipLeading(std::u32string_view text, std::u32string_view characters) {
    // Where nothing but such characters is left, npos is cut to the length and the result is
    // empty; substr would throw otherwise.
    return text.substr(std::min(text.find_first_not_of(characters), text.size()));
}

uint32_t ReadNumber(const String& text) {
    // Clamped before the cast, which would wrap: -5 becomes 0, and 5000000000 becomes 4294967295.
    return static_cast<uint32_t>(std::clamp<int64_t>(text.ParseInteger(), 0, UINT32_MAX));
}

/// Gives the lines that say something.
class LineReader {
public:
    explicit LineReader(std::span<const uint8_t> file) : reader_(file) {}

    /// False at the end. The line lives until the next one.
    bool Read(Line& line) {
        while (reader_.GetRemaining() > 0) {
            text_ = reader_.ReadUtf8Line(); // null when it is damaged
            // Indentation is allowed. Empty lines and single words have no blank after it and are
            // skipped, so callers needn't deal with them.
            if (SplitAtBlank(SkipLeading(text_.GetView(), U" \t\r\n"), line.keyword, line.value))
                return true;
        }
        return false;
    }

private:
    Core::IO::MemoryStreamReader reader_;
    String text_;
};

void AddPhrase(Translator::Section& section, std::u32string_view value) {
    std::u32string_view key;
    std::u32string_view text;
    // Blanks before the key are skipped, but after it just one is taken as the divider, so further
    // ones belong to the text. A key without a blank behind it adds nothing.
    if (SplitAtBlank(SkipLeading(value, U" "), key, text))
        section.phrases.push_back({ToString(key), ToString(text)});
}

} // namespace

std::unique_ptr<Translator::Language> Translator::Language::Parse(std::span<const uint8_t> file) {
    LineReader reader(file);
    Line line;
    std::array<String, 5> header;
    constexpr std::u32string_view Keywords[] = {U"Language", U"ISO", U"Version", U"Warnings", U"Author"};
    for (size_t i = 0; i < header.size(); ++i) {
        // The five header lines must come first and in this order, or the whole file is refused.
        // Skipped lines may stand between them.
        if (!reader.Read(line) || line.keyword != Keywords[i])
            return nullptr;
        header[i] = ToString(line.value);
    }
    auto language = std::make_unique<Language>();
    language->name = header[0];
    language->isoCode = header[1];
    language->version = ReadNumber(header[2]);
    language->warnings = ReadNumber(header[3]);
    language->author = header[4];
    // A phrase belongs to the section begun last. Those before the first section are dropped, and
    // unknown keywords are ignored.
    while (reader.Read(line)) {
        if (line.keyword == U"Section")
            language->sections.push_back({ToString(line.value), {}});
        else if (line.keyword == U"Phrase" && !language->sections.empty())
            AddPhrase(language->sections.back(), line.value);
    }
    return language;
}

String Translator::Language::GetPhrase(const String& section, const String& key) const {
    // The first match counts, for sections as for phrases: a second section of the same name isn't
    // searched. Null means not found.
    const auto found = std::ranges::find(sections, section, &Section::name);
    if (found == sections.end())
        return {};
    const auto phrase = std::ranges::find(found->phrases, key, &Phrase::key);
    return phrase == found->phrases.end() ? String() : phrase->text;
}

std::unique_ptr<Translator> Translator::Create() {
    Languages languages;
    // If the resource is absent or can't be parsed, the list stays empty, and the other Create
    // returns null.
    if (const Core::Resource::Item* const item = Core::Resource::Find("Texts/English.tvl"))
        if (auto language = Language::Parse(item->Bytes()))
            languages.push_back(std::move(language));
    return Create(std::move(languages), Core::GetLocaleInfoString(Core::LocaleInformation::Language),
                  Configuration::ReadLanguageSetting());
}

std::unique_ptr<Translator> Translator::Create(Languages languages, const String& locale,
                                               const String& setting) {
    std::unique_ptr<Translator> translator(new Translator);
    translator->languages_ = std::move(languages);
    // Sorted before anyone sees the list, because the configuration uses positions in it as
    // values.
    std::ranges::stable_sort(translator->languages_,
                             [](const auto& a, const auto& b) { return a->name < b->name; });
    // A setting takes the locale's place entirely: if its language is unknown, the locale isn't
    // tried, and English has to do.
    const Language* const chosen = translator->Find(setting.IsNull() ? locale : setting);
    const Language* const fallback = translator->Find(U"en");
    translator->chosen_ = chosen;
    translator->fallback_ = fallback;

    String message = Format(U"User's locale language is '{0}'", locale);
    if (!setting.IsNull())
        message.Append(Format(U", chosen language is '{0}'", setting));
    if (chosen)
        message.Append(Format(U", covered by {0}", chosen->name));
    if (fallback && fallback != chosen)
        message.Append(Format(U", with fallback {0}", fallback->name));
    Core::Log(Core::LogLevel::Information, U"Application::Translator::Create", message);
    // One of the two is enough. Without either there is no translator, though the log has the
    // message by then.
    return chosen || fallback ? std::move(translator) : nullptr;
}

const Translator::Language* Translator::Find(const String& isoCode) const {
    const auto found =
        std::ranges::find(languages_, isoCode, [](const auto& language) { return language->isoCode; });
    return found == languages_.end() ? nullptr : found->get();
}

String Translator::GetPhrase(const String& section, const String& key) const {
    const String phrase = chosen_ ? chosen_->GetPhrase(section, key) : String();
    // An empty phrase counts as untranslated and is looked up in the fallback, too. The result is
    // null when the fallback doesn't have it either.
    return phrase.IsNullOrEmpty() && fallback_ ? fallback_->GetPhrase(section, key) : phrase;
}

} // namespace Application
