/*
 * Makes the mesh of a flight of stairs from its numbers. BuildPart works out the plan of one step
 * after the other, straight or winding, and lifts it to the height of its tread. With sides, each
 * step also gets a floor, a riser and two side walls down to the ground, and the last one a back.
 * The lengths of both sides are summed from step to step for the pictures on the walls, so the
 * steps have to be made in ascending order.
 */
#include "Model/Wizards/Staircase.h"

#include "Core/Types/Composite/Angles.h"

#include <cmath>
#include <utility>

namespace Model::Wizards {

using Base::BodyModelBuilder;
using Core::Types::Composite::StoredDegree;
using Core::Types::Composite::Triangle;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Tangent = BodyModelBuilder::Tangent;

// The order of the fields is the order in which Wizard writes and reads them, so moving one
// changes the record. With a single part the mesh key needs no part id.
const WizardClass Staircase::Description{
    .type = Type::Staircase,
    .typeValue = 0x2C0000,
    .create = [](Base::Project* project) -> std::unique_ptr<Wizard> {
        return std::make_unique<Staircase>(project);
    },
    .name = U"Staircase",
    .seed = 0x7EDDB2DD,
    .isPartInKey = false,
    .fields = {WizardField::Number(U"Height", &Staircase::height),
               WizardField::Number(U"StartWidth", &Staircase::startWidth),
               WizardField::Number(U"EndWidth", &Staircase::endWidth),
               WizardField::Number(U"Length", &Staircase::length),
               WizardField::Number(U"Rotation", &Staircase::rotation),
               WizardField::Number(U"CenterRadius", &Staircase::centerRadius),
               WizardField::Number(U"Sections", &Staircase::sections),
               WizardField::Flag(U"Sides", &Staircase::sides, 220000009),
               WizardField::Look(0, {.color = U"Color"})},
};

Staircase::Staircase(Base::Project* project) : Wizard(project, Description) {
    // The look field above refers to this part by its index 0, and Wizard::Attach asks the first
    // part for its mesh.
    AddPart(part, WizardPart::OnlyPart, WizardPart::MaterialAssignable);
}

namespace {

/// The plan of one step: x and z.
struct Step {
    Vector2f frontLeft;
    Vector2f backLeft;
    Vector2f backRight;
    Vector2f frontRight;
};

// The second coordinate of the plan becomes z.
Vector3f Lift(const Vector2f& point, float height) {
    return {point.x, height, point.y};
}

float GetDistance(const Vector2f& from, const Vector2f& to) {
    return std::hypot(to.x - from.x, to.y - from.y);
}

/// Of an upright face, as seen from outside.
struct WallEdge {
    Vector2f place;
    float u; ///< Of the picture on it.
};

// The heights serve as v too, so a picture runs on at the same level from one step to the next.
void AddWall(BodyModelBuilder& builder, const WallEdge& left, const WallEdge& right, float bottom,
             float top) {
    // On the left side of the flight u falls from left to right. The sign turns the tangent there,
    // so that it points to falling u on every wall.
    const float sign = left.u <= right.u ? 1 : -1;
    const Vector3f across = (Lift(left.place, 0) - Lift(right.place, 0)).GetNormalized();
    builder.AddFlatQuad(
        {Lift(left.place, bottom), Lift(left.place, top), Lift(right.place, top), Lift(right.place, bottom)},
        {across * sign, -sign}, {{left.u, bottom}, {left.u, top}, {right.u, top}, {right.u, bottom}});
}

// As called below, the corners run counterclockwise seen from underneath, so the face looks down.
// The 3 marks the edges a-b and b-c; c-a is the diagonal between both halves of a step and is no
// edge.
void AddFloor(BodyModelBuilder& builder, const Vector2f& a, const Vector2f& b, const Vector2f& c) {
    Triangle triangle{{Lift(a, 0), Lift(b, 0), Lift(c, 0)}, {}};
    triangle.SetFaceNormal();
    const Tangent tangent{{-1, 0, 0}, -1};
    const Tangent tangents[] = {tangent, tangent, tangent};
    builder.AddTriangle(triangle, {a, b, c}, 3, tangents);
}

} // namespace

void Staircase::BuildPart(const WizardPart&, BodyModelBuilder& builder) const {
    // It is a divisor below, and count - 1 names the last step, so it must not be 0.
    const uint32_t count = GetSectionCount(sections.Get());
    const auto getStep = [&](uint32_t i) {
        // Gives both ends of a line across the flight. Line i + 1 is the back of step i and the
        // front of step i + 1, so neighbours meet without a gap.
        const auto getEdges = [&](uint32_t number) {
            const float share = static_cast<float>(number) / static_cast<float>(count);
            // Each side takes half of the difference. From width 2 to 3 the last line gains 0.5
            // per side: a straight flight then reaches from -1.5 to 1.5.
            const float widening = share * (endWidth.Get() - startWidth.Get()) / 2;
            if (rotation.Get() == 0) {
                const float side = startWidth.Get() / 2 + widening;
                // Centred on the origin: a length of 5 runs from z = 2.5 to -2.5.
                const float z = (0.5f - share) * length.Get();
                return std::pair{Vector2f{-side, z}, Vector2f{side, z}};
            }
            const float angle = share * rotation.Get() * StoredDegree;
            const float inner = centerRadius.Get() - widening;
            const float outer = centerRadius.Get() + startWidth.Get() + widening;
            const Vector2f direction{std::cos(angle), std::sin(angle)};
            return std::pair{Vector2f{inner * direction.x, inner * direction.y},
                             Vector2f{outer * direction.x, outer * direction.y}};
        };
        auto [frontLeft, frontRight] = getEdges(i);
        auto [backLeft, backRight] = getEdges(i + 1);
        // The pairs come as inner and outer edge. A positive angle turns from +x to +z, and
        // without the swap the corners would run the other way round and the faces would look
        // inwards.
        if (rotation.Get() > 0) { // The inner edge is on the right.
            std::swap(frontLeft, frontRight);
            std::swap(backLeft, backRight);
        }
        return Step{frontLeft, backLeft, backRight, frontRight};
    };

    float leftLength = 0;
    float rightLength = 0;
    for (uint32_t i = 0; i < count; ++i) {
        const auto& [frontLeft, backLeft, backRight, frontRight] = getStep(i);
        // Height 3 in 15 steps: step 4 has its riser from 0.8 to 1.0.
        const float bottom = height.Get() * static_cast<float>(i) / static_cast<float>(count);
        const float top = height.Get() * static_cast<float>(i + 1) / static_cast<float>(count);
        // Makes v grow towards -z, where a straight flight climbs.
        const auto flip = [](const Vector2f& point) { return Vector2f{point.x, -point.y}; };
        builder.AddFlatQuad(
            {Lift(frontLeft, top), Lift(backLeft, top), Lift(backRight, top), Lift(frontRight, top)},
            {{-1, 0, 0}, -1}, {flip(frontLeft), flip(backLeft), flip(backRight), flip(frontRight)});
        if (!sides.Get())
            continue;
        AddFloor(builder, frontLeft, backLeft, backRight);
        AddFloor(builder, backRight, frontRight, frontLeft);
        const float middle = GetDistance(frontLeft, backRight) / 2;
        AddWall(builder, {frontLeft, -middle}, {frontRight, middle}, bottom, top);
        const float nextLeft = leftLength + GetDistance(frontLeft, backLeft);
        // The side walls start at the ground and not at the tread below, so each step is a full
        // block. Seen from the left, the back of the step is on the left, hence the larger u
        // first.
        AddWall(builder, {backLeft, nextLeft}, {frontLeft, leftLength}, 0, top);
        leftLength = nextLeft;
        const float nextRight = rightLength + GetDistance(frontRight, backRight);
        AddWall(builder, {frontRight, rightLength}, {backRight, nextRight}, 0, top);
        rightLength = nextRight;
        // Behind the other steps stands the next one, which is higher, so only the last needs a
        // back.
        if (i == count - 1)
            AddWall(builder, {backRight, -middle}, {backLeft, middle}, 0, top);
    }
    builder.GetModel().RefineEdges(CreaseAngle, false);
}

} // namespace Model::Wizards
