#pragma once

#include "Communication/Base/CommunicationManagerHandler.h"
#include "Communication/Base/CueRecorder.h"
#include "Communication/Base/LiveBinding.h"
#include "Communication/Base/MediaStream.h"
#include "Communication/Base/MotionConstruct.h"
#include "Communication/Base/Provider.h"
#include "Communication/Base/Registry.h"
#include "Communication/Base/Universe.h"
#include "Communication/Base/UserSession.h"
#include "Communication/Base/VCPDriver.h"
#include "Core/EventManager.h"
#include "Core/Networking/FirewallMonitor.h"

#include <memory>
#include <span>

namespace Application {
class Configuration;
}

namespace Communication::Base {

/// The owner of all live links: it starts and stops them, and here the project finds the sources that it
/// names.
///
/// Streams and constructs are found by their identity, or else by their path key, and the binding then takes
/// over the identity and the name that the source has now. Attach and detach on the main thread. Once an
/// operation that detaches has returned, no call to the consumer or handler is under way any more; it may be
/// called for a source that is gone.
///
/// Locks are taken in this order: the pass of an event manager, a provider's own, the project's, one of a
/// registry here, that of a source in it. What is called under a registry's lock asks neither for the project
/// nor for a provider's lock.
class CommunicationManager : public Core::Destructable, private Core::EventManager::TimerHandler {
public:
    using String = Core::Types::String;
    using Uuid = Core::Types::Uuid;

    using CreateProvider = std::unique_ptr<Provider> (*)(CommunicationManager& manager);

    /// Makes and starts the providers in this order; one that fails stays and may start again later. The
    /// configuration keeps their settings, and must live longer. Null when there is no thread for it.
    static std::unique_ptr<CommunicationManager> Create(const Application::Configuration& configuration,
                                                        std::span<const CreateProvider> providers);
    CommunicationManager(const CommunicationManager&) = delete;
    CommunicationManager& operator=(const CommunicationManager&) = delete;
    /// Saves the settings and stops the providers.
    ~CommunicationManager() override;

    /// Of all providers, into the configuration. On the main thread.
    void SaveSettings() const;

    // Any thread may call all that follows, if it isn't said otherwise.

    void AddHandler(CommunicationManagerHandler& handler);
    void RemoveHandler(CommunicationManagerHandler& handler);

    /// They are the same as long as the manager lives.
    const std::vector<std::unique_ptr<Provider>>& GetProviders() const { return providers_; }
    std::vector<Provider*> GetProvidersByName() const;
    Provider* FindProvider(const String& name) const; ///< Null when there is none.
    Core::Networking::FirewallMonitor& GetFirewallMonitor() { return firewallMonitor_; }
    VCPDriver& GetVCPDriver() { return vcpDriver_; }

    // Universes

    /// In the order of their coming. The copy holds them, but they may go away meanwhile.
    std::vector<Core::Types::Ref<Universe>> GetUniverses() const;
    Core::Types::Ref<Universe> FindUniverse(const Uuid& identity) const; ///< Null when there is none.
    /// Nil when there is none.
    Uuid FindUniverseByPathKey(const String& key) const;
    /// It counts from 0. Of several, that of the first provider. When there is none of this number, one with
    /// the same low byte will do for those below 256. Nil without that.
    Uuid FindUniverseByNumber(uint32_t number) const;

    /// The handler is told all levels at once. False when there is no such universe.
    [[nodiscard]] bool AddUniverseHandler(const Uuid& universe, UniverseHandler& handler);
    void RemoveUniverseHandler(const Uuid& universe, UniverseHandler& handler);

    // Consoles

    // What they find stays until the function returns, which may set a handler and send. False when there is
    // no such thing.

    bool UseUserSession(const Uuid& session, const std::function<void(UserSession&)>& use) {
        return userSessions_.Use(session, use);
    }
    bool UseCueRecorder(const Uuid& recorder, const std::function<void(CueRecorder&)>& use) {
        return cueRecorders_.Use(recorder, use);
    }

    // Streams and constructs

    /// Null when there is no such stream.
    Core::Types::Ref<MediaConduit> AttachMediaStreamConsumer(LiveBinding& binding,
                                                             MediaStreamConsumer& consumer);
    void DetachMediaStreamConsumer(const Uuid& stream, MediaStreamConsumer& consumer);

    /// The handler is told the present transformation at once. False when there is no such construct.
    bool AttachMotionConstructHandler(LiveBinding& binding, MotionConstructHandler& handler);
    void DetachMotionConstructHandler(const Uuid& construct, MotionConstructHandler& handler);

    // Lists to choose from

    std::vector<UserSession::Entry> GetUserSessions() const;
    std::vector<CueRecorder::Entry> GetCueRecorders() const; ///< by name
    std::vector<MediaServer::Entry> GetMediaServers() const;
    std::vector<MediaStream::Entry> GetMediaStreams() const;
    std::vector<LiveBinding> GetMotionConstructs() const;

    // For providers. Servers, streams and constructs register themselves.

    void RegisterUniverse(Universe& universe);
    /// Its handlers hear that it is gone.
    void UnregisterUniverse(Universe& universe);
    /// One of them has another name now.
    void NotifyUniversesRenamed() { Tell(&CommunicationManagerHandler::HandleUniversesChanged); }
    void RegisterUserSession(UserSession& session);
    void UnregisterUserSession(UserSession& session);
    void RegisterCueRecorder(CueRecorder& recorder);
    void UnregisterCueRecorder(CueRecorder& recorder);

    /// Has every provider look at all universes again.
    void NotifyAllUniversesChanged();

private:
    friend MediaServer;
    friend MediaStream;
    friend MotionConstruct;

    explicit CommunicationManager(const Application::Configuration& configuration)
        : configuration_(configuration) {}

    void OnTimer(int id) override;
    void Tell(void (CommunicationManagerHandler::*operation)());

    const Application::Configuration& configuration_;
    Core::Networking::FirewallMonitor firewallMonitor_{Core::Networking::InspectFirewall()};
    std::unique_ptr<Core::EventManager> eventManager_; ///< for what no provider watches itself
    VCPDriver vcpDriver_{*this};

    Core::CriticalSection handlersLock_; ///< Taken after a registry was left.
    Core::Types::Collections::PtrList<CommunicationManagerHandler> handlers_;

    Registry<UserSession> userSessions_;
    Registry<Universe> universes_;
    Registry<CueRecorder> cueRecorders_;
    Registry<MediaServer> mediaServers_;
    Registry<MediaStream> mediaStreams_;
    Registry<MotionConstruct> motionConstructs_;

    std::vector<std::unique_ptr<Provider>> providers_; ///< They go first.
};

} // namespace Communication::Base
