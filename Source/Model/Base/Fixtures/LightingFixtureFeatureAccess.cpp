/*
 * Translates between a fixture's features, as users set them, and what its mechanics and DMX modes
 * work with. GetSteps turns a feature's value into requests and, where two requests can say the
 * same, searches the fixture's controllers for the one they can express. GetCommandValue goes the
 * other way, from a DMX level to a value, and shares the frame spacing of FindScrollerValue, so
 * that a scroller's frame and its level agree in both directions. The object holds nothing but a
 * reference to the fixture, which must outlive it, and looks at the fixture anew in each call.
 */
#include "Model/Base/Fixtures/LightingFixtureFeatureAccess.h"

#include "Model/Base/Fixtures/LightingFixture.h"

#include <algorithm>
#include <cmath>

namespace Model::Base {

using RealTime::ControlRequest;
using Step = LightingFixtureFeatureAccess::Step;

namespace {

// Null both for a number beyond the list and for a source without active optics, so callers need a
// single check.
const LightingFixtureOptics* FindOptics(const LightingFixture& fixture, uint32_t lightSource) {
    const LightingFixtureLightSource* const source = fixture.lightSources.At(lightSource);
    return source ? source->GetActiveOptics() : nullptr;
}

/// Where a frame of a scroller stands in its channel. The frames are at equal distances from end to end.
uint32_t GetScrollerLevel(uint32_t frame, uint32_t frameCount) {
    // Adding half a divisor rounds to the nearest level. With 5 frames, steps is 4 and frame 1
    // gets (510 + 4) / 8 = 64, for 63.75. A single frame would divide by zero, so
    // GetScrollerFrameCount reports 0 for it.
    const uint32_t steps = frameCount - 1;
    return (2 * 255 * frame + steps) / (2 * steps);
}

bool IsBetween(uint32_t value, uint32_t first, uint32_t last) {
    return first <= value && value <= last;
}

bool IsFromZeroToOne(const FixtureControllerParameter::Command& command) {
    return std::min(command.fromValue, command.toValue) == 0 &&
           std::max(command.fromValue, command.toValue) == 1;
}

} // namespace

// To the mechanics

std::vector<Step> LightingFixtureFeatureAccess::GetSteps(uint32_t feature, uint8_t group, uint32_t index,
                                                         float value, bool mayBecomeLevels) const {
    ControlRequest request = LightingFixture::MakeFeatureRequest(feature, group, index);
    switch (feature) {
    case Fixture::ShutterFeature:
        return GetShutterSteps(request, value);
    case Fixture::WheelFrameFeature:
        return GetWheelSteps(request, value, mayBecomeLevels);
    case Fixture::PanFeature:
    case Fixture::TiltFeature:
    case Fixture::PitchFeature:
        // From -1 to 1 about the middle to 0 to 1 along the range: 0 becomes 0.5.
        return {{request, (value + 1) / 2}};
    case Fixture::ZoomFeature: {
        // Zoom is asked of a cell, so the light source's number gives way to its first cell.
        // Without optics there is no curve, and the value passes unchanged.
        request.first = request.last = static_cast<uint16_t>(GetZoomCell(index));
        const LightingFixtureOptics* const optics = FindOptics(fixture_, index);
        return {{request, optics ? optics->zoomCurve.GetInput(value) : value}};
    }
    case Fixture::MotionXFeature:
    case Fixture::MotionYFeature:
    case Fixture::MotionZFeature:
    case Fixture::MotionRotationFeature:
    case Fixture::EffectOutputFeature:
        return {}; // Of other fixtures.
    default:
        // A request without a type means that the feature has no counterpart in the mechanics.
        if (!request.type)
            return {};
        return {{ChooseColorMode(request), value}};
    }
}

std::vector<Step> LightingFixtureFeatureAccess::GetShutterSteps(ControlRequest request,
                                                                float frequency) const {
    using Cell = RealTime::MechanicalState::Cell;
    ControlRequest flashes{.first = request.first, .last = request.last};
    // These two are markers in place of a frequency, so they must be sorted out before the
    // arithmetic below.
    if (frequency == Cell::Open || frequency == Cell::Closing) {
        const bool isOpen = frequency == Cell::Open;
        request.identifier = isOpen ? ControlRequest::OpenShutter : ControlRequest::CloseShutter;
        flashes.type = isOpen ? ControlRequest::StrobeOpen : ControlRequest::StrobeClosed;
        // The shutter's own request is preferred. The strobe type replaces it when the active
        // modes can express that one alone.
        return {{ChooseKnown(request, flashes), 0}};
    }
    const LightingFixtureDefinition& definition = fixture_.definition;
    const float range = definition.maximumStrobeFrequency - definition.minimumStrobeFrequency;
    // With limits of 1 and 11 Hz, 6 Hz gives 5 / 10 = 0.5. Equal limits give 0 instead of a
    // division by zero.
    const float part = range > 0 ? (frequency - definition.minimumStrobeFrequency) / range : 0;
    flashes.type = ControlRequest::StrobeFrequency;
    // The two differ outside the limits: 16 Hz, with limits of 1 and 11, gives 1.5 to the first
    // request but 1 to the flashes.
    return {{request, part}, {flashes, std::clamp(part, 0.0f, 1.0f)}};
}

std::vector<Step> LightingFixtureFeatureAccess::GetWheelSteps(ControlRequest request, float frame,
                                                              bool mayBecomeLevels) const {
    ControlRequest mode = request;
    mode.type = ControlRequest::WheelMode;
    ControlRequest otherMode = mode;
    otherMode.identifier = ControlRequest::Position42;
    mode = ChooseKnown(mode, otherMode);
    // The position must carry the identifier of the chosen mode, because FindScrollerValue
    // compares identifiers to find the wheel's command.
    request.identifier = mode.identifier;
    const std::optional<float> scrollerValue =
        mayBecomeLevels ? FindScrollerValue(request, static_cast<uint32_t>(std::max(frame, 0.0f)))
                        : std::nullopt;
    // The mode step counts frames from 0, the position from 1: frame 2 gives 2 and 3, unless a
    // scroller's channel has a value of its own for it.
    return {{mode, frame}, {request, scrollerValue.value_or(frame + 1)}};
}

bool LightingFixtureFeatureAccess::IsKnown(const ControlRequest& request) const {
    return std::ranges::any_of(fixture_.controllers, [&request](const FixtureController* controller) {
        return controller->CanExpress(request);
    });
}

ControlRequest LightingFixtureFeatureAccess::ChooseKnown(const ControlRequest& request,
                                                         const ControlRequest& other) const {
    // When both or neither are known, the first one stays, so a fixture without controllers gets
    // the preferred request.
    return !IsKnown(request) && IsKnown(other) ? other : request;
}

ControlRequest LightingFixtureFeatureAccess::ChooseColorMode(const ControlRequest& request) const {
    ControlRequest other = request;
    switch (request.identifier) {
    case ControlRequest::TemperatureColor:
        other.identifier = ControlRequest::TemperatureColor2;
        break;
    case ControlRequest::RgbColor:
        other.identifier = ControlRequest::RgbColor2;
        break;
    case ControlRequest::HsiColor:
        other.identifier = ControlRequest::HsiColor2;
        break;
    default:
        return request;
    }
    return ChooseKnown(request, other);
}

bool LightingFixtureFeatureAccess::IsInverted(uint32_t feature, uint8_t group, uint32_t index) const {
    using AccessoryTypes = LightingFixture::AccessoryTypes;
    if (feature == Fixture::ZoomFeature)
        return fixture_.invertZoom.Get();
    // The setting alone is not enough: the iris must be the internal accessory, or the modes of a
    // patched fixture must drive one.
    if (feature == Fixture::IrisFeature)
        return fixture_.invertIris.Get() &&
               (fixture_.internalAccessory.Get() == AccessoryTypes::Iris ||
                (fixture_.IsPatched() && IsKnown({.type = ControlRequest::Iris})));
    const bool mixesColor = IsBetween(feature, Fixture::CyanFlagFeature, Fixture::ColdFlagFeature) ||
                            IsBetween(feature, Fixture::Emitter1Feature, Fixture::Emitter8Feature) ||
                            IsBetween(feature, Fixture::RedFeature, Fixture::BlueFeature);
    if (!fixture_.invertColorMix.Get() || !mixesColor || !fixture_.IsPatched())
        return false;
    ControlRequest request = Fixture::MakeFeatureRequest(feature, group, index);
    request.identifier = 0; // In any colour mode.
    return IsKnown(request);
}

// Scrollers

uint32_t LightingFixtureFeatureAccess::GetScrollerFrameCount(const Command& command) const {
    // The command must address one wheel, fill the levels from 0 to 255 and begin at value 1, or
    // the even spacing of GetScrollerLevel would not fit it. Wheel numbers start at 1, so 0 is
    // refused before 1 is taken away.
    const bool isWhole = command.type == ControlRequest::WheelPosition && command.first == command.last &&
                         command.from == 0 && command.to == 255 && command.fromValue == 1 &&
                         command.toValue >= 2;
    const LightingFixtureWheel* const wheel =
        isWhole && command.first > 0 ? fixture_.wheels.At(command.first - 1u) : nullptr;
    if (!wheel || wheel->type != LightingFixtureWheel::ScrollerType || !wheel->frameList.Get())
        return 0;
    const uint32_t count =
        std::min(wheel->frameList->frames.GetCount(), RealTime::MechanicalDefinition::MostSlots);
    return count > 1 ? count : 0;
}

std::optional<float> LightingFixtureFeatureAccess::FindScrollerValue(const ControlRequest& request,
                                                                     uint32_t frame) const {
    std::optional<float> value;
    for (const FixtureController* const controller : fixture_.controllers) {
        const FixtureControllerMode* const mode = controller->GetActiveMode();
        // The first match wins: once there is a value, later controllers are passed over, as are
        // those without an active mode or a universe.
        if (!mode || !controller->patch.universe.Get() || value)
            continue;
        mode->HasCommand([&](const Command& command) {
            const uint32_t count = command.first == request.first && command.identifier == request.identifier
                                       ? GetScrollerFrameCount(command)
                                       : 0;
            if (count == 0)
                return false;
            // A frame past the end becomes the last one. The value is read from the command at the
            // frame's level, because its toValue may differ from the number of frames.
            value = command.GetValue(GetScrollerLevel(std::min(frame, count - 1), count));
            return true;
        });
    }
    return value;
}

float LightingFixtureFeatureAccess::GetCommandValue(const Command& command, uint32_t level) const {
    const float value = command.GetValue(level);
    if (const uint32_t count = GetScrollerFrameCount(command)) {
        // With 5 frames, level 191 first gives 764 / 255 = 2, but frame 3 begins at 191, so the
        // step below moves on to it and the result is 4. Level 96 is halfway between 64 and 128,
        // where frames 1 and 2 stand, and gives 2.5.
        uint32_t frame = level * (count - 1) / 255;
        if (frame + 1 < count && GetScrollerLevel(frame + 1, count) <= level)
            ++frame; // Its place is rounded down.
        // The last frame has no next one to measure towards.
        if (frame + 1 >= count)
            return static_cast<float>(count);
        const uint32_t begin = GetScrollerLevel(frame, count);
        const uint32_t end = GetScrollerLevel(frame + 1, count);
        return static_cast<float>(frame + 1) +
               static_cast<float>(level - begin) / static_cast<float>(end - begin);
    }
    // The fastest speeds are close to each other.
    const float slowness = 1 - value;
    // Ranges from 0 to 1 are bent, whichever way they run, and keep their ends. A value of 0.5
    // gives 1 - 0.5 to the power of 3.75, about 0.93.
    if (command.type == ControlRequest::WheelPosition || command.type == ControlRequest::WheelSpeed)
        return IsFromZeroToOne(command) ? 1 - std::pow(slowness, 6.3f - 5.1f * value) : value;
    // A stronger bend: 0.5 gives about 0.985.
    if (command.type == ControlRequest::WheelRotationSpeed)
        return IsFromZeroToOne(command) ? 1 - std::pow(slowness, 10 - 7.91f * value) : value;
    return value;
}

// Zoom

std::optional<float> LightingFixtureFeatureAccess::GetZoom(uint32_t lightSource, float angle) const {
    const LightingFixtureOptics* const optics = FindOptics(fixture_, lightSource);
    if (!optics)
        return std::nullopt;
    const float narrow = optics->minimumField.GetMeanAngle();
    const float wide = optics->maximumField.GetMeanAngle();
    // A fixed field has nothing to zoom and would divide by zero. With 10 to 50 degrees, an angle
    // of 20 gives 30 / 40 = 0.75.
    if (narrow == wide)
        return std::nullopt;
    return std::clamp((wide - angle) / (wide - narrow), 0.0f, 1.0f);
}

std::optional<float> LightingFixtureFeatureAccess::GetZoomAngle(uint32_t lightSource, float zoom) const {
    const LightingFixtureOptics* const optics = FindOptics(fixture_, lightSource);
    if (!optics)
        return std::nullopt;
    const float narrow = optics->minimumField.GetMeanAngle();
    // The reverse of GetZoom: from 10 to 50 degrees, 0.75 gives 10 + 40 * 0.25 = 20. A fixed field
    // gives its one angle here, not nothing.
    return narrow + (optics->maximumField.GetMeanAngle() - narrow) * (1 - zoom);
}

uint32_t LightingFixtureFeatureAccess::GetZoomCell(uint32_t lightSource) const {
    const LightingFixtureLightSource* const source = fixture_.lightSources.At(lightSource);
    return source && !source->apertures.IsEmpty() ? source->apertures[0].cell : 0;
}

} // namespace Model::Base
