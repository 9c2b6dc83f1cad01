/*
 * Describes a block with three adjustable sizes and one look, and builds its mesh from the values
 * that the sizes have at that moment.
 */
#include "Model/Wizards/Box.h"

namespace Model::Wizards {

const WizardClass Box::Description{
    .type = Type::Box,
    .typeValue = 0x220000,
    .create = [](Base::Project* project) -> std::unique_ptr<Wizard> {
        return std::make_unique<Box>(project);
    },
    .name = U"Box",
    .seed = 0xEBA5ED50,
    .isPartInKey = false,
    .fields = {WizardField::Number(U"Width", &Box::width), WizardField::Number(U"Height", &Box::height),
               WizardField::Number(U"Depth", &Box::depth),
               WizardField::Look(0, {.material = U"Material", .color = U"Color"})},
};

Box::Box(Base::Project* project) : Wizard(project, Description) {
    AddPart(part, WizardPart::OnlyPart, WizardPart::MaterialAssignable | WizardPart::MappingAdjustable);
}

// The part is ignored, as there is just one and its shape depends on the sizes alone.
void Box::BuildPart(const WizardPart&, Base::BodyModelBuilder& builder) const {
    // Whole lengths, where BlackBox halves its own first.
    builder.AddBox({width.Get(), height.Get(), depth.Get()});
    builder.GetModel().RefineEdges(CreaseAngle, false);
}

} // namespace Model::Wizards
