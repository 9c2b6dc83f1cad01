/*
 * Passes each request for a phrase to one replaceable function, and answers with null or the
 * caller's own text when there is none.
 */
#include "Core/Phrases.h"

namespace Core {

using Types::String;

namespace {
PhraseSource& Source() {
    static PhraseSource source;
    return source;
}
} // namespace

String GetPhrase(const String& section, const String& key) {
    const PhraseSource& source = Source();
    return source ? source(section, key) : String();
}

String GetPhrase(const String& section, const String& key, const String& otherwise) {
    String phrase = GetPhrase(section, key);
    // Only null counts as missing; an empty phrase is returned as it is.
    return phrase.IsNull() ? otherwise : phrase;
}

void SetPhraseSource(PhraseSource source) {
    Source() = std::move(source);
}

} // namespace Core
