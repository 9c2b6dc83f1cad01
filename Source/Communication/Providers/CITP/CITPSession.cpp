/*
 * Carries one CITP session between its connection, a socket or a device, and the program's session
 * handler. Incoming messages are sorted by layer and looked up in tables of codes, which lead to
 * the Handle overloads; these turn them into fixture data and pass it on with Dispatch. The
 * functions for sending fixtures go the other way and choose by type_: a plain console gets patch
 * and selection messages that name channels, while a peer that has told of entering or leaving a
 * show gets QVEX messages with identifiers. End takes the session out of whatever it was
 * registered with.
 */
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

// A message listed in one of these tables needs a Handle overload in the session, or the table
// doesn't compile.
constexpr CITPMessageHandler<CITPSession> PeerHandlers[] = {HandleCITP<CITPSession, PINF_PeerName>};

constexpr CITPMessageHandler<CITPSession> PatchHandlers[] = {
    HandleCITP<CITPSession, FPTC_Patch>,
    HandleCITP<CITPSession, FPTC_Unpatch>,
    HandleCITP<CITPSession, FPTC_SendPatch>,
};

constexpr CITPMessageHandler<CITPSession> SelectionHandlers[] = {
    HandleCITP<CITPSession, FSEL_Select>,
    HandleCITP<CITPSession, FSEL_Deselect>,
};

constexpr CITPMessageHandler<CITPSession> ShowHandlers[] = {
    HandleCITP<CITPSession, QVEX_GetLiveViewStatus>,
    HandleCITP<CITPSession, QVEX_GetLiveViewImage>,
    HandleCITP<CITPSession, QVEX_SetCueRecordingCapabilities>,
    HandleCITP<CITPSession, QVEX_SetClearRecorderCapability>,
    HandleCITP<CITPSession, QVEX_EnterShow>,
    HandleCITP<CITPSession, QVEX_LeaveShow>,
    HandleCITP<CITPSession, QVEX_SetRotationMode>,
    HandleCITP<CITPSession, QVEX_FixtureListRequest>,
    HandleCITP<CITPSession, QVEX_FixtureList>,
    HandleCITP<CITPSession, QVEX_FixtureModify>,
    HandleCITP<CITPSession, QVEX_FixtureRemove>,
    HandleCITP<CITPSession, QVEX_FixtureIdentify>,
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

/// Consoles without a show of this program's kind know no others.
bool IsPatched(const Base::FixtureData& fixture) {
    // The patch messages name a fixture by its channel, so one with channel 0 can't be told to
    // such a console, even when it has a universe.
    return !fixture.universe.IsNil() && fixture.channel != 0;
}

FPTC_Patch MakePatch(const Base::FixtureData& fixture) {
    // Two kinds of channel meet here. The console's number for the fixture goes into the message's
    // field fixture, and the place in the universe goes into channel. The 0 is the reserved byte.
    return {fixture.channel,      fixture.universeIndex, 0,           fixture.patchChannel,
            fixture.channelCount, fixture.make,          fixture.name};
}

QVEX_FixturePlace MakePlace(const Base::FixtureData& fixture, bool isBeamAxisWanted) {
    // Unlike IsPatched, this doesn't ask for a channel number, because QVEX messages name fixtures
    // by identifier.
    const bool isPatched = !fixture.universe.IsNil();
    // The values stand in the order of the record's fields. Without a universe, the universe index
    // and patch channel go out as 0, whatever the fixture data still holds, and a missing rotation
    // goes out as a default vector.
    return {isPatched,
            isPatched ? fixture.universeIndex : uint8_t{0},
            isPatched ? fixture.patchChannel : uint16_t{0},
            fixture.unit,
            fixture.channel,
            fixture.circuit,
            fixture.note,
            fixture.position,
            (isBeamAxisWanted ? fixture.beamAxisRotation : fixture.rotation).value_or(Vector3f())};
}

QVEX_FixtureList::Fixture MakeEntry(const Base::FixtureData& fixture, bool isBeamAxisWanted) {
    using Type = QVEX_FixtureList::IdentifierType;
    // The empty braces are the list of identifiers, which the calls below fill.
    QVEX_FixtureList::Fixture entry{fixture.consoleIdentifier,
                                    fixture.make,
                                    fixture.name,
                                    fixture.modeName,
                                    fixture.channelCount,
                                    fixture.isSingleChannel,
                                    {},
                                    MakePlace(fixture, isBeamAxisWanted)};
    entry.AddIdentifier(Type::Library, fixture.libraryIdentifier);
    entry.AddIdentifier(Type::Mode, fixture.modeIdentifier);
    entry.AddIdentifier(Type::Fixture, fixture.fixtureIdentifier);
    return entry;
}

QVEX_FixtureList::ListKind GetListKind(Base::UserSessionHandler::FixtureListKind kind) {
    using Kind = Base::UserSessionHandler::FixtureListKind;
    // Any kind other than these two goes out as an answer.
    return kind == Kind::NewFixtures         ? QVEX_FixtureList::NewFixtures
           : kind == Kind::ExchangedFixtures ? QVEX_FixtureList::ExchangedFixtures
                                             : QVEX_FixtureList::Answer;
}

} // namespace

