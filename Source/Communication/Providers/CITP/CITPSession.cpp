#include "Communication/Providers/CITP/CITPSession.h"

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Providers/CITP/CITP.h"
#include "Communication/Providers/CITP/CITPMessageTable.h"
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

/// What this program does with levels, by the numbers of the protocol.
const SDMX_Capabilities Capabilities{{2, 3, 101, 102, 105}};

constexpr CITPMessageHandler<CITPSession> PeerHandlers[] = {HandleCITP<CITPSession, PINF_PeerName>};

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

} // namespace

CITPSession::CITPSession(CITP& provider, const String& name, uint32_t address)
    : provider_(provider), address_(address), universes_(*this, name) {}

CITPSession::CITPSession(CITP& provider, const String& name, Base::VCPDevice& device)
    : provider_(provider), address_(0), deviceNumber_(device.GetNumber()), universes_(*this, name) {
    Open(device);
    provider_.GetEventManager().AddTimer(this, GreetingTimer, GreetingPeriod);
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
    universes_.Unregister();
}

String CITPSession::GetName() const {
    return Format(U"{0} ({1})", universes_.GetConsoleName(), Core::Networking::FormatIPv4Address(address_));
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
    const auto header = reader.Read<Header>();
    if (header.partCount != 1)
        return;
    const auto code = reader.Read<uint32_t>();
    if (reader.IsFailed())
        return;
    switch (header.layer) {
    case PINF:
        DispatchCITP(PeerHandlers, *this, code, reader);
        break;
    case SDMX:
        universes_.HandleMessage(code, reader);
        break;
    case QVEX:
        HandleShowMessage(code, header.requestIndex);
        break;
    }
}

void CITPSession::HandleShowMessage(uint32_t code, uint16_t requestIndex) {
    if (!std::ranges::count(IgnoredShowMessages, code))
        Answer(requestIndex, QVEX_NACK{QVEX_NACK::UnknownMessage});
}

/// A console that says its name again has changed it.
void CITPSession::Handle(const PINF_PeerName& message) {
    universes_.SetConsoleName(CleanText(message.name));
    if (!std::exchange(isRegistered_, true))
        provider_.GetManager().RegisterUserSession(*this);
}

} // namespace Communication::Providers
