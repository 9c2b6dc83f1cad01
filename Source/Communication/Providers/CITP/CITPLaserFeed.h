#pragma once

#include "Communication/Base/MediaStream.h"
#include "Communication/Providers/CITP/QVEXMessages.h"

#include <mutex>
#include <vector>

namespace Communication::Providers {

class CITPSession;

/// What a laser controller draws with one of its lasers.
///
/// Withdraw it before its last reference goes.
class CITPLaserFeed : public Base::MediaStream {
public:
    CITPLaserFeed(Base::MediaServer& controller, const CITPSession& session, uint8_t index);

    void SetName(const String& name);

    String GetDisplayName() const override;
    String GetPathKey() const override;
    Entry CreateEntry() const override;

    /// From one thread at a time. Frames that were overtaken are left out.
    void HandleFrame(const CITPProtocol::QVEX_LaserFeedFrame& frame);

private:
    const CITPSession& session_;
    const uint8_t index_;
    uint32_t newestFrame_ = 0;
    std::vector<Base::LaserImage::SourcePoint> points_; ///< They only become more.

    mutable std::mutex nameMutex_;
    String name_;
};

} // namespace Communication::Providers
