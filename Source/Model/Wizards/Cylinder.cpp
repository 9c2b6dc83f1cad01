/*
 * Makes an upright column from two diameters, a length and a section count, optionally flattened
 * or cut open along its side. Description ties the stored names to the properties, and BuildPart
 * reads those properties again at each build and leaves the whole shape to one call of the
 * builder. There are no steps in between, so a new number that shapes the mesh has to reach that
 * call.
 */
#include "Model/Wizards/Cylinder.h"

#include <algorithm>

namespace Model::Wizards {

const WizardClass Cylinder::Description{
    .type = Type::Cylinder,
    .typeValue = 0x240000,
    .create = [](Base::Project* project) -> std::unique_ptr<Wizard> {
        return std::make_unique<Cylinder>(project);
    },
    .name = U"Cylinder",
    .seed = 0x06242A78,
    .isPartInKey = false,
    .fields = {WizardField::Number(U"StartDiameter", &Cylinder::startDiameter),
               WizardField::Number(U"EndDiameter", &Cylinder::endDiameter),
               WizardField::Number(U"Length", &Cylinder::length),
               WizardField::Number(U"Sections", &Cylinder::sections),
               WizardField::Number(U"Ovality", &Cylinder::ovality),
               WizardField::Number(U"CutAway", &Cylinder::cutAway),
               WizardField::Look(0, {.material = U"Material", .color = U"Color"})},
};

Cylinder::Cylinder(Base::Project* project) : Wizard(project, Description) {
    AddPart(part, WizardPart::OnlyPart, WizardPart::MaterialAssignable | WizardPart::MappingAdjustable);
}

void Cylinder::BuildPart(const WizardPart&, Base::BodyModelBuilder& builder) const {
    // Half the length goes to either side of the origin, so a length of 2 runs from y = -1 to y =
    // 1.
    const float end = length.Get() / 2;
    builder.AddCylinder({.start = {0, -end, 0},
                         .end = {0, end, 0},
                         .startDiameter = startDiameter.Get(),
                         .endDiameter = endDiameter.Get(),
                         .openFraction = cutAway.Get(),
                         .flattening = ovality.Get(),
                         .segmentCount = GetSectionCount(sections.Get()),
                         .closeOpenSides = true});
    builder.GetModel().RefineEdges(CreaseAngle, false);
}

} // namespace Model::Wizards