// There is no connection yet; OnAccepted brings it or ends the session.
CITPSession::CITPSession(CITP& provider, const String& name, uint32_t address)
    : provider_(provider), address_(address), universes_(*this, name) {}

// The device is already there, so the session opens at once. A set deviceNumber_ also tells End
// that there is a greeting timer to remove.
CITPSession::CITPSession(CITP& provider, const String& name, Base::VCPDevice& device)
    : provider_(provider), address_(0), deviceNumber_(device.GetNumber()), universes_(*this, name) {
    Open(device);
    provider_.GetEventManager().AddTimer(this, GreetingTimer, GreetingPeriod);
}

// The peer must outlive the session, which keeps a pointer to it. This pointer also marks the
// other end as a media server, which is not registered as a user session. Connect has to follow.
CITPSession::CITPSession(CITP& provider, CITPPeer& peer)
    : provider_(provider), address_(peer.address), peer_(&peer), universes_(*this, peer.name) {}

// Only for a session that was made with a peer, since the port is read from it. When this returns
// false, nothing has been opened or sent.
bool CITPSession::Connect() {
    auto connection = std::make_unique<Core::Networking::TCPSocket>();
    // The socket belongs to the media event manager, not to the one that runs the greeting timer.
    if (!connection->Connect(provider_.GetMediaEventManager(), this, address_, peer_->listeningPort,
                             LongestConnect))
        return false;
    Open(std::move(connection));
    Send(PINF_PeerName{provider_.GetPeerName()});
    // The layer versions 1.0, 1.1 and 1.2, with the major number in the high byte.
    Send(MSEX_ClientInformation{{0x0100, 0x0101, 0x0102}});
    return true;
}

// Undoes what the start of the session and the first peer name have set up. Each step that depends
// on the kind of session has its own condition, so this also fits one that never got a connection
// or a name.
void CITPSession::End() {
    if (deviceNumber_) {
        Core::Log(Core::LogLevel::Information, U"Communication::Providers::CITPSession::~CITPSession()",
                  Format(U"VCP device {0} session terminated", *deviceNumber_));
        provider_.GetEventManager().RemoveTimer(this, GreetingTimer);
    }
    Close();
    DismissHandler();
    // Unset when the other end hasn't told its name, and for media servers.
    if (isRegistered_)
        provider_.GetManager().UnregisterUserSession(*this);
    recorder_.Withdraw();
    mediaServer_.Withdraw();
    laserController_.Withdraw();
    universes_.Unregister();
    // The peer then counts as not connected and not calling, so the peer list may forget it, or
    // try it again after a new announcement.
    if (peer_)
        peer_->HandleSessionEnd();
}

