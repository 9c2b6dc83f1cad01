/*
 * Builds the inside of a room in two pieces, chosen by the part that BuildPart is asked for. The
 * floor is a single quad and returns early; the other part gets four walls that meet corner to
 * corner, and edge refinement once they are all in. Texture coordinates are taken from the room's
 * own measures, so a larger room doesn't stretch them.
 */
#include "Model/Wizards/BlackBox.h"

namespace Model::Wizards {

// The two parts differ in geometry, so isPartInKey is true here, unlike in Box with its one part.
const WizardClass BlackBox::Description{
    .type = Type::BlackBox,
    .typeValue = 0x210000,
    .create = [](Base::Project* project) -> std::unique_ptr<Wizard> {
        return std::make_unique<BlackBox>(project);
    },
    .name = U"BlackBox",
    .seed = 0xE9A34F89,
    .isPartInKey = true,
    .fields = {WizardField::Number(U"Width", &BlackBox::width),
               WizardField::Number(U"Height", &BlackBox::height),
               WizardField::Number(U"Depth", &BlackBox::depth),
               WizardField::Look(0, {.color = U"FloorColor"}), WizardField::Look(1, {.color = U"WallColor"})},
};

BlackBox::BlackBox(Base::Project* project) : Wizard(project, Description) {
    AddPart(floor, FloorId, WizardPart::MaterialAssignable | WizardPart::MappingAdjustable);
    AddPart(walls, WallsId, WizardPart::MaterialAssignable);
}

void BlackBox::BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const {
    const float x = width.Get() / 2;
    const float z = depth.Get() / 2;
    if (part.partId == FloorId) {
        builder.AddFlatQuad({{-x, 0, -z}, {x, 0, -z}, {x, 0, z}, {-x, 0, z}}, {{-1, 0, 0}, -1},
                            {{-x, z}, {x, z}, {x, -z}, {-x, -z}});
        return;
    }
    const float top = height.Get();
    // From the left to the right, as seen from inside.
    const auto addWall = [&](const Vector3f& left, const Vector3f& right) {
        const Vector3f up{0, top, 0};
        const float length = (right - left).GetLength();
        // With the default sizes, the first wall spans 0 to 15 across the texture, and 0 at the
        // floor to 7 at the top.
        builder.AddFlatQuad({left + up, right + up, right, left}, {(left - right).GetNormalized(), -1},
                            {{0, top}, {length, top}, {length, 0}, {0, 0}});
    };
    addWall({-x, 0, -z}, {x, 0, -z});
    addWall({x, 0, -z}, {x, 0, z});
    addWall({x, 0, z}, {-x, 0, z});
    addWall({-x, 0, z}, {-x, 0, -z});
    builder.GetModel().RefineEdges(CreaseAngle, false);
}

} // namespace Model::Wizards
