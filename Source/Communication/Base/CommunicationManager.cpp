#include "Communication/Base/CommunicationManager.h"

#include "Application/Options/Configuration.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Base {

using Core::CriticalSectionGuard;
using Core::Types::Format;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;

namespace {

constexpr int StartTimer = 100;
constexpr uint32_t StartPeriod = 2000; ///< ms

void LogStart(const Provider& provider, bool isStarted) {
    const String pattern =
        isStarted ? String(U"Successfully initialized '{0}' support") : U"Failed to initialize '{0}' support";
    Core::Log(isStarted ? Core::LogLevel::Information : Core::LogLevel::Error,
              U"Communication::Base::Manager::Create", Format(pattern, provider.GetName()));
}

Uuid GetIdentityOf(const Universe* universe) {
    return universe ? universe->GetIdentity() : Uuid();
}

} // namespace

std::unique_ptr<CommunicationManager>
CommunicationManager::Create(const Application::Configuration& configuration,
                             std::span<const CreateProvider> providers) {
    std::unique_ptr<CommunicationManager> manager(new CommunicationManager(configuration));
    manager->eventManager_ = Core::EventManager::Create(U"Communication Manager");
    if (!manager->eventManager_)
        return nullptr;
    // The list is complete before the first one runs: their threads walk it.
    for (const CreateProvider create : providers)
        manager->providers_.push_back(create(*manager));
    for (const std::unique_ptr<Provider>& provider : manager->providers_) {
        provider->LoadSettings(*configuration.GetProviderPreferences(provider->GetName()));
        LogStart(*provider, provider->Initialize());
    }
    manager->eventManager_->AddTimer(manager.get(), StartTimer, StartPeriod);
    if (configuration.supportFtdiDevices.GetValue())
        manager->vcpDriver_.Start(*manager->eventManager_);
    return manager;
}

CommunicationManager::~CommunicationManager() {
    if (eventManager_)
        eventManager_->RemoveTimer(this, StartTimer);
    SaveSettings();
    for (const std::unique_ptr<Provider>& provider : providers_)
        provider->Cleanup();
    vcpDriver_.Stop();
}

void CommunicationManager::SaveSettings() const {
    for (const std::unique_ptr<Provider>& provider : providers_)
        provider->SaveSettings(*configuration_.GetProviderPreferences(provider->GetName()));
}

void CommunicationManager::OnTimer(int) {
    for (const std::unique_ptr<Provider>& provider : providers_) {
        if (provider->StartAgain())
            LogStart(*provider, true);
    }
}

void CommunicationManager::AddHandler(CommunicationManagerHandler& handler) {
    const CriticalSectionGuard guard(handlersLock_);
    handlers_.AddUnowned(&handler);
}

void CommunicationManager::RemoveHandler(CommunicationManagerHandler& handler) {
    const CriticalSectionGuard guard(handlersLock_);
    handlers_.Remove(&handler);
}

void CommunicationManager::Tell(void (CommunicationManagerHandler::*operation)()) {
    const CriticalSectionGuard guard(handlersLock_);
    for (CommunicationManagerHandler* const handler : handlers_)
        (handler->*operation)();
}

std::vector<Provider*> CommunicationManager::GetProvidersByName() const {
    std::vector<Provider*> providers;
    for (const std::unique_ptr<Provider>& provider : providers_)
        providers.push_back(provider.get());
    std::ranges::stable_sort(providers, [](const Provider* a, const Provider* b) {
        return Provider::AlphabeticComparer().Compare(*a, *b) < 0;
    });
    return providers;
}

Provider* CommunicationManager::FindProvider(const String& name) const {
    const auto found =
        std::ranges::find(providers_, name, [](const auto& known) { return known->GetName(); });
    return found == providers_.end() ? nullptr : found->get();
}

std::vector<Ref<Universe>> CommunicationManager::GetUniverses() const {
    const CriticalSectionGuard guard(universes_.lock);
    return {universes_.sources.begin(), universes_.sources.end()};
}

Ref<Universe> CommunicationManager::FindUniverse(const Uuid& identity) const {
    const CriticalSectionGuard guard(universes_.lock);
    return universes_.Find(identity);
}

Uuid CommunicationManager::FindUniverseByPathKey(const String& key) const {
    const CriticalSectionGuard guard(universes_.lock);
    return GetIdentityOf(universes_.FindByPathKey(key));
}

Uuid CommunicationManager::FindUniverseByNumber(uint32_t number) const {
    const CriticalSectionGuard guard(universes_.lock);
    const auto find = [this](const auto& isWanted) -> const Universe* {
        for (const std::unique_ptr<Provider>& provider : providers_) {
            for (const Universe* const universe : universes_.sources) {
                if (&universe->GetProvider() == provider.get() && isWanted(*universe))
                    return universe;
            }
        }
        return nullptr;
    };
    const Universe* found = find([=](const Universe& each) { return each.GetWholeNumber() == number; });
    if (!found && number <= UINT8_MAX) // Else 257 shows the levels of 1.
        found = find([=](const Universe& each) { return each.GetNumber() == static_cast<uint8_t>(number); });
    return GetIdentityOf(found);
}

bool CommunicationManager::AddUniverseHandler(const Uuid& identity, UniverseHandler& handler) {
    const CriticalSectionGuard registryGuard(universes_.lock);
    Universe* const universe = universes_.Find(identity);
    if (!universe)
        return false;
    const CriticalSectionGuard guard(universe->lock_);
    universe->handlers_.AddUnowned(&handler);
    universe->Tell(handler, UniverseHandler::Everything);
    return true;
}

