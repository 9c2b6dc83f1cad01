#pragma once

#include "Core/Types/String.h"

#include <cstdint>
#include <vector>

/// Whether a firewall keeps the datagrams of consoles from this program, judged by its profiles and rules.
namespace Core::Networking {

enum class FirewallVerdict {
    NotEvaluated, ///< There is nothing to judge by, or the rules are too special. Counts as allowed.
    Allowed,
    BlockedForApplication,
    BlockedForAll,
};

struct FirewallProfile {
    uint32_t type = 0; ///< One bit: 1 domain, 2 private, 4 public.
    bool enabled = false;
    bool blocksAll = false;
    bool allowsByDefault = false;
};

struct FirewallRule {
    static constexpr int Udp = 17;
    static constexpr int AnyProtocol = 256;

    bool enabled = false;
    uint32_t profiles = 0; ///< The bits of the profiles that it belongs to.
    bool incoming = false;
    int protocol = AnyProtocol;
    Types::String application; ///< The path of the executable that it is for.
    Types::String name;
    // Null, empty, "*" and, for interfaces, "All" stand for no limit.
    Types::String interfaceTypes;
    Types::String localPorts;
    Types::String localAddresses;
    Types::String remotePorts;
    Types::String remoteAddresses;
    bool allows = false;
};

struct FirewallFinding {
    FirewallVerdict verdict = FirewallVerdict::NotEvaluated;
    Types::String reason;
};

/// What one profile does to datagrams for this executable.
FirewallFinding AnalyzeFirewallProfile(const FirewallProfile& profile, const std::vector<FirewallRule>& rules,
                                       const Types::String& executable);

/// The verdict of all current profiles together. Logs each one with its reason.
FirewallVerdict InspectFirewall(const std::vector<FirewallProfile>& current,
                                const std::vector<FirewallRule>& rules, const Types::String& executable);

/// The firewall of this computer. The system has no profiles to judge by, so the verdict is "not evaluated".
FirewallVerdict InspectFirewall();

} // namespace Core::Networking
