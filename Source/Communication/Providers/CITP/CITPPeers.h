#pragma once

#include "Core/Types/String.h"

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace Communication::Providers {

/// A media server that announces itself, by what tells it from others.
struct CITPPeer {
    static bool IsMediaServer(const Core::Types::String& type);

    bool IsSameAs(const CITPPeer& other) const {
        return type == other.type && address == other.address && listeningPort == other.listeningPort;
    }
    void HandleSessionEnd() { isConnected = isCalling = false; }

    Core::Types::String type{};
    uint32_t address = 0;
    uint16_t listeningPort = 0;

    uint16_t port = 0; ///< from which it announced itself first
    Core::Types::String name{};

    bool isConnected = false;
    bool isCalling = true;  ///< It has announced itself since it was last tried, or connected.
    uint32_t lastHeard = 0; ///< milliseconds of the program's clock, as the next one
    std::optional<uint32_t> lastAttempt{};
};

/// The media servers on the network. Each gets a session, and when that can't begin or has ended, another one
/// as long as the server announces itself. Except where it says otherwise, all this is for one thread.
class CITPPeers {
public:
    using Connect = std::function<bool(CITPPeer& peer)>;

    /// One has announced itself.
    void Update(const CITPPeer& announced, uint32_t now);
    /// Once a second: connects to some that have no session, and forgets those that are silent.
    void Serve(uint32_t now, const Connect& connect);
    /// When there are no sessions any more.
    void Clear();

    bool IsEmpty() const { return isEmpty_; } ///< From any thread.

private:
    std::vector<std::unique_ptr<CITPPeer>> peers_; ///< Sessions know theirs.
    std::atomic<bool> isEmpty_ = true;
};

} // namespace Communication::Providers
