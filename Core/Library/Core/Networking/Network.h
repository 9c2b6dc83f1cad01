#pragma once

#include "Core/Types/String.h"
#include "Platform/NetworkInterfaces.h"

#include <cstdint>
#include <vector>

namespace Core::Networking {

/// The IPv4 interfaces and addresses of this computer, of those interfaces that are up. Addresses and masks
/// are in the byte order of this machine.
class Network {
public:
    struct HostInterface {
        Types::String name{}; ///< What settings store.
        Types::String displayText{};
        uint32_t index = 0; ///< Never 0, which stands for "let the system choose".
        std::vector<Platform::NetworkInterface::Address> addresses{}; ///< at least one
        bool noMulticast = false;
    };

    struct HostIPAddress {
        Types::String text;
        uint32_t address = 0;
        uint32_t netMask = 0;
    };

    /// Of the interface through which programs on this computer reach each other.
    static constexpr uint32_t LoopbackIndex = 1;

    /// By their index, loopback included.
    static std::vector<HostInterface> GetHostInterfaces();

    /// All addresses under which others may reach this computer, so without loopback.
    static std::vector<HostIPAddress> GetHostIPAddresses();
};

} // namespace Core::Networking
