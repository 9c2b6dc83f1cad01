/*
 * Turns frames of a wheel into slots, compares slots by their look, and relates the angles of a
 * beam to each other.
 */
#include "Model/Base/Optics/LightBeamRealTimeParameters.h"

#include "Core/Types/Composite/Angles.h"

#include <cmath>

namespace Model::Base {

using Core::Types::Composite::Degree;

// A gobo goes before a filter when the frame has both. A frame with neither leaves the slot empty.
LightBeamRealTimeParameters::Slot::Slot(const FrameList::Frame* frame) {
    constexpr float White = 6003; // Of the light in the fixture, in kelvin.
    if (!frame)
        return;
    if (const Gobo* const gobo = frame->gobo.Get()) {
        kind = Kind::Gobo;
        goboType = gobo->type.Get();
        if (!gobo->profile.Get().IsEmpty())
            facets = Core::Types::MakeRef<Facets>(gobo->profile.Get());
        image = gobo->image.Get();
        factor = gobo->factor.Get();
    } else if (const Filter* const filter = frame->filter.Get()) {
        kind = Kind::Filter;
        color = filter->color.Get().GetColorForTemperature(White);
        horizontalFrost = filter->horizontalFrost.Get();
        verticalFrost = filter->verticalFrost.Get();
    }
}

// Compares just the members that the kind uses; what is left in the others makes no difference.
bool LightBeamRealTimeParameters::Slot::operator==(const Slot& other) const {
    if (kind != other.kind)
        return false;
    switch (kind) {
    case Kind::Filter:
        return color == other.color && horizontalFrost == other.horizontalFrost &&
               verticalFrost == other.verticalFrost;
    case Kind::Gobo:
        // Both sides must have facets, or neither, before the pointers are followed; the same goes
        // for images, which are compared by their identity.
        return goboType == other.goboType && !facets == !other.facets &&
               (!facets || facets->profile == other.facets->profile) && !image == !other.image &&
               (!image || image->GetId() == other.image->GetId()) && factor == other.factor;
    default:
        return true;
    }
}

float LightBeamRealTimeParameters::Slot::EvaluateProfile(float lensRatio) const {
    return IsPrism() ? Gobo::EvaluateProfile(facets->profile, lensRatio) : 1;
}

float LightBeamRealTimeParameters::GetFieldAngleRatio(bool useCutOff) const {
    using BeamProfile = LightingFixtureOptics::BeamProfile;
    const float fieldAngle = Interpolate(&BeamProfile::fieldAngle);
    const float endAngle = Interpolate(useCutOff ? &BeamProfile::cutOffAngle : &BeamProfile::extentAngle);
    // Widths on a flat picture grow with the tangent of half the angle: a field of 20 degrees
    // within 40 gives 0.176 / 0.364, about 0.48. The limit of 179 keeps the tangent finite and
    // positive.
    const auto getSlope = [](float angle) { return std::tan(std::min(angle, 179.0f) / 2 * Degree); };
    return endAngle > 0 ? getSlope(fieldAngle) / getSlope(endAngle) : 1;
}

} // namespace Model::Base
