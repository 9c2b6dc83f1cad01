/*
 * Builds a piece of a hollow ellipsoid as a grid of columns around the y axis and rows from the
 * top down. BuildPart brings the angles into range and asks GetPoint for the four corners of each
 * cell; one SurfacePoint serves both the outer and the inner surface. Where the piece ends, rims
 * close the gap between the two. A full turn has no side rims, and an end at a pole has none
 * either.
 */
#include "Model/Wizards/SphereHull.h"

#include "Core/Types/Composite/Angles.h"

#include <algorithm>
#include <cmath>

namespace Model::Wizards {

using Base::BodyModelBuilder;
using Core::Types::Composite::StoredDegree;
using Core::Types::Composite::Vector3f;
using Tangent = BodyModelBuilder::Tangent;

const WizardClass SphereHull::Description{
    .type = Type::SphereHull,
    .typeValue = 0x2A0000,
    .create = [](Base::Project* project) -> std::unique_ptr<Wizard> {
        return std::make_unique<SphereHull>(project);
    },
    .name = U"SphereHull",
    .seed = 0xA36521CA,
    .isPartInKey = false,
    .fields = {WizardField::Number(U"Height", &SphereHull::height),
               WizardField::Number(U"Width", &SphereHull::width),
               WizardField::Number(U"Depth", &SphereHull::depth),
               WizardField::Number(U"Thickness", &SphereHull::thickness),
               WizardField::Number(U"Rotation", &SphereHull::rotation),
               WizardField::Number(U"HeightRotation", &SphereHull::heightRotation),
               WizardField::Number(U"HeightRotationOffset", &SphereHull::heightRotationOffset),
               WizardField::Number(U"RotationSections", &SphereHull::rotationSections),
               WizardField::Number(U"HeightRotationSections", &SphereHull::heightRotationSections),
               WizardField::Look(0, {.material = U"Material", .color = U"Color"})},
};

SphereHull::SphereHull(Base::Project* project) : Wizard(project, Description) {
    AddPart(part, WizardPart::OnlyPart, WizardPart::MaterialAssignable | WizardPart::MappingAdjustable);
}

// Works on the half axes. The angles are turned into radians, and the rotation changes its sign:
// 90 degrees gives a sine of -1 and so a point towards -x.
SphereHull::SurfacePoint SphereHull::GetPoint(float rotationAngle, float heightAngle) const {
    const float x = width.Get() / 2;
    const float y = height.Get() / 2;
    const float z = depth.Get() / 2;
    const float turn = -rotationAngle * StoredDegree;
    const float down = heightAngle * StoredDegree;
    // All columns meet at the poles, whatever rounding says.
    const float radius = std::abs(std::sin(down)) < 1e-6f ? 0 : std::sin(down);
    const Vector3f direction{radius * std::sin(turn), std::cos(down), radius * std::cos(turn)};

    SurfacePoint point;
    point.outer = {x * direction.x, y * direction.y, z * direction.z};
    const float distance = point.outer.GetLength();
    // The inner point lies on the line from the outer one to the origin, nearer by half the
    // thickness: at a distance of 1 and a thickness of 0.01 the factor is 0.995. A point at the
    // origin has no such line and stays where it is.
    point.inner = distance == 0 ? point.outer : point.outer * ((distance - thickness.Get() / 2) / distance);
    // An ellipsoid's normal is the direction divided by the half axes. Multiplying by the other
    // two instead gives the same direction and never divides by a half axis of zero.
    point.normal = Vector3f{direction.x * y * z, direction.y * x * z, direction.z * x * y}.GetNormalized();
    point.along = Vector3f{-x * std::cos(turn), 0, z * std::sin(turn)}.GetNormalized();
    // Roughly arc lengths, so that a texture keeps its scale: with half axes of 1, a quarter turn
    // is about 1.57 wide. For the width the mean of the two horizontal half axes has to do.
    point.coordinates = {turn * (x + z) / 2, -down * y};
    return point;
}

void SphereHull::BuildPart(const WizardPart&, BodyModelBuilder& builder) const {
    constexpr uint32_t MostSections = 360; // In each direction.
    // The limit keeps the mesh to 360 x 360 cells, which is 129600, whatever the properties ask
    // for.
    const uint32_t columns = std::min(GetSectionCount(rotationSections.Get()), MostSections);
    const uint32_t rows = std::min(GetSectionCount(heightRotationSections.Get()), MostSections);
    const float turn = rotation.Get();
    const float top = heightRotationOffset.Get();
    // The piece ends at the lower pole at the latest: an offset of 120 leaves 60 of the 90 degrees
    // asked for. It keeps at least 1 degree, so the rows do not fall together.
    const float extent = std::max(std::min(heightRotation.Get(), 180 - top), 1.0f);

    // Columns go the same way whichever way the hull turns, so that the faces look outwards.
    const auto getPoint = [&](uint32_t column, uint32_t row) {
        const float share = static_cast<float>(column) / static_cast<float>(columns);
        const float step = static_cast<float>(row) / static_cast<float>(rows);
        // A rotation of -90 runs from -90 up to 0, and one of 90 from 0 up to 90.
        return GetPoint(std::min(turn, 0.0f) + share * std::abs(turn), top + step * extent);
    };
    /// Between the outer and the inner surface.
    const auto addRim = [&](const Vector3f(&corners)[4]) {
        // The order of the corners decides which side is which: the edge from the first to the
        // last may be the thickness of the shell or a piece of its border. The sizes are measured
        // here, so both fit.
        const Vector3f along = (corners[0] - corners[3]).GetNormalized();
        const float length = (corners[3] - corners[0]).GetLength();
        const float depth = (corners[1] - corners[0]).GetLength();
        builder.AddFlatQuad(corners, {along, -1}, {{0, 0}, {0, depth}, {length, depth}, {length, 0}});
    };

    for (uint32_t i = 0; i < columns; ++i) {
        for (uint32_t j = 0; j < rows; ++j) {
            // The first letter stands for the column, the second for the row: b is the next
            // column, h the next row.
            const SurfacePoint ag = getPoint(i, j);
            const SurfacePoint ah = getPoint(i, j + 1);
            const SurfacePoint bg = getPoint(i + 1, j);
            const SurfacePoint bh = getPoint(i + 1, j + 1);
            const auto addOuter = [&](const SurfacePoint& a, const SurfacePoint& b, const SurfacePoint& c) {
                const Tangent tangents[] = {{a.along, 1}, {b.along, 1}, {c.along, 1}};
                builder.AddTriangle({{a.outer, b.outer, c.outer}, {a.normal, b.normal, c.normal}},
                                    {a.coordinates, b.coordinates, c.coordinates}, 3, tangents);
            };
            addOuter(bg, bh, ah);
            addOuter(ah, ag, bg);
            // The inner surface takes the same corners and coordinates, with the normals reversed
            // because it is seen from the hollow side.
            builder.AddQuad({bg.inner, bh.inner, ah.inner, ag.inner},
                            {bg.normal * -1, bh.normal * -1, ah.normal * -1, ag.normal * -1},
                            {{bg.along, -1}, {bh.along, -1}, {ah.along, -1}, {ag.along, -1}},
                            {bg.coordinates, bh.coordinates, ah.coordinates, ag.coordinates});
            // At an offset of 0 the first row starts in the pole, where the edge has no length to
            // close.
            if (j == 0 && top > 0)
                addRim({ag.outer, bg.outer, bg.inner, ag.inner});
            if (j == rows - 1 && top + extent < 180)
                addRim({ah.outer, ah.inner, bh.inner, bh.outer});
            // After exactly one full turn the last column meets the first. Only the side rims may
            // follow this line, since it skips the rest of the cell.
            if (std::abs(turn) == 360)
                continue;
            if (i == 0)
                addRim({ag.outer, ag.inner, ah.inner, ah.outer});
            if (i == columns - 1)
                addRim({bg.outer, bh.outer, bh.inner, bg.inner});
        }
    }
    builder.GetModel().RefineEdges(CreaseAngle, false);
}

} // namespace Model::Wizards
