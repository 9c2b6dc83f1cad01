/*
 * Shows and sets the travel or rotation of motion fixtures, both as a position from 0 to 1 and as
 * a value within a range. The fixtures take signed distances from where their way begins, so
 * GetPosition and SetPosition divide and multiply by the signed range, while GetRange and SetValue
 * account for where the way starts. Refresh notes whether something still moves, and Draw keeps
 * refreshing until it stops.
 */
#include "UI/Support/ControlPane/MotionWell.h"

#include "Core/Phrases.h"
#include "Model/Base/Fixtures/MotionFixture.h"

#include <algorithm>
#include <cmath>

namespace UI::Support::ControlPane {

using Core::GetPhrase;
using Core::Types::Expression::Kind;
using Model::Base::MotionFixture;

namespace {

/// Null for other fixtures, which may share the column.
template <typename T>
auto* AsMotionFixture(T& fixture) {
    using Result = std::conditional_t<std::is_const_v<T>, const MotionFixture, MotionFixture>;
    return fixture.GetFixtureKind() == Model::Base::Fixture::FixtureKind::Motion
               ? static_cast<Result*>(&fixture)
               : nullptr;
}

} // namespace

MotionWell::MotionWell(FixtureWindow& column, Way way)
    : PositionWell(column, way == Way::Travel ? Kind::Position : Kind::Angle), way_(way) {
    if (way == Way::Rotation) {
        AddControl(*AddTitle(GetStyle().rotation, GetPhrase(U"Control", U"Rotation"), 1), 1,
                   Fixture::MotionRotationFeature);
        return;
    }
    // The title shares its row with the first axis there is, be it x, y or z. After that row is
    // null, so each further axis opens one of its own.
    Ref<GxUiLayout> row = AddTitle(GetStyle().motion, GetPhrase(U"Control", U"Motion"), 5);
    int32_t stretch = 7;
    for (uint32_t axis = 0; axis < 3; ++axis) {
        if (!column.GetFeatures().hasMotionAxis[axis])
            continue;
        if (!row) {
            row = AddRow(U"", 61); // So all boxes are equally wide.
            stretch = 56;
        }
        AddControl(*row, stretch, Fixture::MotionXFeature + axis);
        row = nullptr;
    }
}

void MotionWell::Refresh() {
    PositionWell::Refresh();
    areMoving_ = std::ranges::any_of(GetColumn().GetFixtures(), [](const Fixture* fixture) {
        const MotionFixture* const motion = AsMotionFixture(*fixture);
        return motion && motion->IsMoving();
    });
}

/// Heavy things take their time, also when no further level arrives.
void MotionWell::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    // While the column is in use the flag is only set. The first frame afterwards then refreshes,
    // and Refresh clears the flag once nothing moves.
    if (GetColumn().IsInUse())
        areMoving_ = true;
    else if (areMoving_)
        Refresh();
    PositionWell::Draw(context, state);
}

float MotionWell::GetSignedRange(const MotionFixture& fixture, uint32_t feature) {
    switch (feature) {
    case Fixture::MotionXFeature:
        return fixture.xRange.Get();
    case Fixture::MotionYFeature:
        return fixture.yRange.Get();
    case Fixture::MotionZFeature:
        return fixture.zRange.Get();
    default:
        return fixture.rotationRange.Get();
    }
}

std::optional<PositionWell::Range> MotionWell::GetRange(const Fixture& fixture, uint32_t feature) const {
    const MotionFixture* const motion = AsMotionFixture(fixture);
    const float range = motion ? GetSignedRange(*motion, feature) : 0;
    // The range is also 0 for a fixture of another kind, so motion isn't null below.
    if (range == 0)
        return {};
    if (way_ == Way::Rotation)
        return Range{motion->rotationOrigin.Get(), motion->rotationOrigin.Get() + range};
    // A negative range runs down to 0: -5 gives a way from 5 to 0, and a quarter along it is 3.75.
    return range > 0 ? Range{0, range} : Range{-range, 0};
}

std::optional<float> MotionWell::GetPosition(const Fixture& fixture, uint32_t feature) const {
    const MotionFixture* const motion = AsMotionFixture(fixture);
    const float range = motion ? GetSignedRange(*motion, feature) : 0;
    const std::optional<float> value =
        range != 0 ? motion->GetFeatureValue(feature, 0) : std::optional<float>();
    // Value and range share their sign along the way, so the position comes out positive: -1.25 /
    // -5 is 0.25.
    return value ? std::optional(*value / range) : std::nullopt;
}

/// Without a range there is nowhere to go.
void MotionWell::SetPosition(Fixture& fixture, uint32_t feature, float position, Levels& levels) const {
    MotionFixture* const motion = AsMotionFixture(fixture);
    const float range = motion ? GetSignedRange(*motion, feature) : 0;
    if (range != 0)
        motion->RequestFeature(feature, 0, position * range, false, &levels);
}

/// The fixture takes the way from where it begins.
void MotionWell::SetValue(Fixture& fixture, uint32_t feature, float value, Levels& levels) const {
    // With a range of -5, which starts at 5, a value of 3.75 is sent as -1.25, the same as
    // SetPosition sends for 0.25.
    if (const std::optional<Range> range = GetRange(fixture, feature))
        fixture.RequestFeature(feature, 0, value - range->from, false, &levels);
}

/// Whole millimetres, or the text wouldn't fit.
Core::Types::String MotionWell::Format(float value) const {
    // 1.23456 becomes 1.235, while angles pass unchanged.
    return PositionWell::Format(way_ == Way::Travel ? std::round(value * 1000) / 1000 : value);
}

} // namespace UI::Support::ControlPane
