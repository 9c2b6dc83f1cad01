/*
 * Copies what a beam needs from a gobo or filter frame into a slot of plain values, compares slots
 * by those values, and interpolates the field angle ratio between the two ends of the zoom.
 */
#include "Model/Base/Fixtures/LightBeamRealTimeParameters.h"

namespace Model::Base {

LightBeamRealTimeParameters::Slot::Slot(const FrameList::Frame* frame) {
    constexpr float White = 6003; // Of the light in the fixture, in kelvin.
    if (!frame)
        return;
    // A frame that holds both a gobo and a filter counts as a gobo; one that holds neither leaves
    // the slot at its defaults, as a null frame does.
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

bool LightBeamRealTimeParameters::Slot::operator==(const Slot& other) const {
    if (kind != other.kind)
        return false;
    switch (kind) {
    case Kind::Filter:
        return color == other.color && horizontalFrost == other.horizontalFrost &&
               verticalFrost == other.verticalFrost;
    case Kind::Gobo:
        // The paired null tests come first, so both sides have facets, or an image, before either
        // is read.
        return goboType == other.goboType && !facets == !other.facets &&
               (!facets || facets->profile == other.facets->profile) && !image == !other.image &&
               (!image || image->GetId() == other.image->GetId()) && factor == other.factor;
    default:
        return true;
    }
}

float LightBeamRealTimeParameters::Slot::EvaluateProfile(float lensRatio) const {
    return facets ? Gobo::EvaluateProfile(facets->profile, lensRatio) : 1;
}

float LightBeamRealTimeParameters::GetFieldAngleRatio(bool useCutOff) const {
    const auto& [narrow, wide] = profiles;
    const auto getEnd = [useCutOff](const LightingFixtureOptics::BeamProfile& profile) {
        return useCutOff ? profile.cutOffAngle : profile.extentAngle;
    };
    // Zoom 0 is the wide end and 1 the narrow one: 40 and 20 degrees at zoom 0.25 give 35.
    const float fieldAngle = wide.fieldAngle - (wide.fieldAngle - narrow.fieldAngle) * zoom;
    const float endAngle = getEnd(wide) - (getEnd(wide) - getEnd(narrow)) * zoom;
    return endAngle > 0 ? fieldAngle / endAngle : 1;
}

} // namespace Model::Base
