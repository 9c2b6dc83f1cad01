/*
 * Builds a rectangular platform whose upper face is at the total height and whose legs stand on y
 * = 0. The deck is a thin plate; the support is a box beneath it together with four legs.
 * BuildPart makes both boxes with the same lines and different sizes, and adds the legs for the
 * support alone.
 */
#include "Model/Wizards/StageDeck.h"

namespace Model::Wizards {

const WizardClass StageDeck::Description{
    .type = Type::StageDeck,
    .typeValue = 0x2B0000,
    .create = [](Base::Project* project) -> std::unique_ptr<Wizard> {
        return std::make_unique<StageDeck>(project);
    },
    .name = U"StageDeck",
    .seed = 0x2BA946DE,
    .isPartInKey = true,
    .fields = {WizardField::Number(U"DeckShape", &StageDeck::deckShape),
               WizardField::Number(U"DeckWidth", &StageDeck::deckWidth),
               WizardField::Number(U"DeckDepth", &StageDeck::deckDepth),
               WizardField::Number(U"DeckThickness", &StageDeck::deckThickness),
               WizardField::Look(
                   0, {.material = U"DeckMaterial", .color = U"DeckColor", .defaultColor = 0xFF7F7F7F}),
               WizardField::Look(1, {.color = U"SupportColor"}),
               WizardField::Number(U"TotalHeight", &StageDeck::totalHeight),
               WizardField::Number({}, &StageDeck::weight, {.since = 230000003, .isShape = false})},
};

StageDeck::StageDeck(Base::Project* project) : Wizard(project, Description) {
    AddPart(deck, DeckId, WizardPart::MaterialAssignable | WizardPart::MappingAdjustable);
    AddPart(support, SupportId, WizardPart::MaterialAssignable);
}

void StageDeck::BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const {
    constexpr float Plate = 0.01f;
    constexpr float LegDiameter = 0.06f;
    constexpr float LegInset = 0.04f;
    // Other shapes leave the builder as it was, so their parts get no geometry here.
    if (deckShape.Get() != DeckShapes::Rectangular)
        return;
    const bool isDeck = part.partId == DeckId;
    // The plate is taken out of the deck's thickness, so the boxes touch without overlapping: with
    // a total height of 1 and a thickness of 0.2, the plate reaches from 0.99 to 1 and the support
    // from 0.8 to 0.99.
    const float thickness = isDeck ? Plate : deckThickness.Get() - Plate;
    const float top = isDeck ? totalHeight.Get() : totalHeight.Get() - Plate;
    builder.transform = true;
    builder.pointMatrix = Core::Types::Composite::Matrix4f::CreateTranslation(0, top - thickness / 2, 0);
    builder.AddBox({deckWidth.Get(), thickness, deckDepth.Get()});
    // The legs are given in final heights, so the shift for the box must be off before they are
    // added.
    builder.transform = false;
    if (!isDeck) {
        // With a radius of 0.03, an inset of 0.04 leaves 0.01 between the leg and the edge of the
        // deck.
        const float x = deckWidth.Get() / 2 - LegInset;
        // The legs start at the top of the support's box and pass through it, which hides their
        // upper ends; that is why they need no start cap.
        const float z = deckDepth.Get() / 2 - LegInset;
        for (const auto& [legX, legZ] : {Core::Types::Composite::Vector2f{-x, z}, {-x, -z}, {x, -z}, {x, z}})
            builder.AddCylinder({.start = {legX, top, legZ},
                                 .end = {legX, 0, legZ},
                                 .startDiameter = LegDiameter,
                                 .endDiameter = LegDiameter,
                                 .noStartCap = true,
                                 .segmentCount = 10,
                                 .closeOpenSides = true});
    }
    builder.GetModel().RefineEdges(CreaseAngle, false);
}

} // namespace Model::Wizards
