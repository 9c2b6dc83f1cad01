#pragma once

#include "Communication/Base/MediaStream.h"
#include "Communication/Providers/CITP/CITPFragments.h"
#include "Communication/Providers/CITP/CITPMessages.h"

#include <mutex>

namespace Communication::Providers {

class CITPSession;

/// One output of a media server. Each of its pictures is an image of its own, so that nobody sees one that is
/// half written; all have one identity, and count on.
///
/// Withdraw it before its last reference goes: that may happen on another thread.
class CITPVideoStream : public Base::MediaStream {
public:
    using Source = CITPProtocol::MSEX_VideoSources::Source;

    CITPVideoStream(Base::MediaServer& server, const CITPSession& session, const Source& source);

    // From any thread

    String GetDisplayName() const override;
    String GetPathKey() const override;
    Entry CreateEntry() const override;

    // On the thread of the server's session

    uint16_t GetIdentifier() const { return identifier_; }
    void SetSource(const Source& source);

    bool IsWatched() const { return CountConsumers(false) + CountConsumers(true) > 0; }
    /// For what its consumers need. Gives a size in the proportions of the source, of which the user has set
    /// the longer side.
    CITPProtocol::MSEX_RequestStream CreateRequest(int32_t videoFormat,
                                                   const std::vector<uint32_t>& serverFormats) const;

    void HandleFrame(const CITPProtocol::MSEX_StreamFrame& frame);

private:
    Source GetSource() const;

    const CITPSession& session_;
    const uint16_t identifier_;
    CITPFragments fragments_;
    uint32_t pictureCount_ = 0;

    mutable std::mutex mutex_; ///< Nothing is called under it.
    Source source_;
};

} // namespace Communication::Providers
