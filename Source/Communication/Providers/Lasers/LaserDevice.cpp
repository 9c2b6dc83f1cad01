/*
 * Puts the frames of one projector together from numbered pieces and hands each whole frame to the
 * conduit. HandlePiece first settles whether a piece starts a new frame, then whether it follows
 * the last one, and only then copies its points. The state of the frame has no lock, so pieces
 * have to come on the provider's thread.
 */
#include "Communication/Providers/Lasers/LaserDevice.h"

#include "Communication/Providers/Lasers/LaserSender.h"
#include "Core/Types/StringFormatter.h"

#include <algorithm>

namespace Communication::Providers {

using Core::Types::Format;
using Core::Types::String;

namespace {

/// Frames are at least a few dozen a second. After a longer gap, the rest of one won't come any more.
constexpr uint32_t LongestGap = 250; // in milliseconds

} // namespace

LaserDevice::LaserDevice(LaserSender& sender, uint8_t projector, uint32_t pointsPerPiece)
    : MediaStream(sender, Kind::Laser), sender_(sender), projector_(projector),
      pointsPerPiece_(pointsPerPiece) {}

String LaserDevice::GetDisplayName() const {
    return Format(U"Virtual Laser {0}", projector_ + 1);
}

String LaserDevice::GetPathKey() const {
    return Format(U"{0}/{1}", sender_.GetProviderName(), projector_);
}

Base::MediaStream::Entry LaserDevice::CreateEntry() const {
    return {.server = sender_.GetIdentity(),
            .kind = GetKind(),
            .identity = GetIdentity(),
            .serverName = sender_.GetName(),
            .displayName = GetDisplayName(),
            .pathKey = GetPathKey(),
            .number = static_cast<uint8_t>(projector_ + 1)};
}

/// A number that is far from the present one belongs to a piece that comes late.
bool LaserDevice::BeginsFrame(const Piece& piece, uint32_t now) const {
    if (!frame_ || now - lastPieceTime_ > LongestGap)
        return true;
    // The cast makes the difference go around with the number: from 250 to 3 it is 9, a new frame,
    // while from 250 to 249 it is 255, a late piece. 0 is another piece of the same frame.
    const auto ahead = static_cast<uint8_t>(piece.frame - *frame_);
    return 1 <= ahead && ahead <= 15;
}

void LaserDevice::HandlePiece(const Piece& piece, uint32_t now) {
    if (piece.index == 0 || piece.index > piece.count || piece.points.size() > pointsPerPiece_)
        return;
    if (BeginsFrame(piece, now)) {
        frame_ = piece.frame;
        lastIndex_ = 0;
        isBroken_ = false;
        if (points_.size() < piece.count * pointsPerPiece_)
            points_.assign(piece.count * pointsPerPiece_, {});
    }
    lastPieceTime_ = now;
    // Pieces count only in order: after 1, a 3 breaks the frame, and a 2 that comes later doesn't
    // mend it. Only the beginning of another frame clears this.
    isBroken_ = isBroken_ || piece.index != lastIndex_ + 1;
    // With 235 points per piece, piece 3 goes to 470. The room was made for the count in the
    // frame's first piece, and a later one can name a higher count, hence the check below.
    const size_t offset = (piece.index - 1) * pointsPerPiece_;
    if (isBroken_ || offset + piece.points.size() > points_.size())
        return;
    lastIndex_ = piece.index;
    std::ranges::copy(piece.points, points_.begin() + static_cast<ptrdiff_t>(offset));
    if (piece.index != piece.count)
        return;
    frame_.reset();
    lastSeen_ = now;
    GetConduit().ShowPoints(std::span(points_).first(offset + piece.points.size()), points_.size());
}

} // namespace Communication::Providers
