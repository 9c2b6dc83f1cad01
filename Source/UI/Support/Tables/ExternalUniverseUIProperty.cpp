/*
 * Shows and changes which external universe a project's universe is bound to. The state consists
 * of a flag for automatic connection and a key; choices come from the communication manager and
 * are written back through SetValue.
 */
#include "UI/Support/Tables/ExternalUniverseUIProperty.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Resources/Services.h"

#include <algorithm>

namespace UI::Support {

using Communication::Base::Universe;
using Core::GetPhrase;

void ExternalUniverseUIProperty::ChooseAutomatically() {
    Write([this] { SetValue({.isAutomatic = true}); });
}

void ExternalUniverseUIProperty::Refresh() {
    if (IsEdited())
        TellRedraw();
    else
        TellChanged();
}

UIProperty::String ExternalUniverseUIProperty::FormatValue() const {
    const String text = universe_.GetExternalUniverseText();
    if (universe_.blockAutoConnection.Get())
        return text;
    // An automatic universe shows the phrase while it has no text, and the plain text while no
    // external universe is bound. Once one is bound, "Stage 1" becomes "(Stage 1)".
    if (text.IsNull())
        return GetPhrase(U"DMXUniverse", U"ExternalUniverseAuto");
    return universe_.GetExternalUniverse().IsNil() ? text : Core::Types::Format(U"({0})", text);
}

ExternalUniverseUIProperty::Choice ExternalUniverseUIProperty::GetValue() const {
    // Text and identity are left out, since the comparison of choices looks at neither.
    return {.isAutomatic = !universe_.blockAutoConnection.Get(), .key = universe_.externalUniverseKey};
}

void ExternalUniverseUIProperty::SetValue(const Choice& value) {
    // Updating comes last, so that it works with the new key and the new flag.
    universe_.BindExternalUniverse(value.identity, value.key);
    universe_.blockAutoConnection.Set(!value.isAutomatic, true);
    universe_.UpdateBinding(); // A universe that was automatic before has lost its partner, too.
}

std::vector<ExternalUniverseUIProperty::Choice> ExternalUniverseUIProperty::GetChoices() const {
    std::vector<Choice> choices{
        {.isAutomatic = true, .text = GetPhrase(U"DMXUniverse", U"ExternalUniverseAuto")},
        {.text = GetPhrase(U"DMXUniverse", U"ExternalUniverseNo")}};
    // Without a manager, the two fixed choices remain.
    const auto* const manager = Model::Base::GetServices().communicationManager;
    if (!manager)
        return choices;
    std::vector<Universe::Entry> entries;
    for (const auto& universe : manager->GetUniverses())
        entries.push_back(universe->CreateEntry());
    std::ranges::stable_sort(entries, [](const Universe::Entry& a, const Universe::Entry& b) {
        return Universe::EntrySortKeyComparer().Compare(a, b) < 0;
    });
    // Filled by position: the order of the values must match the fields of the struct.
    for (const Universe::Entry& entry : entries)
        choices.push_back({false, entry.displayName, entry.identity, entry.pathKey});
    return choices;
}

} // namespace UI::Support
