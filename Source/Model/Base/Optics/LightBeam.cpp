/*
 * Works out once what follows from a beam's openings, and hands out copies of its changing state.
 * The fixture writes that state under a lock, and a copy takes it under the same lock before the
 * current picture of the broker, or a test card, is added.
 */
#include "Model/Base/Optics/LightBeam.h"

#include "Model/Base/Resources/MediaStreamBroker.h"
#include "Model/Base/Resources/ModelResources.h"
#include "Model/Base/Resources/Services.h"

#include <algorithm>
#include <cmath>

namespace Model::Base {

// For wheels, just the slot that covers more of the beam counts: at a blend of 0.3, an animated
// next slot is ignored.
bool LightBeam::RealTimeState::IsAnimated() const {
    const auto isAnimated = [](const LightBeamRealTimeParameters::Slot& slot) { return slot.IsAnimated(); };
    return std::ranges::any_of(parameters.slotFrames, isAnimated) ||
           std::ranges::any_of(parameters.wheels, isAnimated,
                               &LightBeamRealTimeParameters::Wheel::GetMainSlot);
}

// The parameter has been moved from here on, so the body reads the member.
LightBeam::LightBeam(Definition definition, const MediaStreamBroker* broker)
    : definition_(std::move(definition)), broker_(broker) {
    const OpeningShape shape = ApertureType::Get(definition_.apertureType).shape;
    Vector2f largest;
    float reach = 0; // From the centre to the furthest edge of round openings.
    for (const Aperture& aperture : definition_.apertures) {
        const Vector2f extent = aperture.GetExtent(shape);
        largest = {std::max(largest.x, extent.x), std::max(largest.y, extent.y)};
        reach = std::max(reach, std::hypot(aperture.centre.x, aperture.centre.y) + aperture.dimensionA / 2);
        area_ += aperture.GetArea(shape);
        hasSeveralCells_ = hasSeveralCells_ || aperture.cell != definition_.apertures[0].cell;
    }
    extent_ = std::max(largest.x, largest.y);
    // The ratio must lie between 0.85 and 1.15: 1 by 1.1 counts as square, 1.2 by 1 does not.
    isSquare_ = largest.y != 0 && std::abs(1 - largest.x / largest.y) < 0.15f;
    // Half the extent with a tolerance of 1.5 percent: an extent of 0.2 allows a reach of 0.1015.
    isWithinCircle_ = shape == OpeningShape::Round && reach <= 0.5075f * extent_;
}

float LightBeam::GetTypeScale(uint32_t apertureType, float angle) {
    const float width = ApertureType::Get(apertureType).edgeWidth;
    if (width == 0)
        return 0;
    // An edge of 6 degrees gives 0.5 at an angle of 12, and 1 at angles up to 6, 0 included.
    return angle > width ? width / angle : 1;
}

void LightBeam::SetEmissionFrame(const Vector3f& origin, const Vector3f& direction, const Vector3f& normal) {
    UpdateState([&](RealTimeState& state) {
        state.origin = origin;
        state.direction = direction;
        state.normal = normal;
    });
}

void LightBeam::CopyRealTimeState(RealTimeState& target) const {
    {
        // The lock covers the copy alone, so the fixture need not wait while pictures are fetched.
        const std::lock_guard guard(lock_);
        target = state_;
    }
    const ModelResources* const testCards = target.showsTestCard ? GetServices().modelResources : nullptr;
    if (definition_.kind == Kind::Video || definition_.kind == Kind::Panel) {
        if (broker_)
            target.videoFrame = broker_->GetImage();
        if (!target.videoFrame && testCards)
            target.videoFrame = testCards->GetVideoTestCard();
        target.videoFrameNumber = target.videoFrame ? target.videoFrame->GetChangeCounter() : 0;
    } else if (definition_.kind == Kind::Laser) {
        if (broker_)
            target.laserFrame = broker_->GetFrame();
        if (!target.laserFrame && testCards)
            target.laserFrame = testCards->GetLaserTestCard();
        target.laserFrameNumber = target.laserFrame ? target.laserFrame->GetFrameCounter() : 0;
    }
}

} // namespace Model::Base
