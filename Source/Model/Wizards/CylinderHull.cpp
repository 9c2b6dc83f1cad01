/*
 * Builds a curved wall as a run of straight sections between cuts across it. BuildPart works out
 * one cut per step of the turn, hands neighbouring pairs to AddSection, and closes the beginning
 * and the end with AddEnd. A cut carries the length of the wall up to it, so the cuts have to be
 * made in order from the beginning. The helpers take the way a face looks from the order of their
 * arguments, which is why a negative rotation swaps each pair.
 */
#include "Model/Wizards/CylinderHull.h"

#include "Core/Types/Composite/Angles.h"

#include <cmath>
#include <utility>

namespace Model::Wizards {

using Base::BodyModelBuilder;
using Core::Types::Composite::StoredDegree;
using Core::Types::Composite::Vector3f;
using Tangent = BodyModelBuilder::Tangent;

const WizardClass CylinderHull::Description{
    .type = Type::CylinderHull,
    .typeValue = 0x250000,
    .create = [](Base::Project* project) -> std::unique_ptr<Wizard> {
        return std::make_unique<CylinderHull>(project);
    },
    .name = U"CylinderHull",
    .seed = 0xA2BB9EAC,
    .isPartInKey = false,
    .fields = {WizardField::Number(U"StartHeight", &CylinderHull::startHeight),
               WizardField::Number(U"EndHeight", &CylinderHull::endHeight),
               WizardField::Number(U"StartThickness", &CylinderHull::startThickness),
               WizardField::Number(U"EndThickness", &CylinderHull::endThickness),
               WizardField::Number(U"Rotation", &CylinderHull::rotation),
               WizardField::Number(U"CenterRadius", &CylinderHull::centerRadius),
               WizardField::Number(U"Sections", &CylinderHull::sections),
               WizardField::Look(0, {.material = U"Material", .color = U"Color"})},
};

CylinderHull::CylinderHull(Base::Project* project) : Wizard(project, Description) {
    AddPart(part, WizardPart::OnlyPart, WizardPart::MaterialAssignable | WizardPart::MappingAdjustable);
}

namespace {

/// Across the wall, between two sections.
struct Cut {
    // Horizontal and of length 1; it is also the normal of the outer face, and its reverse that of
    // the inner one.
    Vector3f outwards;
    Vector3f outer; ///< on the floor
    Vector3f inner;
    Vector3f up;
    // Both lengths become texture coordinates. They start at 0, and the loop in BuildPart adds to
    // them from cut to cut.
    float outerLength = 0; ///< Along the wall from its beginning.
    float innerLength = 0;

