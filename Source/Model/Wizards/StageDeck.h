#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

/// One platform of a stage: a plate to walk on, and below it its frame on four legs. It stands on y = 0.
class StageDeck : public Wizard {
public:
    enum PropertyId : uint32_t {
        DeckId = 0x2B0001,
        SupportId = 0x2B0002,
        DeckShapeId = 0x2B0003,
        DeckWidthId = 0x2B0004,
        DeckDepthId = 0x2B0005,
        DeckThicknessId = 0x2B0006,
        TotalHeightId = 0x2B0007,
        WeightId = 0x2B0008,
    };

    enum class DeckShapes : uint32_t { Rectangular = 0 }; ///< Others are kept, and have no mesh.

    static const WizardClass Description;

    explicit StageDeck(Base::Project* project);

    float GetWeight() const override { return weight.Get(); }

    Base::DocumentNodeProperty<WizardPart> deck{this, DeckId};
    Base::DocumentNodeProperty<WizardPart> support{this, SupportId};
    Base::DocumentProperty<DeckShapes> deckShape{this, DeckShapeId, DeckShapes::Rectangular};
    Base::DocumentProperty<float> deckWidth{this, DeckWidthId, 2};
    Base::DocumentProperty<float> deckDepth{this, DeckDepthId, 1};
    Base::DocumentProperty<float> deckThickness{this, DeckThicknessId, 0.1};
    Base::DocumentProperty<float> totalHeight{this, TotalHeightId, 1};
    Base::DocumentProperty<float> weight{this, WeightId, 30};

protected:
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

} // namespace Model::Wizards
