#pragma once

#include "Communication/Base/MediaStream.h"
#include "Core/Clock.h"

#include <optional>
#include <span>
#include <vector>

namespace Communication::Providers {

class LaserSender;

/// One projector of a laser controller. Its frames arrive in pieces, and a frame is shown when its last piece
/// has arrived. When one is missing, the frame isn't shown.
class LaserDevice : public Base::MediaStream {
public:
    using SourcePoint = Base::LaserImage::SourcePoint;

    struct Piece {
        uint8_t frame = 0; ///< This number goes around.
        uint8_t index = 0; ///< in the frame, from 1
        uint8_t count = 0; ///< of the frame's pieces
        std::span<const SourcePoint> points;
    };

    /// Each piece but the last has room for so many points, and brings that many.
    LaserDevice(LaserSender& sender, uint8_t projector, uint32_t pointsPerPiece);
    ~LaserDevice() override { Unregister(); }

    uint8_t GetProjector() const { return projector_; }
    String GetDisplayName() const override;
    String GetPathKey() const override;
    Entry CreateEntry() const override;

    // On the provider's thread

    void HandlePiece(const Piece& piece, uint32_t now);
    /// When it has last shown a frame, or else when it came.
    uint32_t GetLastSeen() const { return lastSeen_; }

private:
    bool BeginsFrame(const Piece& piece, uint32_t now) const;

    const LaserSender& sender_;
    const uint8_t projector_;
    const uint32_t pointsPerPiece_;
    uint32_t lastSeen_ = Core::GetMilliseconds();

    // The frame that is being put together

    std::optional<uint8_t> frame_; ///< none between two frames
    uint8_t lastIndex_ = 0;        ///< 0: no piece so far
    bool isBroken_ = false;        ///< A piece was lost.
    uint32_t lastPieceTime_ = 0;
    std::vector<SourcePoint> points_; ///< It only grows.
};

} // namespace Communication::Providers
