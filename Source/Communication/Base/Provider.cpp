#include "Communication/Base/Provider.h"

#include "Core/Networking/Network.h"
#include "Core/Phrases.h"
#include "Core/SuperFastHash.h"

#include <algorithm>

namespace Communication::Base {

using Core::Networking::Network;
using Core::Types::String;

namespace {

constexpr int32_t Automatic = 0;
constexpr char32_t InterfaceKey[] = U"MulticastInterface";

/// How settings name an interface: by a hash that is never "Automatic".
int32_t GetChoice(const Network::HostInterface& interface) {
    uint32_t hash = Core::SuperFastHashSeed;
    interface.name.UpdateHash(hash);
    return hash == 0 ? 1 : static_cast<int32_t>(hash);
}

bool ComesBefore(const Network::HostInterface& a, const Network::HostInterface& b) {
    const int order = a.displayText.Compare(b.displayText, false);
    return order != 0 ? order < 0 : a.name < b.name;
}

/// Where there is one of this value already, it goes on naming it.
void AddMissingInterface(Core::Types::AlternativesProperty& property, int32_t choice) {
    property.AddAlternative(Core::GetPhrase(U"Communication", U"MissingInterface"), choice, false);
}

} // namespace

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

Provider::Interface Provider::FindSelectedInterface(int32_t choice) {
    const std::vector<Network::HostInterface> interfaces = Network::GetHostInterfaces();
    auto found = interfaces.end();
    if (choice != Automatic)
        found = std::ranges::find(interfaces, choice, GetChoice);
    if (found == interfaces.end()) {
        const uint32_t address = Network::GetPrimaryIPAddress();
        if (address != 0)
            found = std::ranges::find(interfaces, address, &Network::HostInterface::address);
    }
    return found == interfaces.end()
               ? Interface()
               : Interface{found->index, found->displayText, found->address, GetChoice(*found)};
}

} // namespace Communication::Base
