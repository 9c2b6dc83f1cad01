#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

/// Cloth that hangs in waves around its origin, with its front to +z. It is one sheet, and seen from both
/// sides.
class Curtain : public Wizard {
public:
    enum PropertyId : uint32_t {
        PartId = 0x230001,
        WidthId = 0x230002,
        HeightId = 0x230003,
        WaveLengthId = 0x230004,
    };

    static const WizardClass Description;

    explicit Curtain(Base::Project* project);

    Base::DocumentNodeProperty<WizardPart> part{this, PartId};
    Base::DocumentProperty<float> width{this, WidthId, 4};
    Base::DocumentProperty<float> height{this, HeightId, 2.5};
    Base::DocumentProperty<float> waveLength{this, WaveLengthId, 0.3};

protected:
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

} // namespace Model::Wizards
