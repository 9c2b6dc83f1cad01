#pragma once

#include "Communication/Base/MediaServer.h"
#include "Communication/Providers/CITP/CITPLaserFeed.h"
#include "Core/Cryptography/Rijndael.h"

#include <array>
#include <mutex>
#include <span>

namespace Communication::Providers {

/// What a session knows of the laser controller at its other end, if there is one. Others find it from the
/// time on that it lists its feeds.
class CITPLaserController : public Base::MediaServer {
public:
    using Key = std::array<uint8_t, 16>;

    /// Of the frames that are meant for the program that listens at this port, on this day. All controllers
    /// have the same base.
    static Key CreateKey(std::span<const uint8_t, 16> base, uint16_t port, uint8_t month, uint8_t day);

    explicit CITPLaserController(CITPSession& session);

    // From any thread

    String GetName() const override;
    Entry CreateEntry() const override;

    /// Frames come on the connection, or as datagrams that name this source.
    bool HasSource(uint32_t source) const;
    void Handle(CITPProtocol::QVEX_LaserFeedFrame& message);

    // On the thread of the session

    void Handle(const CITPProtocol::QVEX_LaserFeedList& message);
    void Handle(const CITPProtocol::QVEX_LaserFeedEncryption& message);
    void SetKey(const Key& key);

    /// The session ends, and nobody calls the others any more.
    void Withdraw();

private:
    CITPSession& session_;
    bool isRegistered_ = false;
    bool isKeyMissed_ = false;

    /// Guards what follows, also while a frame is read. Nobody outside is called under it.
    mutable std::mutex mutex_;
    std::optional<uint32_t> source_;
    std::vector<Core::Types::Ref<CITPLaserFeed>> feeds_;
    bool isEncrypted_ = false;
    Core::Types::Ref<Core::Cryptography::Rijndael> cipher_; ///< Null without a key.
};

} // namespace Communication::Providers
