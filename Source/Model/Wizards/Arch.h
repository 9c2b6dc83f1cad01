#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

/// A piece of wall with an arched opening. It stands on its origin.
class Arch : public Wizard {
public:
    enum PropertyId : uint32_t {
        PartId = 0x200001,
        OpeningWidthId = 0x200002,
        ExtraWidthId = 0x200003,
        OpeningHeightId = 0x200004,
        ExtraHeightId = 0x200005,
        ArchAngleId = 0x200006,
        DepthId = 0x200007,
    };

    static const WizardClass Description;

    explicit Arch(Base::Project* project);

    Base::DocumentNodeProperty<WizardPart> part{this, PartId};
    Base::DocumentProperty<float> openingWidth{this, OpeningWidthId, 3}; ///< Half of it.
    Base::DocumentProperty<float> extraWidth{this, ExtraWidthId, 0.5f};  ///< Of the wall on either side.
    Base::DocumentProperty<float> openingHeight{this, OpeningHeightId, 5};
    Base::DocumentProperty<float> extraHeight{this, ExtraHeightId, 0.5f};
    /// Of each half, in degrees: 90 makes a round arch, less a pointed one, nearly nothing a straight lintel.
    Base::DocumentProperty<float> archAngle{this, ArchAngleId, 90};
    Base::DocumentProperty<float> depth{this, DepthId, 1};

protected:
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

} // namespace Model::Wizards
