/*
 * Finds how a fixture must stand to throw its beam at a point of the world, either by its motors
 * or by turning as a whole. `FindAxes` brings the point into the space of the lamp, computes pan
 * and tilt angles for a head or a mirror, and lets `ChooseNearest` turn them into control values
 * with the least movement from the present state. `FindPlace` gives a new transformation instead.
 * The beam axis functions convert between the place of a fixture and that place turned to its tilt
 * axis.
 */
#include "Model/Base/Fixtures/LightingFixtureAim.h"

#include "Model/Base/Fixtures/LightingFixture.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <limits>
#include <numbers>

namespace Model::Base {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Axes = LightingFixtureAim::Axes;
using FixtureTypes = LightingFixture::FixtureTypes;

namespace {

constexpr float Degrees = 180 / std::numbers::pi_v<float>;

// From -180 to 180, and 0 along positive `x`. Callers choose which coordinates they pass, and so
// where an axis has its zero.
float GetAngle(float y, float x) {
    return std::atan2(y, x) * Degrees;
}

/// One axis with all that stands between the value that is asked for and its angle.
struct Axis {
    float range = 0; ///< 0: there is no such axis.
    float sign = 1;
    float trim = 0;
    bool isInverted = false;
    float limitStart = 0;
    float limitEnd = 0;
    float present = 0; ///< From -1 to 1.

