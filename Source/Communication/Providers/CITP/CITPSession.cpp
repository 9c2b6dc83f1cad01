#include "Communication/Providers/CITP/CITPSession.h"

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/FixtureData.h"
#include "Communication/Providers/CITP/CITP.h"
#include "Communication/Providers/CITP/QVEXMessages.h"
#include "Core/Log.h"
#include "Core/Networking/IPv4Address.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using namespace CITPProtocol;

using Core::Types::Format;

namespace {

constexpr int GreetingTimer = 105;
constexpr uint32_t GreetingPeriod = 2000; ///< ms
constexpr uint32_t LongestConnect = 50;   ///< ms

/// What this program does with levels, by the numbers of the protocol.
const SDMX_Capabilities Capabilities{{2, 3, 101, 102, 105}};

constexpr CITPMessageHandler<CITPSession> PeerHandlers[] = {HandleCITP<CITPSession, PINF_PeerName>};

constexpr CITPMessageHandler<CITPSession> PatchHandlers[] = {HandleCITP<CITPSession, FPTC_SendPatch>};

constexpr CITPMessageHandler<CITPSession> SelectionHandlers[] = {
    HandleCITP<CITPSession, FSEL_Select>,
    HandleCITP<CITPSession, FSEL_Deselect>,
};

/// The project keeps its own patch, whatever the console says of it.
constexpr CITPMessageHandler<CITPSession> ShowHandlers[] = {
    HandleCITP<CITPSession, QVEX_GetLiveViewStatus>,
    HandleCITP<CITPSession, QVEX_GetLiveViewImage>,
    HandleCITP<CITPSession, QVEX_SetCueRecordingCapabilities>,
    HandleCITP<CITPSession, QVEX_SetClearRecorderCapability>,
    HandleCITP<CITPSession, QVEX_EnterShow>,
    HandleCITP<CITPSession, QVEX_LeaveShow>,
    HandleCITP<CITPSession, QVEX_SetRotationMode>,
    HandleCITP<CITPSession, QVEX_FixtureListRequest>,
    CheckCITP<CITPSession, QVEX_FixtureList>,
    CheckCITP<CITPSession, QVEX_FixtureModify>,
    CheckCITP<CITPSession, QVEX_FixtureRemove>,
    CheckCITP<CITPSession, QVEX_FixtureIdentify>,
    HandleCITP<CITPSession, QVEX_FixtureSelection>,
    HandleCITP<CITPSession, QVEX_FixtureConsoleStatus>,
    HandleCITP<CITPSession, QVEX_LaserFeedList>,
    HandleCITP<CITPSession, QVEX_LaserFeedFrame>,
    HandleCITP<CITPSession, QVEX_LaserFeedEncryption>,
};

/// They answer something, or are only sent by this program.
constexpr uint32_t IgnoredShowMessages[] = {
    QVEX_NACK::Kind.code,
    QVEX_LiveViewStatus::Kind.code,
    QVEX_LiveViewImage::Kind.code,
    QVEX_RecordCue::Kind.code,
    QVEX_ClearRecorder::Kind.code,
    QVEX_GetLaserFeedList::Kind.code,
    QVEX_LaserFeedControl::Kind.code,
};

QVEX_FixtureList::Fixture Describe(const Base::FixtureData& fixture, bool isBeamAxisWanted) {
    using Type = QVEX_FixtureList::IdentifierType;
    const bool isPatched = !fixture.universe.IsNil();
    QVEX_FixtureList::Fixture result{fixture.consoleIdentifier,
                                     fixture.make,
                                     fixture.name,
                                     fixture.modeName,
                                     fixture.channelCount,
                                     fixture.isSingleChannel,
                                     {},
                                     {}};
    result.AddIdentifier(Type::Library, fixture.libraryIdentifier);
    result.AddIdentifier(Type::Mode, fixture.modeIdentifier);
    result.AddIdentifier(Type::Fixture, fixture.fixtureIdentifier);
    result.place = {isPatched,
                    isPatched ? fixture.universeIndex : uint8_t{0},
                    isPatched ? fixture.patchChannel : uint16_t{0},
                    fixture.unit,
                    fixture.channel,
                    fixture.circuit,
                    fixture.note,
                    fixture.position,
                    isBeamAxisWanted ? fixture.beamAxisRotation : fixture.rotation};
    return result;
}

} // namespace

CITPSession::CITPSession(CITP& provider, const String& name, uint32_t address)
    : provider_(provider), address_(address), universes_(*this, name) {}

