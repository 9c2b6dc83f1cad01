/*
 * Asks the platform for its interfaces anew on each call and turns them into two lists: one entry
 * per interface, judged and labelled by its first address alone, and one entry per address,
 * without loopback.
 */
#include "Core/Networking/Network.h"

#include "Core/Networking/IPv4Address.h"
#include "Core/Types/StringFormatter.h"

namespace Core::Networking {

namespace {

constexpr uint32_t LoopbackAddress = 0x7F000001;

Types::String GetDisplayText(const Platform::NetworkInterface& interface, uint32_t address) {
    return Types::Format(U"{0} ({1})", Types::String::FromUtf8(interface.name), FormatIPv4Address(address));
}

} // namespace

std::vector<Network::HostInterface> Network::GetHostInterfaces() {
    std::vector<HostInterface> result;
    for (const Platform::NetworkInterface& interface : Platform::GetNetworkInterfaces()) {
        // front() needs at least one address in the list. An interface whose first address is 0 is
        // left out, whatever follows it.
        const uint32_t address = interface.addresses.front().address;
        if (address != 0)
            result.push_back({Types::String::FromUtf8(interface.name), GetDisplayText(interface, address),
                              interface.index, interface.addresses, !interface.multicast});
    }
    return result;
}

std::vector<Network::HostIPAddress> Network::GetHostIPAddresses() {
    std::vector<HostIPAddress> result;
    // An interface with two addresses gives two entries, which share the name and differ in the
    // address behind it.
    for (const Platform::NetworkInterface& interface : Platform::GetNetworkInterfaces())
        for (const auto& [address, mask] : interface.addresses)
            if (address != 0 && address != LoopbackAddress)
                result.push_back({GetDisplayText(interface, address), address, mask});
    return result;
}

} // namespace Core::Networking
