/*
 * A constant table relates the features of a fixture to the control requests that set them, with
 * their traits, home values and the place where a value is stored. Get takes the feature's number
 * as the index of its row, and a check at compile time keeps numbers and rows in step. IsGradual
 * looks from the other side: it searches the rows for a type of request.
 */
#include "Model/Base/Fixtures/FeatureDefinition.h"

#include "Model/RealTime/MechanicalState.h"

#include <algorithm>
#include <iterator>

namespace Model::Base {

namespace {

using F = Fixture;
using R = RealTime::ControlRequest;
using S = LightingFixtureFeatures;
using Cell = RealTime::MechanicalState::Cell;
using enum FeatureDefinition::Traits;
using Feature = Fixture::Feature;

// The member is a template argument, so that each instance is a plain function without state,
// whose address can stand in the constant table. A single value is returned as a span of length 1,
// so that callers can treat it like the arrays of Values. The span points into the given object
// and is valid no longer than that.
template <auto Field>
std::span<float> Value(S& stored) {
    return {&(stored.*Field), 1};
}
// For members that hold several values, such as one insertion for each blade. The span has as many
// elements as the member.
template <auto Field>
std::span<float> Values(S& stored) {
    return stored.*Field;
}
// The two axes of a stored vector are features of their own. The span covers just x, so writing
// through it leaves y alone.
template <auto Field>
std::span<float> XOf(S& stored) {
    return {&(stored.*Field).x, 1};
}
// The counterpart for y: the rows for MediaOffsetX and MediaOffsetY name the same member and
// differ only in this function.
template <auto Field>
std::span<float> YOf(S& stored) {
    return {&(stored.*Field).y, 1};
}

/// By their numbers.
constexpr FeatureDefinition Definitions[] = {
    // Feature, its request with the first index, traits, home, and what is stored.
    {F::BlinderFeature, R::Blinder, 0, 0, Gradual},
    {F::ShutterFeature, R::Shutter, R::Strobe, 1, 0, Cell::Open},
    {F::CellLevelFeature, R::CellLevel, 0, 1, Gradual, 1},
    {F::IntensityFeature, R::Intensity, 0, 1, Gradual | Grouped, 1},
    {F::DimmerFeature, R::Dimmer, R::EmitterLevels, 1, Gradual | Grouped, 1},
    {F::Emitter1Feature, R::Emitter1, R::EmitterLevels, 1, Gradual | Grouped, 1},
    {Feature(F::Emitter1Feature + 1), R::Emitter1 + 1, R::EmitterLevels, 1, Gradual | Grouped, 1},
    {Feature(F::Emitter1Feature + 2), R::Emitter1 + 2, R::EmitterLevels, 1, Gradual | Grouped, 1},
    {Feature(F::Emitter1Feature + 3), R::Emitter1 + 3, R::EmitterLevels, 1, Gradual | Grouped, 1},
    {Feature(F::Emitter1Feature + 4), R::Emitter1 + 4, R::EmitterLevels, 1, Gradual | Grouped, 1},
    {Feature(F::Emitter1Feature + 5), R::Emitter1 + 5, R::EmitterLevels, 1, Gradual | Grouped, 1},
    {Feature(F::Emitter1Feature + 6), R::Emitter1 + 6, R::EmitterLevels, 1, Gradual | Grouped, 1},
    {F::Emitter8Feature, R::Emitter8, R::EmitterLevels, 1, Gradual | Grouped, 1},
    {F::ColorTemperatureFeature, R::ColorTemperature, R::TemperatureColor, 1, Gradual},
    {F::RedFeature, R::Red, R::RgbColor, 1, Gradual | Grouped, 1},
    {F::GreenFeature, R::Green, R::RgbColor, 1, Gradual | Grouped, 1},
    {F::BlueFeature, R::Blue, R::RgbColor, 1, Gradual | Grouped, 1},
    {F::HueFeature, R::Hue, R::HsiColor, 1, Gradual},
    {F::SaturationFeature, R::Saturation, R::HsiColor, 1, Gradual},
    {F::HsiIntensityFeature, R::HsiIntensity, R::HsiColor, 1, Gradual, 1},
    {F::XFractionFeature, R::XFraction, R::XyColor, 1, Gradual},
    {F::YFractionFeature, R::YFraction, R::XyColor, 1, Gradual},
    {F::XyBrightnessFeature, R::XyBrightness, R::XyColor, 1, Gradual, 1},
    {F::PanFeature, R::Pan, R::Position, 1},
    {F::TiltFeature, R::Tilt, R::Position, 1},
    {F::PitchFeature, R::Pitch, R::Position, 1},
    {F::ZoomAngleFeature},
    {F::ZoomFeature, R::Zoom, 0, 1, Gradual, 0.5f, Value<&S::zoom>},
    {F::MediaOffsetXFeature, R::MediaOffsetX, 0, 0, 0, 0, XOf<&S::mediaOffset>},
    {F::MediaOffsetYFeature, R::MediaOffsetY, 0, 0, 0, 0, YOf<&S::mediaOffset>},
    {F::MediaScaleXFeature, R::MediaScaleX, 0, 0, 0, 1, XOf<&S::mediaScale>},
    {F::MediaScaleYFeature, R::MediaScaleY, 0, 0, 0, 1, YOf<&S::mediaScale>},
    {F::MediaKeystoneXFeature, R::MediaKeystoneX, 0, 0, 0, 0, XOf<&S::mediaKeystone>},
    {F::MediaKeystoneYFeature, R::MediaKeystoneY, 0, 0, 0, 0, YOf<&S::mediaKeystone>},
    {F::MediaShiftXFeature, R::MediaShiftX, 0, 0, 0, 0, XOf<&S::mediaShift>},
    {F::MediaShiftYFeature, R::MediaShiftY, 0, 0, 0, 0, YOf<&S::mediaShift>},
    {F::IrisFeature, R::Iris, 0, 0, Gradual, 0, Value<&S::iris>},
    {F::FilamentAngleFeature, R::FilamentAngle, 0, 0, 0, 0, Value<&S::filamentAngle>},
    {F::BladeInsertionFeature, R::BladeInsertion, 0, 1, Gradual, 0, Values<&S::bladeInsertions>},
    {F::BladeAngleFeature, R::BladeAngle, 0, 1, Gradual, 0, Values<&S::bladeAngles>},
    {F::BladeEndBFeature, R::BladeEndB, 0, 1, Gradual},
    {F::BladeEndAFeature, R::BladeEndA, 0, 1, Gradual},
    {F::FramingRotationFeature, R::FramingRotation, 0, 0, Gradual, 0, Value<&S::framingRotation>},
    {F::SlotFramesAngleFeature, 0, 0, 0, 0, 0, Value<&S::slotFramesAngle>},
    {F::FocusFeature, R::Focus, 0, 0, Gradual, 1, Value<&S::focus>},
    {F::FrostFeature, R::Frost, 0, 1, Gradual},
    {F::CyanFlagFeature, R::CyanFlag, 0, 0, Gradual},
    {F::MagentaFlagFeature, R::MagentaFlag, 0, 0, Gradual},
    {F::YellowFlagFeature, R::YellowFlag, 0, 0, Gradual},
    {F::WarmFlagFeature, R::WarmFlag, 0, 0, Gradual},
    {F::ColdFlagFeature, R::ColdFlag, 0, 0, Gradual},
    {F::WheelInsertionFeature, R::WheelInsertion, 0, 1},
    {F::WheelFrameFeature, R::WheelPosition, R::Position, 1}, // At home, the first open one.
    {F::MotionXFeature, R::ExtraChannel, 0, 1},
    {F::MotionYFeature, R::ExtraChannel, 0, 2},
    {F::MotionZFeature, R::ExtraChannel, 0, 3},
    {F::MotionRotationFeature, R::Pan, R::Position, 1},
    {F::EffectOutputFeature, R::ExtraChannel, 0, 1},
};
// Get relies on this: the row at index i must describe feature i. Swapping two rows, or inserting
// one without its number in the enumeration, stops the build here instead of returning the
// definition of a neighbour. Rows missing at the end are not noticed; Get answers such features
// with the empty definition.
static_assert([] {
    for (uint32_t i = 0; i < std::size(Definitions); ++i)
        if (Definitions[i].feature != i)
            return false;
    return true;
}());

} // namespace

const FeatureDefinition& FeatureDefinition::Get(uint32_t feature) {
    // Static, because a reference to it is returned. A number beyond the table thus gets a default
    // definition, and the caller needs no check for null.
    static constexpr FeatureDefinition Unknown;
    return feature < std::size(Definitions) ? Definitions[feature] : Unknown;
}

// The view is of the static table, so it stays valid, and an index in it is again the number of
// the feature.
std::span<const FeatureDefinition> FeatureDefinition::GetAll() {
    return Definitions;
}

// Several features can share a request, as PanFeature and MotionRotationFeature share Pan, so
// there is no single row to look up. One gradual row with this type is enough for true; a type
// that no row has gives false.
bool FeatureDefinition::IsGradual(uint32_t requestType) {
    // Parts of other features: a strobe's frequency, and the level of a group.
    return requestType == R::StrobeFrequency || requestType == R::GroupLevel ||
           std::ranges::any_of(Definitions, [requestType](const FeatureDefinition& definition) {
               // The request in the third column, which a row shares with its group, is not
               // compared. The mask ignores the other traits: Intensity, with Gradual and Grouped,
               // passes, while Shutter, with traits of 0, does not.
               return definition.type == requestType && (definition.traits & Gradual);
           });
}

} // namespace Model::Base