CITPSession::CITPSession(CITP& provider, const String& name, Base::VCPDevice& device)
    : provider_(provider), address_(0), deviceNumber_(device.GetNumber()), universes_(*this, name) {
    Open(device);
    provider_.GetEventManager().AddTimer(this, GreetingTimer, GreetingPeriod);
}

CITPSession::CITPSession(CITP& provider, CITPPeer& peer)
    : provider_(provider), address_(peer.address), peer_(&peer), universes_(*this, peer.name) {}

bool CITPSession::Connect() {
    auto connection = std::make_unique<Core::Networking::TCPSocket>();
    if (!connection->Connect(provider_.GetMediaEventManager(), this, address_, peer_->listeningPort,
                             LongestConnect))
        return false;
    Open(std::move(connection));
    Send(PINF_PeerName{provider_.GetPeerName()});
    Send(MSEX_ClientInformation{{0x0100, 0x0101, 0x0102}});
    return true;
}

void CITPSession::End() {
    if (deviceNumber_) {
        Core::Log(Core::LogLevel::Information, U"Communication::Providers::CITPSession::~CITPSession()",
                  Format(U"VCP device {0} session terminated", *deviceNumber_));
        provider_.GetEventManager().RemoveTimer(this, GreetingTimer);
    }
    Close();
    DismissHandler();
    if (isRegistered_)
        provider_.GetManager().UnregisterUserSession(*this);
    recorder_.Withdraw();
    mediaServer_.Withdraw();
    laserController_.Withdraw();
    universes_.Unregister();
    if (peer_)
        peer_->HandleSessionEnd();
}

String CITPSession::GetName() const {
    return Format(U"{0} ({1})", universes_.GetConsoleName(), Core::Networking::FormatIPv4Address(address_));
}

String CITPSession::GetStreamKey(uint16_t stream) const {
    return Format(U"CITP/{0}/{1}", universes_.GetConsoleName(), stream);
}

String CITPSession::GetShowName() const {
    const std::lock_guard lock(showNameMutex_);
    return showName_;
}

void CITPSession::SetShow(Type type, const String& name) {
    type_ = type;
    const std::lock_guard lock(showNameMutex_);
    showName_ = name;
}

void CITPSession::RequestFixtureList() {
    if (type_ == Type::Console)
        Send(FPTC_SendPatch());
    else
        Send(QVEX_FixtureListRequest());
}

/// So far, consoles only get answers.
void CITPSession::SendFixtureList(const std::vector<Base::FixtureData>& fixtures, FixtureListKind,
                                  uint16_t request) {
    if (IsFlooded())
        return;
    if (type_ == Type::Console) {
        for (const Base::FixtureData& fixture : fixtures) {
            if (!fixture.universe.IsNil() && fixture.channel != 0)
                Send(FPTC_Patch{fixture.channel, fixture.universeIndex, 0, fixture.patchChannel,
                                fixture.channelCount, fixture.make, fixture.name});
        }
        return;
    }
    QVEX_FixtureList list;
    for (const Base::FixtureData& fixture : fixtures)
        list.fixtures.push_back(Describe(fixture, isBeamAxisWanted_));
    std::ranges::stable_sort(list.fixtures, [](const auto& a, const auto& b) {
        return QVEX_FixtureList::FixturePatchComparer().Compare(a, b) < 0;
    });
    Answer(request, std::move(list));
}

void CITPSession::SendFixtureSelection(const Channels&, const Channels& newlySelected,
                                       const Channels& deselected, const Identifiers& identifiers) {
    if (type_ != Type::Console) {
        Send(QVEX_FixtureSelection{identifiers});
        return;
    }
    if (!deselected.empty())
        Send(FSEL_Deselect{deselected});
    if (!newlySelected.empty())
        Send(FSEL_Select{false, 0, newlySelected});
}

void CITPSession::SendShowState(bool isLinked, const String& showName) {
    if (isLinked)
        Send(QVEX_EnterShow{showName});
    else
        Send(QVEX_LeaveShow());
}

/// Null when the connection has failed at once.
void CITPSession::OnAccepted(std::unique_ptr<Core::Networking::TCPSocket> connection) {
    if (!connection) {
        provider_.EndSession(*this); // Nothing of this is there any more.
        return;
    }
    Open(std::move(connection));
    Send(PINF_PeerName{provider_.GetPeerName()});
    Send(Capabilities);
    Send(QVEX_GetLaserFeedList());
}

void CITPSession::OnClose(Core::Networking::TCPSocket&) {
    provider_.EndSession(*this);
}

