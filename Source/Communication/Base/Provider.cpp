#include "Communication/Base/Provider.h"

#include "Core/Networking/Network.h"
#include "Core/Phrases.h"

#include <algorithm>

namespace Communication::Base {

using Core::Networking::Network;
using Core::Types::String;

namespace {

constexpr int32_t Automatic = 0;

/// How settings name an interface: by a hash that is never "Automatic".
int32_t GetChoice(const Network::HostInterface& interface) {
    uint32_t hash = 0x5E81C8ED;
    interface.name.UpdateHash(hash);
    return hash == 0 ? 1 : static_cast<int32_t>(hash);
}

bool ComesBefore(const Network::HostInterface& a, const Network::HostInterface& b) {
    const int order = a.displayText.Compare(b.displayText, false);
    return order != 0 ? order < 0 : a.name < b.name;
}

} // namespace

void Provider::PopulateInterfacesProperty(Core::Types::AlternativesProperty& property) {
    property.AddAlternative(Core::GetPhrase(U"Common", U"Automatic"), Automatic);
    std::vector<Network::HostInterface> interfaces = Network::GetHostInterfaces();
    std::sort(interfaces.begin(), interfaces.end(), ComesBefore);
    for (const Network::HostInterface& interface : interfaces)
        property.AddAlternative(interface.displayText, GetChoice(interface));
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
    return found == interfaces.end() ? Interface() : Interface{found->index, found->displayText};
}

} // namespace Communication::Base
