#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

/// A prism over a triangle, which is given by its sides. Its tip shows to -z.
class Triangle : public Wizard {
public:
    enum PropertyId : uint32_t {
        PartId = 0x2D0001,
        LeftSideId = 0x2D0002,
        RightSideId = 0x2D0003,
        BottomSideId = 0x2D0004,
        ExtrusionId = 0x2D0005,
    };

    static const WizardClass Description;

    explicit Triangle(Base::Project* project);

    Base::DocumentNodeProperty<WizardPart> part{this, PartId};
    Base::DocumentProperty<float> leftSide{this, LeftSideId, 2};
    Base::DocumentProperty<float> rightSide{this, RightSideId, 2};
    Base::DocumentProperty<float> bottomSide{this, BottomSideId, 2};
    Base::DocumentProperty<float> extrusion{this, ExtrusionId, 1}; ///< its height

protected:
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

} // namespace Model::Wizards
