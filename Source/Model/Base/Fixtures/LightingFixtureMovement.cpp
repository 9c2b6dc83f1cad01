/*
 * Turns the outputs of the axes into the moving matrices of a fixture's parts. Matrices pass from
 * the carrier to the carried: first the parts of a yoke, then the root parts of the fixture in it,
 * then the fixture's own joints, and last the accessories that follow one of its parts. Later
 * steps read matrices that earlier ones have stored, so the order of the calls in Apply matters.
 */
#include "Model/Base/Fixtures/LightingFixtureMovement.h"

#include "Core/Types/Composite/Angles.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/RealTime/MechanicalState.h"

namespace Model::Base {

using Core::Types::Composite::Matrix4f;
using FixtureTypes = LightingFixture::FixtureTypes;
using RealTime::MechanicalState;

namespace {

/// The parts that hang on others, with the settings of their own fixture.
void TurnJoints(LightingFixture& fixture, const MechanicalState& outputs) {
    using AxisKind = LightingFixturePart::AxisKind;
    const auto getAngle = [&](const LightingFixturePart::Joint& joint) {
        const uint32_t index = joint.axisIndex - 1; // Without an axis it is out of any range.
        if (index >= outputs.heads.size())
            return 0.0f;
        const MechanicalState::Head& head = outputs.heads[index];
        switch (joint.axis) {
        case AxisKind::Pan:
            return fixture.MapPanControl(head.pan, joint.range);
        case AxisKind::Tilt:
            return -fixture.MapTiltControl(head.tilt, joint.range);
        case AxisKind::Pitch:
            // Pitch is a share of half the range: 0.5 with a range of 90 degrees gives 22.5. The
            // sign is positive when both flags agree, so the user's inversion cancels that of the
            // definition.
            return head.pitch * joint.range / 2 *
                   (fixture.invertPitch.Get() == fixture.definition.pitchInverse ? 1.0f : -1.0f);
        default:
            return 0.0f;
        }
    };
    for (uint32_t i = 0; i < fixture.parts.GetCount(); ++i) {
        const LightingFixturePart& root = *fixture.parts.At(i);
        // The recursion starts from the stored matrix of a root, which this function reads but
        // doesn't change. Parts further down are reached through their parents.
        if (root.joint.parentIndex == -1)
            LightingFixturePart::PlaceChildren(
                fixture.parts, static_cast<int32_t>(i), root.movingTransformation.Get(), getAngle,
                [](LightingFixturePart& part, const Matrix4f& matrix) { part.Move(matrix); });
    }
}

/// A motorised yoke carries the fixture as its head.
void TurnInYoke(LightingFixture& fixture, const LightingFixture& yoke, const MechanicalState& outputs) {
    // Other yokes, and outputs without a head, leave the root parts with the matrices that they
    // have.
    if (yoke.GetType() != FixtureTypes::MovingYoke || yoke.parts.GetCount() != 2 ||
        yoke.parts.At(1)->joint.parentIndex != 0 || outputs.heads.empty())
        return;
    const float angle = -yoke.MapTiltControl(outputs.heads[0].tilt, yoke.definition.tiltRange);
    // The left factor acts first: the tilt about the X axis, then what the yoke's second part
    // already does.
    const Matrix4f matrix =
        Matrix4f::CreateRotation({1, 0, 0}, angle * Core::Types::Composite::StoredDegree) *
        yoke.parts.At(1)->movingTransformation.Get();
    // Parts with a parent are left to TurnJoints, which derives them from these roots.
    for (LightingFixturePart* const part : fixture.parts) {
        if (part->joint.parentIndex == -1)
            part->Move(matrix);
    }
}

} // namespace

void LightingFixtureMovement::Apply(LightingFixture& fixture, const MechanicalState& outputs) {
    if (LightingFixture* const yoke = fixture.yoke.Get()) {
        TurnJoints(*yoke, outputs);
        TurnInYoke(fixture, *yoke, outputs);
    }
    TurnJoints(fixture, outputs);
    if (fixture.GetType() == FixtureTypes::Conventional && fixture.parts.GetCount() == 1)
        fixture.MoveAccessoryBody(fixture.parts.At(0)->movingTransformation.Get());
    // Looked up after the joints have turned, so that the front mount gets the matrix of this
    // frame.
    const LightingFixturePart* const mount = fixture.FindMountPart();
    if (fixture.frontMount.Get() && mount) {
        for (LightingFixturePart* const part : fixture.frontMount->parts)
            part->Move(mount->movingTransformation.Get());
    }
    if (fixture.IsAttached() && fixture.affectsLight.Get() && !fixture.IsHidden())
        fixture.PropertyChanged(Object::LightModelChanged, {.propagate = false});
}

} // namespace Model::Base
