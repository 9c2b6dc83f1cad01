/*
 * Builds a speaker cabinet as six flat quads around the origin. The front is a part of its own, so
 * it can look different from the other five faces, which BuildPart makes together. Front and back
 * share one height but have their own widths, which is what slants the sides.
 */
#include "Model/Wizards/Speaker.h"

namespace Model::Wizards {

const WizardClass Speaker::Description{
    .type = Type::Speaker,
    .typeValue = 0x290000,
    .create = [](Base::Project* project) -> std::unique_ptr<Wizard> {
        return std::make_unique<Speaker>(project);
    },
    .name = U"Speaker",
    .seed = 0x9B56609A,
    .isPartInKey = true,
    .fields = {WizardField::Number(U"FrontWidth", &Speaker::frontWidth),
               WizardField::Number(U"BackWidth", &Speaker::backWidth),
               WizardField::Number(U"Height", &Speaker::height),
               WizardField::Number(U"Depth", &Speaker::depth),
               WizardField::Look(0, {.color = U"CabinetColor"}),
               WizardField::Look(1, {.color = U"FrontColor"})},
};

Speaker::Speaker(Base::Project* project) : Wizard(project, Description) {
    AddPart(cabinet, CabinetId, WizardPart::MaterialAssignable);
    AddPart(front, FrontId, WizardPart::MaterialAssignable | WizardPart::MappingAdjustable);
}

void Speaker::AddToKey(Base::MeshKey& key) const {
    // All four sizes change the mesh, so all four go into the key.
    key.Add(backWidth.Get(), frontWidth.Get(), height.Get(), depth.Get());
}

void Speaker::BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const {
    // Half the width; within this method the name hides the part called front.
    const float front = frontWidth.Get() / 2;
    const float back = backWidth.Get() / 2;
    const float h = height.Get() / 2;
    const float d = depth.Get() / 2;
    if (part.partId == FrontId) {
        builder.AddFlatQuad({{-front, h, d}, {front, h, d}, {front, -h, d}, {-front, -h, d}},
                            {{-1, 0, 0}, -1}, {{-front, h}, {front, h}, {front, -h}, {-front, -h}});
        return;
    }
    // The corners of each quad go clockwise as seen from outside the cabinet, and each tangent
    // points against the rising first coordinate. A new or changed face has to keep to both.
    builder.AddFlatQuad({{-back, h, -d}, {back, h, -d}, {front, h, d}, {-front, h, d}}, {{-1, 0, 0}, -1},
                        {{-back, d}, {back, d}, {front, -d}, {-front, -d}});
    builder.AddFlatQuad({{-front, -h, d}, {front, -h, d}, {back, -h, -d}, {-back, -h, -d}}, {{-1, 0, 0}, -1},
                        {{-front, d}, {front, d}, {back, -d}, {-back, -d}});
    builder.AddFlatQuad({{-back, -h, -d}, {back, -h, -d}, {back, h, -d}, {-back, h, -d}}, {{1, 0, 0}, -1},
                        {{back, -h}, {-back, -h}, {-back, h}, {back, h}});
    // The right side from back to front. With the default sizes it is (0.1, 0, 0.76), about 0.767
    // long, so the coordinates on the slanted faces run from -0.383 to 0.383 and a texture is not
    // squeezed.
    const Vector3f slant{front - back, 0, 2 * d};
    const float half = slant.GetLength() / 2;
    // Scaled to length 1. Without depth and with equal widths there is no direction, and the test
    // avoids dividing by zero.
    const Vector3f direction = half == 0 ? Vector3f{} : slant * (0.5f / half);
    builder.AddFlatQuad({{-back, h, -d}, {-front, h, d}, {-front, -h, d}, {-back, -h, -d}},
                        {{direction.x, 0, -direction.z}, -1},
                        {{-half, h}, {half, h}, {half, -h}, {-half, -h}});
    builder.AddFlatQuad({{front, h, d}, {back, h, -d}, {back, -h, -d}, {front, -h, d}}, {direction, -1},
                        {{-half, h}, {half, h}, {half, -h}, {-half, -h}});
    builder.GetModel().RefineEdges(CreaseAngle, false);
}

} // namespace Model::Wizards
