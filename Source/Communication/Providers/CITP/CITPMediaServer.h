#pragma once

#include "Communication/Base/MediaServer.h"
#include "Communication/Providers/CITP/CITPMessageTable.h"
#include "Communication/Providers/CITP/CITPMessages.h"
#include "Communication/Providers/CITP/CITPVideoStream.h"
#include "Core/EventManager.h"

#include <mutex>

namespace Communication::Providers {

class CITPSession;

/// What a session knows of the media server at its other end, if there is one. Others find the server from
/// the time on that it describes itself. It is asked again and again for the streams that somebody watches.
class CITPMediaServer : public Base::MediaServer, private Core::EventManager::TimerHandler {
public:
    explicit CITPMediaServer(CITPSession& session);

    // From any thread

    String GetName() const override;
    Entry CreateEntry() const override;

    // On the thread of the session

    void HandleMessage(const CITPRequest& request);

    void Handle(const CITPProtocol::MSEX_ServerInformation& message);
    void Handle(const CITPProtocol::MSEX_ServerInformation2& message);
    void Handle(const CITPProtocol::MSEX_VideoSources& message);
    void Handle(const CITPProtocol::MSEX_StreamFrame& message);

    /// Nil when it hasn't told.
    const Core::Types::Uuid& GetUuid() const { return uuid_; }

    /// The session ends, and its thread calls nothing any more.
    void Withdraw();

private:
    template <typename Message>
    void HandleInformation(const Message& message, std::vector<uint32_t> formats);
    void OnTimer(int id) override;

    CITPSession& session_;
    Core::Types::Uuid uuid_;

    /// Guards what follows, which only the thread of the session changes. Nothing else is called under it,
    /// and so the timer takes references to the streams.
    mutable std::mutex mutex_;
    uint16_t version_ = 0; ///< of the layer, as the server speaks it; 0 when there is no server
    String product_;
    String productVersion_;
    std::vector<uint32_t> formats_;
    std::vector<Core::Types::Ref<CITPVideoStream>> streams_;
};

} // namespace Communication::Providers