void CITPSession::HandleReadError(Base::VCPDevice& device) {
    Core::Log(Core::LogLevel::Information, U"Communication::Providers::CITPSession::HandleReadError()",
              Format(U"VCP device {0} read error occured.", device.GetNumber()));
    provider_.EndSession(*this);
}

/// A console on USB has no other way to learn that the program is there.
void CITPSession::OnTimer(int) {
    Send(PINF_PeerName{provider_.GetPeerName()});
}

void CITPSession::HandleCITPMessage(std::span<const uint8_t> message) {
    Core::IO::MemoryStreamReader reader(message);
    const std::optional<CITPRequest> request = CITPRequest::Read(reader);
    if (!request)
        return;
    switch (request->layer) {
    case PINF:
        DispatchCITP(PeerHandlers, *this, *request);
        break;
    case SDMX:
        universes_.HandleMessage(*request);
        break;
    case FPTC:
        reader.Read<uint32_t>(); // The hint.
        DispatchCITP(PatchHandlers, *this, *request);
        break;
    case FSEL:
        DispatchCITP(SelectionHandlers, *this, *request);
        break;
    case QVEX:
        HandleShowMessage(*request);
        break;
    case MSEX:
        mediaServer_.HandleMessage(*request);
        break;
    }
}

void CITPSession::HandleShowMessage(const CITPRequest& request) {
    const CITPOutcome outcome = DispatchCITP(ShowHandlers, *this, request);
    if (outcome == CITPOutcome::Damaged)
        Answer(request.index, QVEX_NACK{QVEX_NACK::DamagedMessage});
    else if (outcome == CITPOutcome::Unknown && !std::ranges::count(IgnoredShowMessages, request.code))
        Answer(request.index, QVEX_NACK{QVEX_NACK::UnknownMessage});
}

/// A console that says its name again has changed it.
void CITPSession::Handle(const PINF_PeerName& message) {
    universes_.SetConsoleName(CleanText(message.name));
    if (!peer_ && !std::exchange(isRegistered_, true))
        provider_.GetManager().RegisterUserSession(*this);
}

void CITPSession::Handle(const FPTC_SendPatch& message) {
    Dispatch(&Base::UserSessionHandler::HandleFixtureListRequest, message.fixtures, uint16_t{0});
}

void CITPSession::Handle(const FSEL_Select& message) {
    Dispatch<const Channels&, bool>(&Base::UserSessionHandler::HandleFixtureSelection, message.fixtures,
                                    message.isComplete);
}

void CITPSession::Handle(const FSEL_Deselect& message) {
    Dispatch(&Base::UserSessionHandler::HandleFixtureDeselection, message.fixtures);
}

/// There is none.
void CITPSession::Handle(const QVEX_GetLiveViewStatus&, uint16_t requestIndex) {
    Answer(requestIndex, QVEX_LiveViewStatus());
}

void CITPSession::Handle(const QVEX_GetLiveViewImage&, uint16_t requestIndex) {
    Answer(requestIndex, QVEX_NACK{QVEX_NACK::NoImage});
}

void CITPSession::Handle(const QVEX_EnterShow& message) {
    const String name = CleanText(message.showName);
    SetShow(Type::InShow, name);
    Dispatch(&Base::UserSessionHandler::HandleShowEntered, name);
}

void CITPSession::Handle(const QVEX_LeaveShow&) {
    SetShow(Type::OutsideShow, {});
    Dispatch(&Base::UserSessionHandler::HandleShowLeft);
}

void CITPSession::Handle(const QVEX_SetRotationMode& message) {
    isBeamAxisWanted_ = message.mode == QVEX_SetRotationMode::OfBeamAxis;
}

void CITPSession::Handle(const QVEX_FixtureListRequest&, uint16_t requestIndex) {
    Dispatch(&Base::UserSessionHandler::HandleFixtureListRequest, Channels(), requestIndex);
}

void CITPSession::Handle(const QVEX_FixtureSelection& message) {
    Dispatch<const Identifiers&>(&Base::UserSessionHandler::HandleFixtureSelection,
                                 message.consoleIdentifiers);
}

void CITPSession::Handle(const QVEX_FixtureConsoleStatus& message) {
    std::vector<Base::FixtureStatus> fixtures;
    for (const auto& fixture : message.fixtures)
        fixtures.push_back({fixture.consoleIdentifier, fixture.isFirstSet, fixture.isSecondSet});
    Dispatch(&Base::UserSessionHandler::HandleFixtureStatus, fixtures);
}

} // namespace Communication::Providers