String CITPSession::GetName() const {
    return Format(U"{0} ({1})", universes_.GetConsoleName(), Core::Networking::FormatIPv4Address(address_));
}

// Stream 3 of a console named Desk has the key CITP/Desk/3. The key is built from the current
// name, so it changes when the console renames itself.
String CITPSession::GetStreamKey(uint16_t stream) const {
    return Format(U"CITP/{0}/{1}", universes_.GetConsoleName(), stream);
}

String CITPSession::GetShowName() const {
    // The name is copied under the lock, so the caller holds nothing that SetShow could change
    // meanwhile.
    const std::lock_guard lock(showNameMutex_);
    return showName_;
}

// Entering and leaving a show both lead here. Either way the type is then no longer Console, and
// fixtures go out as QVEX messages from then on.
void CITPSession::SetShow(Type type, const String& name) {
    type_ = type;
    const std::lock_guard lock(showNameMutex_);
    showName_ = name;
}

void CITPSession::RequestFixtureList() {
    // A plain console answers with one FPTC_Patch for each fixture, and these reach the handler
    // singly as ConsolePatch. The QVEX request is answered with a single list.
    if (type_ == Type::Console)
        Send(FPTC_SendPatch());
    else
        Send(QVEX_FixtureListRequest());
}

/// A flood of requests is left without answers, but a change is told in any case.
void CITPSession::SendFixtureList(const std::vector<Base::FixtureData>& fixtures, FixtureListKind kind,
                                  uint16_t request) {
    if (kind == FixtureListKind::Answer && IsFlooded())
        return;
    if (type_ == Type::Console) {
        // Patch messages are sent one for each fixture and without the request index, which only
        // the QVEX list below carries.
        FPTC_Unpatch unpatch;
        std::vector<FPTC_Patch> patches;
        for (const Base::FixtureData& fixture : fixtures) {
            if (!IsPatched(fixture))
                continue;
            unpatch.fixtures.push_back(fixture.channel);
            patches.push_back(MakePatch(fixture));
        }
        // The old fixtures have to leave their channels before the new ones arrive. When channels
        // 5 and 7 are exchanged, one unpatch for both goes first, then a patch for 5 and a patch
        // for 7.
        if (kind == FixtureListKind::ExchangedFixtures && !patches.empty())
            Send(std::move(unpatch));
        for (FPTC_Patch& patch : patches)
            Send(std::move(patch));
        return;
    }
    QVEX_FixtureList list{GetListKind(kind), {}};
    for (const Base::FixtureData& fixture : fixtures)
        list.fixtures.push_back(MakeEntry(fixture, isBeamAxisWanted_));
    // Stable, so fixtures that the comparer holds equal keep the order in which they were given.
    std::ranges::stable_sort(list.fixtures, [](const auto& a, const auto& b) {
        return QVEX_FixtureList::FixturePatchComparer().Compare(a, b) < 0;
    });
    Send(std::move(list), request);
}

/// Other consoles know fixtures by their channels alone. So a new channel can't be told to them.
void CITPSession::SendFixtureModify(const std::vector<Base::FixtureModificationData>& changes) {
    using Change = Base::FixtureModificationData;
    if (type_ != Type::Console) {
        // All changes share one message. Each entry has the bits that tell what changed, but the
        // place is always filled in whole.
        QVEX_FixtureModify message;
        for (const Change& change : changes)
            message.fixtures.push_back({change.fixture.consoleIdentifier, change.changes,
                                        MakePlace(change.fixture, isBeamAxisWanted_)});
        Send(std::move(message));
        return;
    }
    Channels unpatched;
    for (const Change& change : changes) {
        // A patch change without a universe means that the fixture was unpatched. Channel 0 is
        // left out, because the console couldn't tell which fixture is meant.
        if (change.changes & Change::Patch && change.fixture.universe.IsNil() && change.fixture.channel != 0)
            unpatched.push_back(change.fixture.channel);
    }
    if (!unpatched.empty())
        Send(FPTC_Unpatch{unpatched});
    for (const Change& change : changes) {
        // Of these two bits Patch must be set and Channel must not; other bits make no difference.
        // A fixture that got a new place and a new channel number in one change is therefore not
        // sent.
        if ((change.changes & (Change::Patch | Change::Channel)) == Change::Patch &&
            IsPatched(change.fixture))
            Send(MakePatch(change.fixture));
    }
}

