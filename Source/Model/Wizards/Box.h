/*
 * Declares a block whose one part and three sizes, 2 each by default, are document properties with
 * ids of their own.
 */
#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

/// A block around its origin.
class Box : public Wizard {
public:
    enum PropertyId : uint32_t {
        // Identifies the property; the constructor numbers the part itself as
        // WizardPart::OnlyPart.
        PartId = 0x220001,
        WidthId = 0x220002,
        HeightId = 0x220003,
        DepthId = 0x220004,
    };

    static const WizardClass Description;

    explicit Box(Base::Project* project);

    Base::DocumentNodeProperty<WizardPart> part{this, PartId};
    Base::DocumentProperty<float> width{this, WidthId, 2};
    Base::DocumentProperty<float> height{this, HeightId, 2};
    Base::DocumentProperty<float> depth{this, DepthId, 2};

protected:
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

} // namespace Model::Wizards
