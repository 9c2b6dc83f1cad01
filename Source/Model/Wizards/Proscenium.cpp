/*
 * Builds a stage floor and the wall with the opening before it, from half widths around x = 0 and
 * depths along z. BuildPart makes the floor as a single outline that also runs through the opening
 * and out to the apron, and hands the other part to BuildWalls. Both read the same properties, so
 * the floor's edges meet the foot of the wall and of the opening.
 */
#include "Model/Wizards/Proscenium.h"

#include "Model/Wizards/FloorOutline.h"

namespace Model::Wizards {

using Base::BodyModelBuilder;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

const WizardClass Proscenium::Description{
    .type = Type::Proscenium,
    .typeValue = 0x280000,
    .create = [](Base::Project* project) -> std::unique_ptr<Wizard> {
        return std::make_unique<Proscenium>(project);
    },
    .name = U"Proscenium",
    .seed = 0x00FD54C9,
    .isPartInKey = true,
    .fields = {WizardField::Number(U"StageWidth", &Proscenium::stageWidth),
               WizardField::Number(U"StageDepth", &Proscenium::stageDepth),
               WizardField::Number(U"StageHeight", &Proscenium::stageHeight),
               WizardField::Number(U"ThrustWidth", &Proscenium::thrustWidth),
               WizardField::Number(U"ThrustDepth", &Proscenium::thrustDepth),
               WizardField::Number(U"ThrustHeight", &Proscenium::thrustHeight),
               WizardField::Number(U"ApronWidth", &Proscenium::apronWidth),
               WizardField::Number(U"ApronDepth", &Proscenium::apronDepth),
               WizardField::Look(0, {.color = U"FloorColor"}), WizardField::Look(1, {.color = U"WallColor"})},
};

Proscenium::Proscenium(Base::Project* project) : Wizard(project, Description) {
    AddPart(floor, FloorId, WizardPart::MaterialAssignable | WizardPart::MappingAdjustable);
    AddPart(walls, WallsId, WizardPart::MaterialAssignable);
}

void Proscenium::BuildPart(const WizardPart& part, BodyModelBuilder& builder) const {
    if (part.partId == WallsId) {
        BuildWalls(builder);
        return;
    }
    const float stage = stageWidth.Get() / 2;
    const float opening = thrustWidth.Get() / 2;
    const float apron = apronWidth.Get() / 2;
    const float front = apronDepth.Get();
    // The front of the opening is at z = 0, so what lies behind it is negative: with the default
    // sizes the wall is at -2 and the back of the stage at -22.
    const float wall = -thrustDepth.Get();
    const float back = wall - stageDepth.Get();
    // The points go once round the floor without crossing. With the default sizes they run from
    // (-10, -2) round the stage to (10, -2), in to (8, -2), through the opening to (8, 0), out to
    // the apron's front at (6, 4), and back the same way on the other side. The apron therefore
    // narrows from the width of the opening to its own.
    const Vector2f outline[] = {{-stage, wall},  {-stage, back},  {stage, back},  {stage, wall},
                                {opening, wall}, {opening, 0},    {apron, front}, {-apron, front},
                                {-opening, 0},   {-opening, wall}};
    AddFloorOutline(builder, outline, true);
}

/// The wall has one face, towards the stage, which is seen from the auditorium all the same.
void Proscenium::BuildWalls(BodyModelBuilder& builder) const {
    const float side = stageWidth.Get() / 2;
    const float top = stageHeight.Get();
    const float opening = thrustWidth.Get() / 2;
    const float lintel = thrustHeight.Get();
    const float back = -thrustDepth.Get();
    // Takes the texture coordinates from the corners themselves, so the two lists cannot fall out
    // of step. They are in the units of the model, which keeps a texture at one scale on all the
    // faces.
    const auto addFace = [&](const Vector3f(&corners)[4], const Vector3f& tangent, auto getCoordinates) {
        Vector2f coordinates[4];
        for (int i = 0; i < 4; ++i)
            coordinates[i] = getCoordinates(corners[i]);
        builder.AddFlatQuad(corners, {tangent, -1}, coordinates);
    };
    // Seen from the stage, -x is to the right, so this sign keeps a texture from being mirrored.
    const auto onWall = [](const Vector3f& point) { return Vector2f{-point.x, point.y}; };
    const auto addWall = [&](const Vector3f(&corners)[4]) { addFace(corners, {1, 0, 0}, onWall); };
    // Three quads leave the opening free. They meet along slanted joints from its upper corners to
    // those of the wall, by default from (-8, 6) to (-10, 8) and likewise on the right, so no
    // vertex ends in the middle of a neighbour's edge.
    addWall({{-opening, 0, back}, {-opening, lintel, back}, {-side, top, back}, {-side, 0, back}});
    addWall({{opening, 0, back}, {side, 0, back}, {side, top, back}, {opening, lintel, back}});
    addWall({{-opening, lintel, back}, {opening, lintel, back}, {side, top, back}, {-side, top, back}});

    // From here on the opening is lined: left side, right side, then the underside of the lintel.
    // These faces look into the opening and reach from the wall to z = 0.
    addFace({{-opening, 0, back}, {-opening, 0, 0}, {-opening, lintel, 0}, {-opening, lintel, back}},
            {0, 0, -1}, [](const Vector3f& point) {
                return Vector2f{-point.z, point.y};
            });
    addFace({{opening, 0, 0}, {opening, 0, back}, {opening, lintel, back}, {opening, lintel, 0}}, {0, 0, -1},
            [](const Vector3f& point) {
                return Vector2f{point.z, point.y};
            });
    addFace({{-opening, lintel, back}, {-opening, lintel, 0}, {opening, lintel, 0}, {opening, lintel, back}},
            {-1, 0, 0}, [](const Vector3f& point) {
                return Vector2f{point.x, point.z};
            });
    builder.GetModel().RefineEdges(CreaseAngle, false);
}

} // namespace Model::Wizards