    // Lies in the plan at right angles to outwards: at the beginning, (1, 0, 0) gives (0, 0, -1).
    Tangent GetTangent(float handedness) const { return {{outwards.z, 0, -outwards.x}, handedness}; }
};

void AddSection(BodyModelBuilder& builder, const Cut& from, const Cut& to) {
    const auto addPlan = [&](const Vector3f(&corners)[4], float direction) {
        // The position on the floor serves as texture coordinate, so a pattern runs on from one
        // section to the next. Its x is mirrored between top and underside.
        BodyModelBuilder::Vector2f coordinates[4];
        for (int i = 0; i < 4; ++i)
            coordinates[i] = {-direction * corners[i].x, corners[i].z};
        builder.AddFlatQuad(corners, {{direction, 0, 0}, -1}, coordinates);
    };
    addPlan({from.outer + from.up, to.outer + to.up, to.inner + to.up, from.inner + from.up}, 1);
    // The corners go round the other way than on top, which turns this face downwards.
    addPlan({from.inner, to.inner, to.outer, from.outer}, -1);

    const Tangent inner = from.GetTangent(-1);
    const Tangent innerTop = to.GetTangent(-1);
    const Vector3f fromInwards = from.outwards * -1;
    const Vector3f toInwards = to.outwards * -1;
    // The normals belong to the cuts and not to the flat face, so neighbouring sections share them
    // and the wall is shaded as a round one.
    builder.AddQuad({from.inner, from.inner + from.up, to.inner + to.up, to.inner},
                    {fromInwards, fromInwards, toInwards, toInwards}, {inner, innerTop, innerTop, inner},
                    {{from.innerLength, 0},
                     {from.innerLength, from.up.y},
                     {to.innerLength, to.up.y},
                     {to.innerLength, 0}});

    const Tangent outer = from.GetTangent(1);
    const Tangent outerTop = to.GetTangent(1);
    const Tangent first[] = {outer, outerTop, outerTop};
    // The outer face is split along the diagonal from the foot of one cut to the top of the other.
    // In both triangles that diagonal is the closing side, from the last corner back to the first.
    builder.AddTriangle(
        {{from.outer, from.outer + from.up, to.outer + to.up}, {from.outwards, from.outwards, to.outwards}},
        {{-from.outerLength, 0}, {-from.outerLength, from.up.y}, {-to.outerLength, to.up.y}}, 3, first);
    const Tangent second[] = {outerTop, outer, outer};
    builder.AddTriangle({{to.outer + to.up, to.outer, from.outer}, {to.outwards, to.outwards, from.outwards}},
                        {{-to.outerLength, to.up.y}, {-to.outerLength, 0}, {-from.outerLength, 0}}, 3,
                        second);
}

/// One end of the wall. The left edge comes first, as seen from outside.
void AddEnd(BodyModelBuilder& builder, const Vector3f& left, const Vector3f& right, const Vector3f& up) {
    const Vector3f across = left - right;
    const float width = across.GetLength();
    // A negative height still gives texture coordinates that count up from 0.
    const float height = std::abs(up.y);
    builder.AddFlatQuad({left, left + up, right + up, right}, {across.GetNormalized(), -1},
                        {{0, 0}, {0, height}, {width, height}, {width, 0}});
}

} // namespace

void CylinderHull::BuildPart(const WizardPart&, BodyModelBuilder& builder) const {
    const uint32_t count = GetSectionCount(sections.Get());
    // With 10 sections and a rotation of 90, cut 5 has a share of 0.5 and stands at 45 degrees. A
    // radius of 2 and a thickness of 0.5 put its faces at 2.25 and 1.75.
    const auto cut = [&](uint32_t section) {
        const float share = static_cast<float>(section) / static_cast<float>(count);
        const float angle = share * rotation.Get() * StoredDegree;
        const float half = std::lerp(startThickness.Get(), endThickness.Get(), share) / 2;
        const Vector3f outwards{std::cos(angle), 0, std::sin(angle)};
        return Cut{.outwards = outwards,
                   .outer = outwards * (centerRadius.Get() + half),
                   .inner = outwards * (centerRadius.Get() - half),
                   .up = {0, std::lerp(startHeight.Get(), endHeight.Get(), share), 0}};
    };
    const bool isReversed = rotation.Get() < 0;
    Cut from = cut(0);
    for (uint32_t i = 0; i < count; ++i) {
        Cut to = cut(i + 1);
        // Measured along the straight section, not the arc: 9 degrees at a radius of 2.25 add
        // about 0.3531 instead of 0.3534, which is what the flat face really spans.
        to.outerLength = from.outerLength + (to.outer - from.outer).GetLength();
        to.innerLength = from.innerLength + (to.inner - from.inner).GetLength();
        // Turned the other way, each section is seen from its other end. Else its faces would look inwards.
        const Cut& first = isReversed ? to : from;
        const Cut& last = isReversed ? from : to;
        AddSection(builder, first, last);
        // Swapped pairs reach this end in the last round instead of the first. Either way each end
        // is closed once, and a wall of one section gets both in the same round.
        if (i == (isReversed ? count - 1 : 0))
            AddEnd(builder, first.outer, first.inner, first.up);
        if (i == (isReversed ? 0 : count - 1))
            AddEnd(builder, last.inner, last.outer, last.up);
        // Has to come last, since first and last refer to these two cuts. It also carries the
        // lengths on.
        from = to;
    }
    builder.GetModel().RefineEdges(CreaseAngle, false);
}

} // namespace Model::Wizards