    /// The inverse of `MapPanControl` and `MapTiltControl`. Beyond -1 and 1 the axis doesn't get there.
    float GetValue(float angle) const {
        if (range == 0)
            return 0;
        // First undoes sign, trim and inversion, which gives the position in the full range, then
        // stretches what the limits leave to -1 to 1. With a range of 540, a start limit of 54 and
        // nothing else set, 135 degrees is 0.5 of the full range and becomes (1.5 - 0.2) / 0.9 - 1
        // = 0.44. At -216 degrees, where the limit lies, it becomes -1.
        const float part = (angle * sign - trim) * 2 / range * (isInverted ? -1.0f : 1.0f);
        const float start = limitStart / range;
        const float rest = 1 - start - limitEnd / range;
        return rest > 0 ? (part + 1 - 2 * start) / rest - 1 : 0; // The limits may leave nothing.
    }
    // A measure for comparing: without limits it is twice the degrees, as the values span 2. An
    // axis that doesn't exist adds no way.
    float GetWay(float value) const { return std::abs(value - present) * range; }
};

struct AxisPair {
    Axis pan;
    Axis tilt;
};

AxisPair GetAxes(const LightingFixture& fixture) {
    const LightingFixtureDefinition& definition = fixture.definition;
    RealTime::MechanicalState state;
    fixture.ComputeCellOutputs(false, state);
    const RealTime::MechanicalState::Head head =
        state.heads.empty() ? RealTime::MechanicalState::Head() : state.heads[0];
    // The values follow the order of the members of `Axis`. Pan and tilt have opposite signs for
    // the same inverse flag.
    return {{definition.panRange, definition.panInverse ? 1.0f : -1.0f, definition.panTrim,
             fixture.invertPan.Get(), fixture.limitPanStart.Get(), fixture.limitPanEnd.Get(), head.pan},
            {definition.tiltRange, definition.tiltInverse ? -1.0f : 1.0f, definition.tiltTrim,
             fixture.invertTilt.Get(), fixture.limitTiltStart.Get(), fixture.limitTiltEnd.Get(), head.tilt}};
}

/// Where the axes stand, in degrees, as `MapPanControl` and `MapTiltControl` give them.
struct Angles {
    float pan = 0;
    float tilt = 0;
};

/// Of these ways to stand, which all point the same way.
Axes ChooseNearest(const AxisPair& axes, std::initializer_list<Angles> ways) {
    constexpr float End = 1.0001f; // With rounding errors.
    const auto getValues = [&axes](const Angles& way) {
        return Angles{axes.pan.GetValue(way.pan), axes.tilt.GetValue(way.tilt)};
    };
    // The first way is the fallback when none can be reached; clamping then takes the axes as near
    // to its values as they go. So the list must not be empty, and its first entry should be the
    // plain solution.
    Angles best = getValues(*ways.begin());
    float shortest = std::numeric_limits<float>::infinity();
    for (const Angles& way : ways) {
        const Angles values = getValues(way);
        // Both axes move at once, so the longer of the two ways counts. On a tie the earlier way
        // stays.
        const float length = std::max(axes.pan.GetWay(values.pan), axes.tilt.GetWay(values.tilt));
        if (std::abs(values.pan) > End || std::abs(values.tilt) > End || length >= shortest)
            continue;
        best = values;
        shortest = length;
    }
    Axes result;
    if (axes.pan.range != 0)
        result.pan = std::clamp(best.pan, -1.0f, 1.0f);
    if (axes.tilt.range != 0)
        result.tilt = std::clamp(best.tilt, -1.0f, 1.0f);
    return result;
}

/// Into the world, where the fixture is now.
Matrix4f GetPlace(const LightingFixture& fixture) {
    return fixture.GetTransformation() * fixture.GetRelativeTransformation();
}

std::optional<Vector3f> GetPointInFixture(const LightingFixture& fixture, const Vector3f& point) {
    Matrix4f fromWorld = GetPlace(fixture);
    // A transformation that is flattened to nothing in one direction has no inverse, and then no
    // aim is found.
    if (!fromWorld.Invert())
        return std::nullopt;
    return fromWorld.TransformPoint(point);
}

/// The axes that turn the main beam of a head.
struct Joints {
    Vector3f origin{}; ///< Of the tilt axis.
    Vector3f panDirection{0, -1, 0};
    Vector3f tiltDirection{1, 0, 0};
};

Joints FindJoints(const LightingFixture& fixture) {
    using AxisKind = LightingFixturePart::AxisKind;
    Joints joints;
    if (fixture.GetType() == FixtureTypes::MovingYoke) { // The head is the lamp that it carries.
        const LightingFixturePart* const pan = fixture.parts.FindIf(
            [](const LightingFixturePart& part) { return part.joint.axis == AxisKind::Pan; });
        if (pan)
            joints.panDirection = pan->joint.direction;
        return joints;
    }
    const LightingFixtureLightSource* const source = fixture.GetMainLightSource();
    // Walks from the part with the main light source up through its parents. The first tilt axis
    // counts, then the first pan axis above it; a pan axis met before the tilt is passed over.
    // What isn't found keeps its default.
    const LightingFixturePart* part = source ? fixture.parts.At(source->partIndex) : nullptr;
    AxisKind wanted = AxisKind::Tilt;
    // A damaged file may have parts that hang on each other.
    for (uint32_t i = 0; part && i < fixture.parts.GetCount(); ++i) {
        const LightingFixturePart::Joint& joint = part->joint;
        if (joint.axis == wanted && wanted == AxisKind::Pan) {
            joints.panDirection = joint.direction;
            break;
        }
        if (joint.axis == wanted) {
            joints.origin = joint.origin;
            joints.tiltDirection = joint.direction;
            wanted = AxisKind::Pan;
        }
        part = fixture.parts.At(joint.parentIndex);
    }
    return joints;
}

Axes AimHead(const LightingFixture& fixture, const Vector3f& point) {
    const Joints joints = FindJoints(fixture);
    const Vector3f target = point - joints.origin;
    const AxisPair axes = GetAxes(fixture);
    if (axes.pan.range == 0) {
        // Without pan only the y and z of the target count. Straight down is 0, towards -z is 90
        // and straight up is 180 degrees.
        const float tilt = GetAngle(target.y, -target.z) + 90;
        const float turned = joints.tiltDirection.x < 0 ? -tilt : tilt;
        return ChooseNearest(axes, {{0, turned}, {0, turned - 360}, {0, turned + 360}});
    }
    // How far the tilt axis is turned from the x axis.
    const float turn = std::atan2(joints.tiltDirection.z, joints.tiltDirection.x);
    const float x = target.x * std::cos(turn) + target.z * std::sin(turn);
    const float z = target.z * std::cos(turn) - target.x * std::sin(turn);
    // With a downward pan axis, a target towards -z needs 0 degrees and one towards -x needs 90.
    // An upward axis counts the other way. `x` and `z` are already turned so that the tilt axis
    // lies along x.
    const float pan = GetAngle(-x, -z) * (joints.panDirection.y > 0 ? -1.0f : 1.0f);
    const float length = target.GetLength();
    // From 0 straight down over 90 at the horizon to 180 straight up. The clamp keeps rounding
    // errors out of `acos`.
    const float tilt = length > 0 ? 180 - std::acos(std::clamp(target.y / length, -1.0f, 1.0f)) * Degrees : 0;
    // Besides full turns, a head reaches the same direction from behind: pan 90 with tilt 90
    // points like pan -90 with tilt -90.
    return ChooseNearest(
        axes, {{pan, tilt}, {pan - 360, tilt}, {pan + 360, tilt}, {pan - 180, -tilt}, {pan + 180, -tilt}});
}

/// The beam comes out along -y and is turned by a mirror.
Axes AimMirror(const LightingFixture& fixture, const Vector3f& target) {
    const float length = target.GetLength();
    // Both angles are 0 straight down. A target at {1, -1, 0} needs 45 degrees of pan, one at {0,
    // -1, -1} 45 degrees of tilt.
    const float pan = GetAngle(target.x, -target.y);
    const float tilt = length > 0 ? std::asin(std::clamp(-target.z / length, -1.0f, 1.0f)) * Degrees : 0;
    return ChooseNearest(GetAxes(fixture), {{pan, tilt}, {pan - 360, tilt}, {pan + 360, tilt}});
}

/// Brings the x axis to the tilt axis.
float GetBeamAxisTurn(const LightingFixture& fixture) {
    const LightingFixtureAim::BeamAxis axis = LightingFixtureAim::GetBeamAxis(fixture);
    return axis.isPanInverse ? -axis.angle : axis.angle;
}

} // namespace

std::optional<Axes> LightingFixtureAim::FindAxes(const LightingFixture& fixture, const Vector3f& point) {
    const bool hasPan = fixture.definition.panRange != 0;
    const bool hasTilt = fixture.definition.tiltRange != 0;
    const LightingFixture* const host = fixture.host.Get();
    // The angles are measured in the space of the host if there is one, while ranges, trims and
    // limits remain those of the accessory itself.
    const LightingFixture& lamp = host ? *host : fixture;
    const std::optional<Vector3f> target = GetPointInFixture(lamp, point);
    if (!target || !(hasPan || hasTilt))
        return std::nullopt;
    switch (fixture.GetType()) {
    case FixtureTypes::MovingHead:
    case FixtureTypes::MovingYoke:
        return hasTilt ? std::optional(AimHead(fixture, *target)) : std::nullopt;
    case FixtureTypes::MovingMirror:
        return AimMirror(fixture, *target - lamp.GetBeams().GetMainOrigin());
    case FixtureTypes::FrontMountMirror: {
        // Its mirror throws the beam along z, not along -y.
        const Vector3f way = *target - lamp.GetBeams().GetMainOrigin();
        return host ? std::optional(AimMirror(fixture, {way.x, -way.z, way.y})) : std::nullopt;
    }
    default:
        return std::nullopt;
    }
}

Matrix4f LightingFixtureAim::FindPlace(const LightingFixture& fixture, const Vector3f& point) {
    const Vector3f origin = GetPlace(fixture).GetTranslation();
    const Vector3f way = point - origin;
    const float length = way.GetLength();
    // A point at the origin gives no direction, so the fixture stays as it is.
    if (length == 0)
        return fixture.GetTransformation();
    // Radians here. The beam leaves along -y, so it is tilted about x first and then turned about
    // y: for a point level with the fixture towards -z, pan is 0 and tilt is 90 degrees.
    const float pan = std::atan2(-way.x, -way.z);
    const float tilt = std::acos(std::clamp(-way.y / length, -1.0f, 1.0f));
    const float ct = std::cos(tilt);
    const float st = std::sin(tilt);
    const Matrix4f tilted{{1, 0, 0, 0, 0, ct, st, 0, 0, -st, ct, 0, 0, 0, 0, 1}};
    Matrix4f place = tilted * Matrix4f::CreateRotationY(pan) * Matrix4f::CreateTranslation(origin);
    // `GetPlace` applies the relative transformation after the fixture's own, so its inverse is
    // taken off at the end. Otherwise it would count twice.
    Matrix4f fromRelative = fixture.GetRelativeTransformation();
    if (fromRelative.Invert())
        place.Multiply(fromRelative);
    return place;
}

LightingFixtureAim::BeamAxis LightingFixtureAim::GetBeamAxis(const LightingFixture& fixture) {
    const Joints joints = FindJoints(fixture);
    const LightingFixtureDefinition& definition = fixture.definition;
    // The pan angle at the middle of the full range, as `Axis::GetValue` has it: the trim with the
    // sign of pan. The tilt axis is turned by it before its angle is read.
    const float trim = (definition.panInverse ? definition.panTrim : -definition.panTrim) / Degrees;
    const Vector3f direction =
        Matrix4f::CreateRotation(joints.panDirection, trim).TransformDirection(joints.tiltDirection);
    const float angle = std::atan2(direction.z, direction.x);
    // An inverse definition and an upward pan axis cancel each other. The angle is returned in the
    // sense of pan, which `GetBeamAxisTurn` takes back: -30 with the flag set is a turn of 30
    // again.
    const bool isInverse = definition.panInverse != (joints.panDirection.y > 0);
    return {joints.origin, isInverse, definition.tiltInverse, isInverse ? -angle : angle};
}

Matrix4f LightingFixtureAim::GetBeamAxisPlace(const LightingFixture& fixture) {
    return Matrix4f::CreateRotation({0, 1, 0}, GetBeamAxisTurn(fixture)) * fixture.GetTransformation();
}

// The inverse of `GetBeamAxisPlace`: the opposite turn, again before the place, cancels the first
// one. Both must change together, or a fixture would turn a little with each round trip.
Matrix4f LightingFixtureAim::FindPlaceForBeamAxis(const LightingFixture& fixture,
                                                  const Matrix4f& beamAxisPlace) {
    return Matrix4f::CreateRotation({0, 1, 0}, -GetBeamAxisTurn(fixture)) * beamAxisPlace;
}

} // namespace Model::Base
