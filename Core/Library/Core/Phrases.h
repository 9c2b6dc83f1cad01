#pragma once

#include "Core/Types/String.h"

#include <functional>

namespace Core {

using PhraseSource = std::function<Types::String(const Types::String& section, const Types::String& key)>;

/// A text that the user sees, in the user's language. The null String when there is no such phrase, or no
/// translator yet: callers that may run so early have their own English text.
Types::String GetPhrase(const Types::String& section, const Types::String& key);

/// The same with a text for the case that there is no phrase.
Types::String GetPhrase(const Types::String& section, const Types::String& key,
                        const Types::String& otherwise);

/// The translator installs itself here, on the main thread, before other threads ask; null takes it out
/// again.
void SetPhraseSource(PhraseSource source);

} // namespace Core
