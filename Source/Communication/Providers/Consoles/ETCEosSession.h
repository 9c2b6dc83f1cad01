#pragma once

#include "Communication/Base/OscMessage.h"
#include "Communication/Base/UserSession.h"
#include "Communication/Providers/Consoles/ETCEosUniverse.h"
#include "Core/EventManager.h"
#include "Core/Networking/TCPSocket.h"

#include <atomic>
#include <mutex>
#include <optional>

namespace Communication::Providers {

class ETCEos;

/// The connection to an Eos console. It tells which channels are selected there, and takes command lines. The
/// console's levels come by other links, and are shown here in universes of the session's own.
class ETCEosSession : public Base::UserSession,
                      public Core::Networking::TCPSocket::Handler,
                      public Core::EventManager::TimerHandler {
public:
    ETCEosSession(ETCEos& provider, Core::EventManager& eventManager)
        : provider_(provider), eventManager_(eventManager) {}

    // For the provider

    bool Connect(uint32_t address, uint16_t port);
    /// When nobody finds the session any more: takes leave of everybody who knows it. Delete it then.
    void End();
    /// Any thread may call this, until the end.
    void MirrorUniverse(const Base::Universe& source, uint16_t index, uint8_t rank, uint8_t flags);

    String GetName() const override;
    Type GetType() const override { return Type::Console; }
    String GetShowName() const override { return {}; }

    std::optional<uint8_t> FindUniverseIndex(const Core::Types::Uuid& universe) const override;
    void SendChannelParameters(const std::vector<ChannelParameters>& parameters) override;
    void SendFixtureSelection(const Channels& selected, const Channels& newlySelected,
                              const Channels& deselected, const Identifiers& identifiers) override;

    // A console of this kind keeps its patch to itself.

    bool SupportsPatching() const override { return false; }
    void SendChannelLevels(const Core::Types::Uuid&, const std::vector<ChannelLevel>&) override {}
    void RequestFixtureList() override {}
    void SendFixtureList(const std::vector<Base::FixtureData>&, FixtureListKind, uint16_t) override {}
    void SendFixtureModify(const std::vector<Base::FixtureModificationData>&) override {}
    void SendFixtureRemove(const Channels&, const Identifiers&) override {}

    void OnReceive(Core::Networking::TCPSocket& socket, Core::IO::Buffer& received) override;
    void OnClose(Core::Networking::TCPSocket& socket) override;
    void OnTimer(int id) override;

private:
    void SendShowState(bool isLinked, const String& showName) override;
    void HandleActiveChannels(const String& text);
    void SendSelectionCommand(const Channels& channels);
    /// Without a connection it does nothing.
    void Send(const Core::IO::Buffer& bytes);

    ETCEos& provider_;
    Core::EventManager& eventManager_;
    Core::Networking::TCPSocket socket_;
    std::atomic<Base::OscFraming> framing_ = Base::OscFraming::Unknown;

    mutable std::mutex universesMutex_; ///< Only the manager is asked under it.
    std::vector<Core::Types::Ref<ETCEosUniverse>> universes_;

    std::mutex mutex_;         ///< Guards what follows.
    bool isConnected_ = false; ///< Nobody sends while the socket is closed.
    Channels selection_;       ///< ascending, each once
    std::optional<uint32_t> parametersSentAt_;
    std::optional<uint32_t> selectionDueAt_; ///< The console has lost it, and gets it again.
};

} // namespace Communication::Providers
