/*
 * Speaks with a media server: it learns the server's version and formats, lists its video sources
 * as streams and keeps asking for pictures of those that are watched. The description must come
 * first, since it registers the server, starts the timer and asks for the sources. Messages change
 * version, formats and streams under the mutex, and the timer takes copies of them.
 */
#include "Communication/Providers/CITP/CITPMediaServer.h"

#include "Communication/Providers/CITP/CITP.h"
#include "Core/Networking/IPv4Address.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using namespace CITPProtocol;

using Core::Types::Format;
using Core::Types::Ref;

namespace {

constexpr int RequestTimer = 103;
// Shorter than the three seconds that a request lasts, so that a watched stream is asked for again
// a second before it would run out.
constexpr uint32_t RequestPeriod = 2000; ///< ms
constexpr uint8_t RequestLength = 3;     ///< seconds

constexpr uint16_t NewestVersion = 0x0102;

/// Anybody can list sources.
constexpr size_t MostStreams = 256;

constexpr CITPMessageHandler<CITPMediaServer> Handlers[] = {
    HandleCITP<CITPMediaServer, MSEX_ServerInformation2>,
    HandleCITP<CITPMediaServer, MSEX_VideoSources>,
};

// For versions 1.0 and 1.1. Pictures are in this table but not in the one for the newest version.
constexpr CITPMessageHandler<CITPMediaServer> OlderHandlers[] = {
    HandleCITP<CITPMediaServer, MSEX_ServerInformation>,
    HandleCITP<CITPMediaServer, MSEX_VideoSources>,
    HandleCITP<CITPMediaServer, MSEX_StreamFrame>,
};

/// Refusals, and what servers tell everybody: the state of their layers, and new files.
constexpr uint32_t UnansweredMessages[] = {MSEX_Nack::Kind.code, Tag("LSta"), Tag("ELUp")};

CITPOutcome Dispatch(CITPMediaServer& server, const CITPRequest& request) {
    if (request.version == NewestVersion)
        return DispatchCITP(Handlers, server, request);
    if (request.version == 0x0100 || request.version == 0x0101)
        return DispatchCITP(OlderHandlers, server, request);
    return CITPOutcome::Unknown;
}

using Streams = std::vector<Ref<CITPVideoStream>>;

/// Null when there is none.
Ref<CITPVideoStream> Find(const Streams& streams, uint16_t identifier) {
    const auto found = std::ranges::find(streams, identifier, &CITPVideoStream::GetIdentifier);
    return found == streams.end() ? nullptr : *found;
}

} // namespace

CITPMediaServer::CITPMediaServer(CITPSession& session)
    : MediaServer(session.GetProvider().GetManager()), session_(session) {}

/// "Test (10.0.0.1), Player 1.2", or "Player 1.2" when the server calls itself by its product.
Core::Types::String CITPMediaServer::GetName() const {
    // Both names are fetched before the lock is taken, so that the session isn't called under it.
    const String name = session_.GetUniverses().GetConsoleName();
    const String nameWithAddress = session_.GetName();
    const std::lock_guard lock(mutex_);
    const String product = Format(U"{0} {1}", product_, productVersion_);
    return name == product_ ? product : Format(U"{0}, {1}", nameWithAddress, product);
}

Base::MediaServer::Entry CITPMediaServer::CreateEntry() const {
    return {GetIdentity(), GetName(), Core::Networking::FormatIPv4Address(session_.GetAddress())};
}

/// A server that has described itself gets answers as its own version has them.
void CITPMediaServer::HandleMessage(const CITPRequest& request) {
    const CITPOutcome outcome = Dispatch(*this, request);
    // Read after the dispatch, so a description that has just been handled already counts. Zero
    // means that there was none yet, and the message's own version decides.
    const uint16_t version = version_ ? version_ : request.version;
    if (outcome != CITPOutcome::Handled && version == NewestVersion &&
        !std::ranges::count(UnansweredMessages, request.code))
        session_.Answer(request.index, MSEX_Nack{request.code});
}