void CommunicationManager::RemoveUniverseHandler(const Uuid& identity, UniverseHandler& handler) {
    const CriticalSectionGuard registryGuard(universes_.lock);
    if (Universe* const universe = universes_.Find(identity)) {
        const CriticalSectionGuard guard(universe->lock_);
        universe->handlers_.Remove(&handler);
    }
}

Ref<MediaConduit> CommunicationManager::AttachMediaStreamConsumer(LiveBinding& binding,
                                                                  MediaStreamConsumer& consumer) {
    const CriticalSectionGuard registryGuard(mediaStreams_.lock);
    MediaStream* const stream = mediaStreams_.Find(binding);
    if (!stream)
        return nullptr;
    binding.identity = stream->GetIdentity();
    binding.displayName = Format(U"{0} - {1}", stream->GetServer().GetName(), stream->GetDisplayName());
    const CriticalSectionGuard guard(stream->lock_);
    stream->consumers_.AddUnowned(&consumer);
    return stream->conduit_;
}

void CommunicationManager::DetachMediaStreamConsumer(const Uuid& identity, MediaStreamConsumer& consumer) {
    const CriticalSectionGuard registryGuard(mediaStreams_.lock);
    if (MediaStream* const stream = mediaStreams_.Find(identity)) {
        const CriticalSectionGuard guard(stream->lock_);
        stream->consumers_.Remove(&consumer);
    }
}

bool CommunicationManager::AttachMotionConstructHandler(LiveBinding& binding,
                                                        MotionConstructHandler& handler) {
    const CriticalSectionGuard registryGuard(motionConstructs_.lock);
    MotionConstruct* const construct = motionConstructs_.Find(binding);
    if (!construct)
        return false;
    binding.identity = construct->GetIdentity();
    binding.displayName = construct->GetDisplayName();
    const CriticalSectionGuard guard(construct->lock_);
    construct->handlers_.AddUnowned(&handler);
    if (construct->transformation_)
        handler.HandleTransformationChanged(*construct->transformation_, construct->isAbsolute_);
    return true;
}

void CommunicationManager::DetachMotionConstructHandler(const Uuid& identity,
                                                        MotionConstructHandler& handler) {
    const CriticalSectionGuard registryGuard(motionConstructs_.lock);
    if (MotionConstruct* const construct = motionConstructs_.Find(identity)) {
        const CriticalSectionGuard guard(construct->lock_);
        construct->handlers_.Remove(&handler);
    }
}

std::vector<UserSession::Entry> CommunicationManager::GetUserSessions() const {
    return userSessions_.List([](const UserSession& session) {
        return UserSession::Entry{session.GetIdentity(), session.GetName()};
    });
}

std::vector<CueRecorder::Entry> CommunicationManager::GetCueRecorders() const {
    auto entries = cueRecorders_.List(std::mem_fn(&CueRecorder::CreateEntry));
    std::ranges::stable_sort(entries, [](const auto& a, const auto& b) {
        return CueRecorder::EntryNameComparer().Compare(a, b) < 0;
    });
    return entries;
}

std::vector<MediaServer::Entry> CommunicationManager::GetMediaServers() const {
    return mediaServers_.List(std::mem_fn(&MediaServer::CreateEntry));
}

std::vector<MediaStream::Entry> CommunicationManager::GetMediaStreams() const {
    return mediaStreams_.List(std::mem_fn(&MediaStream::CreateEntry));
}

std::vector<LiveBinding> CommunicationManager::GetMotionConstructs() const {
    return motionConstructs_.List([](const MotionConstruct& construct) {
        return LiveBinding{construct.GetIdentity(), construct.GetPathKey(), construct.GetDisplayName()};
    });
}

void CommunicationManager::RegisterUniverse(Universe& universe) {
    universes_.Add(universe);
    Tell(&CommunicationManagerHandler::HandleUniversesChanged);
}

void CommunicationManager::UnregisterUniverse(Universe& universe) {
    {
        const CriticalSectionGuard registryGuard(universes_.lock);
        const CriticalSectionGuard guard(universe.lock_);
        for (UniverseHandler* const handler : universe.handlers_)
            handler->OnUniverseGone(universe);
        universe.handlers_.Clear();
        universes_.Remove(universe);
    }
    Tell(&CommunicationManagerHandler::HandleUniversesChanged);
}

void CommunicationManager::RegisterUserSession(UserSession& session) {
    userSessions_.Add(session);
    Tell(&CommunicationManagerHandler::HandleUserSessionsChanged);
}

void CommunicationManager::UnregisterUserSession(UserSession& session) {
    userSessions_.Remove(session);
    Tell(&CommunicationManagerHandler::HandleUserSessionsChanged);
}

void CommunicationManager::RegisterCueRecorder(CueRecorder& recorder) {
    cueRecorders_.Add(recorder);
    Tell(&CommunicationManagerHandler::HandleCueRecordersChanged);
}

void CommunicationManager::UnregisterCueRecorder(CueRecorder& recorder) {
    cueRecorders_.Remove(recorder);
    Tell(&CommunicationManagerHandler::HandleCueRecordersChanged);
}

/// Providers answer by adding universes, so the list may change meanwhile.
void CommunicationManager::NotifyAllUniversesChanged() {
    for (const Ref<Universe>& universe : GetUniverses()) {
        for (const std::unique_ptr<Provider>& provider : providers_)
            provider->HandleUniverseChanged(*universe, UniverseHandler::Everything);
    }
}

} // namespace Communication::Base
