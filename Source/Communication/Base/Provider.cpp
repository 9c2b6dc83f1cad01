#include "Communication/Base/Provider.h"

#include "Core/Phrases.h"
#include "Core/SuperFastHash.h"

#include <algorithm>

namespace Communication::Base {

using Core::Networking::Network;
using Core::Types::String;

namespace {

constexpr int32_t Automatic = 0;
constexpr char32_t InterfaceKey[] = U"MulticastInterface";

bool ComesBefore(const Network::HostInterface& a, const Network::HostInterface& b) {
    const int order = a.displayText.Compare(b.displayText, false);
    return order != 0 ? order < 0 : a.name < b.name;
}

/// Where there is one of this value already, it goes on naming it.
void AddMissingInterface(Core::Types::AlternativesProperty& property, int32_t choice) {
    property.AddAlternative(Core::GetPhrase(U"Communication", U"MissingInterface"), choice, false);
}

} // namespace

int32_t Provider::GetChoice(const Interface& interface) {
    uint32_t hash = Core::SuperFastHashSeed;
    interface.name.UpdateHash(hash);
    return hash == 0 ? 1 : static_cast<int32_t>(hash);
}

void Provider::PopulateInterfacesProperty(Core::Types::AlternativesProperty& property) {
    property.RemoveAlternatives();
    property.AddAlternative(Core::GetPhrase(U"Common", U"Automatic"), Automatic);
    std::vector<Network::HostInterface> interfaces = Network::GetHostInterfaces();
    std::ranges::sort(interfaces, ComesBefore);
    for (const Network::HostInterface& interface : interfaces)
        property.AddAlternative(interface.displayText, GetChoice(interface));
    AddMissingInterface(property, property.GetValue());
}

void Provider::LoadInterface(Core::Types::AlternativesProperty& property,
                             const Core::Preferences& preferences) {
    int32_t choice = Automatic;
    if (!preferences.ReadBinaryInto(InterfaceKey, &choice, sizeof choice))
        return;
    AddMissingInterface(property, choice);
    property.SetValue(choice, true);
}

void Provider::SaveInterface(const Core::Types::AlternativesProperty& property,
                             Core::Preferences& preferences) {
    property.SaveTo(preferences, InterfaceKey);
}

} // namespace Communication::Base