// The type decides which of the two lists is used, and when that one is empty nothing is sent.
void CITPSession::SendFixtureRemove(const Channels& channels, const Identifiers& identifiers) {
    if (type_ != Type::Console) {
        if (!identifiers.empty())
            Send(QVEX_FixtureRemove{identifiers});
    } else if (!channels.empty()) {
        Send(FPTC_Unpatch{channels});
    }
}

void CITPSession::SendFixtureSelection(const Channels&, const Channels& newlySelected,
                                       const Channels& deselected, const Identifiers& identifiers) {
    if (type_ != Type::Console) {
        // Goes out even without identifiers, while the channel messages below are left out when
        // they have nothing to name.
        Send(QVEX_FixtureSelection{identifiers});
        return;
    }
    // A plain console is told only the difference. When the selection goes from channels 1 and 2
    // to 2 and 3, it gets a deselect for 1 and a select for 3. The false in the select says that
    // the list isn't complete, so channel 2 stays selected.
    if (!deselected.empty())
        Send(FSEL_Deselect{deselected});
    if (!newlySelected.empty())
        Send(FSEL_Select{false, 0, newlySelected});
}

void CITPSession::SendShowState(bool isLinked, const String& showName) {
    // Doesn't look at type_, so a plain console is told as well.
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
    // The greeting of a console: unlike Connect, it tells what is done with levels and asks for
    // the laser feeds, and says nothing of MSEX versions.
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
    // Has to stay last, as the session is gone afterwards.
    provider_.EndSession(*this);
}

/// A console on USB has no other way to learn that the program is there.
void CITPSession::OnTimer(int) {
    Send(PINF_PeerName{provider_.GetPeerName()});
}

