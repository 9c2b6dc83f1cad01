/*
 * Loads and saves a set's options by walking the list in which each Option entered itself when it
 * was constructed. The list holds plain pointers to the set's own fields.
 */
#include "Application/Options/OptionSet.h"

namespace Application {

OptionSet::Switch::Switch(String name, bool isOn) : AlternativesProperty(std::move(name), isOn) {
    // The values must stay 1 and 0: the constructor converts its bool to them.
    AddAlternative(Core::GetPhrase(U"Common", U"Yes"), 1);
    AddAlternative(Core::GetPhrase(U"Common", U"No"), 0);
}

void OptionSet::LoadOptions(const Core::Preferences& preferences) {
    for (const Entry& option : options_)
        option.property->LoadFrom(preferences, option.key);
}

void OptionSet::SaveOptions(Core::Preferences& preferences) const {
    for (const Entry& option : options_)
        option.property->SaveTo(preferences, option.key);
}

} // namespace Application
