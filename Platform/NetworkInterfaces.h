#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace Platform {

/// Addresses and masks are in the byte order of this machine.
struct NetworkInterface {
    struct Address {
        uint32_t address = 0;
        uint32_t mask = 0;
    };

    uint32_t index = 0;
    std::string name;
    bool multicast = false;
    std::vector<Address> addresses;
};

/// The interfaces that are up and have an IPv4 address, by their index. Empty when the system can't tell.
std::vector<NetworkInterface> GetNetworkInterfaces();

} // namespace Platform