void CITPSession::HandleCITPMessage(std::span<const uint8_t> message) {
    // The request refers to this reader and doesn't copy it. The handlers read on from where it
    // stands, so it must live until they are done.
    Core::IO::MemoryStreamReader reader(message);
    const std::optional<CITPRequest> request = CITPRequest::Read(reader);
    if (!request)
        return;
    switch (request->layer) {
    case PINF:
        // The outcome is dropped here, as for the patch and the selection: unknown or damaged
        // messages of these layers get no answer.
        DispatchCITP(PeerHandlers, *this, *request);
        break;
    case SDMX:
        universes_.HandleMessage(*request);
        break;
    case FPTC:
        // Patch messages have four more bytes between the code and the fields, and Encode writes
        // them as 0. If they weren't skipped, the first fields would be read from them.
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
    // Show messages are the ones that this session refuses aloud, under the index of the request.
    // QVEX_NACK is among the ignored codes, so a refusal is not met with another refusal.
    const CITPOutcome outcome = DispatchCITP(ShowHandlers, *this, request);
    if (outcome == CITPOutcome::Damaged)
        Answer(request.index, QVEX_NACK{QVEX_NACK::DamagedMessage});
    else if (outcome == CITPOutcome::Unknown && !std::ranges::count(IgnoredShowMessages, request.code))
        Answer(request.index, QVEX_NACK{QVEX_NACK::UnknownMessage});
}

/// A console that says its name again has changed it.
void CITPSession::Handle(const PINF_PeerName& message) {
    // Set before the registration, so the session already has its name when the manager gets to
    // know it.
    universes_.SetConsoleName(CleanText(message.name));
    // The exchange gives false only for the first name, so later ones change the name without
    // registering again. For a media server it isn't reached, and the flag stays unset for End.
    if (!peer_ && !std::exchange(isRegistered_, true))
        provider_.GetManager().RegisterUserSession(*this);
}

// The reverse of MakePatch. The console sends its fixtures singly, so each becomes a list of one,
// and its kind ConsolePatch sets it apart from a whole list.
void CITPSession::Handle(const FPTC_Patch& message) {
    Base::FixtureData fixture;
    fixture.universe = universes_.FindIdentity(message.universe);
    fixture.universeIndex = message.universe;
    fixture.patchChannel = message.channel;
    fixture.channelCount = message.channelCount;
    fixture.make = message.make;
    fixture.name = message.name;
    fixture.channel = message.fixture;
    Dispatch(&Base::UserSessionHandler::HandleFixtureList, std::vector{fixture},
             FixtureListKind::ConsolePatch);
}

void CITPSession::Handle(const FPTC_Unpatch& message) {
    std::vector<Base::FixtureModificationData> changes;
    for (const uint16_t channel : message.fixtures) {
        // Only the channel is filled in. The Patch bit without a universe says that the fixture is
        // no longer patched, which is how SendFixtureModify reads it too.
        Base::FixtureModificationData& change = changes.emplace_back();
        change.changes = Base::FixtureModificationData::Patch;
        change.fixture.channel = channel;
    }
    Dispatch(&Base::UserSessionHandler::HandleFixtureModify, changes);
}

void CITPSession::Handle(const FPTC_SendPatch& message) {
    // The index is 0 because SendFixtureList puts none into patch messages anyway.
    Dispatch(&Base::UserSessionHandler::HandleFixtureListRequest, message.fixtures, uint16_t{0});
}

void CITPSession::Handle(const FSEL_Select& message) {
    // HandleFixtureSelection has one overload for channels and one for identifiers, and the types
    // given here pick the first.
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
    // Refused with an answer, so the other end needn't wait for a picture.
    Answer(requestIndex, QVEX_NACK{QVEX_NACK::NoImage});
}

void CITPSession::Handle(const QVEX_EnterShow& message) {
    const String name = CleanText(message.showName);
    // Before the dispatch, so a handler that sends fixtures at once already uses the QVEX
    // messages. Leaving a show keeps the same order.
    SetShow(Type::InShow, name);
    Dispatch(&Base::UserSessionHandler::HandleShowEntered, name);
}

void CITPSession::Handle(const QVEX_LeaveShow&) {
    SetShow(Type::OutsideShow, {});
    Dispatch(&Base::UserSessionHandler::HandleShowLeft);
}

void CITPSession::Handle(const QVEX_SetRotationMode& message) {
    // Holds for both directions: MakePlace chooses the rotation to send by it, and ReadPlace the
    // one to store. Any other mode stands for the rotation of the fixture.
    isBeamAxisWanted_ = message.mode == QVEX_SetRotationMode::OfBeamAxis;
}

void CITPSession::Handle(const QVEX_FixtureListRequest&, uint16_t requestIndex) {
    // An empty list of channels asks for all fixtures, as in FPTC_SendPatch. The index goes along
    // so that SendFixtureList can put it into the answer.
    Dispatch(&Base::UserSessionHandler::HandleFixtureListRequest, Channels(), requestIndex);
}

void CITPSession::ReadPlace(const QVEX_FixturePlace& place, Base::FixtureData& fixture) const {
    // The universe stays unset for an unpatched fixture, and that is what marks it as unpatched.
    // The index and the patch channel are taken over in any case.
    if (place.isPatched)
        fixture.universe = universes_.FindIdentity(place.universe);
    fixture.universeIndex = place.universe;
    fixture.patchChannel = place.address;
    fixture.unit = place.unit;
    fixture.channel = place.channel;
    fixture.circuit = place.circuit;
    fixture.note = place.note;
    fixture.position = place.position;
    // Only the rotation that the peer was told to send, or asked for, gets a value; the other
    // stays as it was.
    if (isBeamAxisWanted_)
        fixture.beamAxisRotation = place.rotation;
    else
        fixture.rotation = place.rotation;
}

void CITPSession::Handle(const QVEX_FixtureList& message) {
    using Type = QVEX_FixtureList::IdentifierType;
    std::vector<Base::FixtureData> fixtures;
    for (const QVEX_FixtureList::Fixture& entry : message.fixtures) {
        // The reference is good only until the next entry is added, as the vector may then move
        // its items.
        Base::FixtureData& fixture = fixtures.emplace_back();
        fixture.consoleIdentifier = entry.consoleIdentifier;
        fixture.channelCount = entry.channelCount;
        fixture.isSingleChannel = entry.isSingleChannel;
        fixture.libraryIdentifier = entry.FindIdentifier(Type::Library);
        fixture.modeIdentifier = entry.FindIdentifier(Type::Mode);
        fixture.fixtureIdentifier = entry.FindIdentifier(Type::Fixture);
        fixture.make = entry.make;
        fixture.name = entry.name;
        fixture.modeName = entry.modeName;
        ReadPlace(entry.place, fixture);
    }
    // Not quite the reverse of GetListKind: here any number that is neither of the two named kinds
    // counts as new fixtures.
    const FixtureListKind kind = message.kind == QVEX_FixtureList::Answer ? FixtureListKind::Answer
                                 : message.kind == QVEX_FixtureList::ExchangedFixtures
                                     ? FixtureListKind::ExchangedFixtures
                                     : FixtureListKind::NewFixtures;
    Dispatch(&Base::UserSessionHandler::HandleFixtureList, fixtures, kind);
}

void CITPSession::Handle(const QVEX_FixtureModify& message) {
    std::vector<Base::FixtureModificationData> changes;
    for (const QVEX_FixtureModify::Fixture& entry : message.fixtures) {
        Base::FixtureModificationData& change = changes.emplace_back();
        // Bits that the program doesn't know are dropped, so the handler sees none but its own.
        change.changes = entry.changes & Base::FixtureModificationData::All;
        change.fixture.consoleIdentifier = entry.consoleIdentifier;
        // The place is filled in whole, and the bits above tell the handler which parts of it are
        // new.
        ReadPlace(entry.place, change.fixture);
    }
    Dispatch(&Base::UserSessionHandler::HandleFixtureModify, changes);
}

void CITPSession::Handle(const QVEX_FixtureRemove& message) {
    Dispatch(&Base::UserSessionHandler::HandleFixtureRemove, message.consoleIdentifiers);
}

void CITPSession::Handle(const QVEX_FixtureIdentify& message) {
    std::vector<Base::FixtureIdentificationData> fixtures;
    // Each entry ties a fixture to the identifier that the console uses for it.
    for (const QVEX_FixtureIdentify::Fixture& fixture : message.fixtures)
        fixtures.push_back({fixture.fixture, fixture.consoleIdentifier});
    Dispatch(&Base::UserSessionHandler::HandleFixtureIdentify, fixtures);
}

void CITPSession::Handle(const QVEX_FixtureSelection& message) {
    // The type picks the overload for identifiers. It takes no flag for a complete selection, as
    // the one for channels does.
    Dispatch<const Identifiers&>(&Base::UserSessionHandler::HandleFixtureSelection,
                                 message.consoleIdentifiers);
}

// Both flags are passed on as they came, under the console's identifier for the fixture. A message
// without fixtures still reaches the handler, with an empty list.
void CITPSession::Handle(const QVEX_FixtureConsoleStatus& message) {
    std::vector<Base::FixtureStatus> fixtures;
    for (const auto& fixture : message.fixtures)
        fixtures.push_back({fixture.consoleIdentifier, fixture.isFirstSet, fixture.isSecondSet});
    Dispatch(&Base::UserSessionHandler::HandleFixtureStatus, fixtures);
}

} // namespace Communication::Providers