void CITPMediaServer::Handle(const MSEX_ServerInformation& message) {
    // This older description brings no list of formats, so these two are taken for granted.
    HandleInformation(message, {Tag("RGB8"), Tag("JPEG")});
}

void CITPMediaServer::Handle(const MSEX_ServerInformation2& message) {
    uuid_ = message.uuid;
    HandleInformation(message, message.streamFormats);
}

template <typename Message>
void CITPMediaServer::HandleInformation(const Message& message, std::vector<uint32_t> formats) {
    // Must be read before the version is stored below. Later descriptions only refresh the details
    // and ask for the sources again.
    const bool isNew = version_ == 0;
    {
        const std::lock_guard lock(mutex_);
        version_ = message.version;
        product_ = CleanText(message.productName);
        productVersion_ = Format(U"{0}.{1}", message.productVersionMajor, message.productVersionMinor);
        formats_ = std::move(formats);
    }
    if (isNew) {
        Register();
        Core::EventManager& thread = session_.GetProvider().GetMediaEventManager();
        thread.AddTimer(this, RequestTimer, RequestPeriod);
        if (!session_.GetPeer()) // It came as consoles do, who mustn't wait for its pictures.
            session_.MoveTo(thread);
    }
    session_.Answer(0, MSEX_GetVideoSources{message.version});
}

/// Streams that are no longer listed go.
void CITPMediaServer::Handle(const MSEX_VideoSources& message) {
    // The server isn't registered before it has described itself, so its streams can't be either.
    if (version_ == 0)
        return;
    Streams streams;
    Streams newStreams;
    for (const MSEX_VideoSources::Source& source : message.sources) {
        // Of several sources with one identifier the first counts. Those beyond 256 are left out.
        if (streams.size() == MostStreams || Find(streams, source.identifier))
            continue;
        // A stream that is already known keeps its object, so whoever watches it isn't disturbed
        // by a new list.
        Ref<CITPVideoStream> stream = Find(streams_, source.identifier);
        if (stream)
            stream->SetSource(source);
        else
            stream = newStreams.emplace_back(new CITPVideoStream(*this, session_, source));
        streams.push_back(stream);
    }
    {
        const std::lock_guard lock(mutex_);
        streams_.swap(streams);
    }
    // The swap has left the old list here. From 1, 2 to 2, 3 this unregisters 1, keeps 2, and the
    // loop after it registers 3.
    for (const Ref<CITPVideoStream>& stream : streams) {
        if (!Find(streams_, stream->GetIdentifier()))
            stream->Unregister();
    }
    for (const Ref<CITPVideoStream>& stream : newStreams)
        stream->Register();
}

/// Pictures that nobody looks at may be meant for others on the network.
void CITPMediaServer::Handle(const MSEX_StreamFrame& message) {
    const Ref<CITPVideoStream> stream = Find(streams_, message.source);
    if (stream && stream->IsWatched())
        stream->HandleFrame(message);
}

void CITPMediaServer::OnTimer(int) {
    // Copied under the lock and used without it, so that sending holds up nobody who needs the
    // mutex. The references keep the streams alive even if a new list drops them meanwhile.
    std::unique_lock lock(mutex_);
    const uint16_t version = version_;
    const std::vector<uint32_t> formats = formats_;
    const Streams streams = streams_;
    lock.unlock();
    for (const Ref<CITPVideoStream>& stream : streams) {
        // No message ends a stream: once nobody watches, it isn't asked for again and its last
        // request runs out.
        if (!stream->IsWatched())
            continue;
        MSEX_RequestStream request = stream->CreateRequest(session_.GetProvider().GetVideoFormat(), formats);
        request.version = version;
        request.timeout = RequestLength;
        session_.Send(request);
    }
}

void CITPMediaServer::Withdraw() {
    // Without a description neither the timer nor a registration exists.
    if (version_ == 0)
        return;
    // The timer goes first, then the streams, and last the server that they belong to.
    session_.GetProvider().GetMediaEventManager().RemoveTimer(this, RequestTimer);
    for (const Ref<CITPVideoStream>& stream : streams_)
        stream->Unregister();
    Unregister();
}

} // namespace Communication::Providers
