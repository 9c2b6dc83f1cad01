/*
 * Asks the system for its list of addresses and gathers the IPv4 ones by interface. The list has
 * one entry for an address, so an interface with two addresses comes up twice; a map keyed by the
 * interface's index merges them and puts the result in order.
 */
#include "Platform/NetworkInterfaces.h"

#include <map>

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>

namespace Platform {

namespace {

// A missing netmask gives 0. The result is in this machine's byte order.
uint32_t GetAddress(const sockaddr* address) {
    return address ? ntohl(reinterpret_cast<const sockaddr_in*>(address)->sin_addr.s_addr) : 0;
}

} // namespace

std::vector<NetworkInterface> GetNetworkInterfaces() {
    ifaddrs* entries = nullptr;
    if (getifaddrs(&entries) != 0)
        return {};
    constexpr unsigned Up = IFF_UP | IFF_RUNNING;
    std::map<uint32_t, NetworkInterface> byIndex;
    for (const ifaddrs* entry = entries; entry; entry = entry->ifa_next) {
        if (!entry->ifa_addr || entry->ifa_addr->sa_family != AF_INET || (entry->ifa_flags & Up) != Up)
            continue;
        // An address may carry a label of its own ("eth0:1"); the index leads back to the interface's name.
        const uint32_t index = if_nametoindex(entry->ifa_name);
        char name[IF_NAMESIZE] = "";
        if (index == 0 || !if_indextoname(index, name))
            continue;
        // The first entry for an index creates the record; a later one sets the same name again
        // and adds its address.
        NetworkInterface& found = byIndex[index];
        found.index = index;
        found.name = name;
        found.multicast = (entry->ifa_flags & IFF_MULTICAST) != 0;
        found.addresses.push_back({GetAddress(entry->ifa_addr), GetAddress(entry->ifa_netmask)});
    }
    freeifaddrs(entries);

    std::vector<NetworkInterface> interfaces;
    for (auto& [index, found] : byIndex)
        interfaces.push_back(std::move(found));
    return interfaces;
}

} // namespace Platform
