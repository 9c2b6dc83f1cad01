#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

/// A curved wall. It stands around its origin, and begins at +x.
class CylinderHull : public Wizard {
public:
    enum PropertyId : uint32_t {
        PartId = 0x250001,
        StartHeightId = 0x250002,
        EndHeightId = 0x250003,
        StartThicknessId = 0x250004,
        EndThicknessId = 0x250005,
        RotationId = 0x250006,
        CenterRadiusId = 0x250007,
        SectionsId = 0x250008,
    };

    static const WizardClass Description;

    explicit CylinderHull(Base::Project* project);

    Base::DocumentNodeProperty<WizardPart> part{this, PartId};
    Base::DocumentProperty<float> startHeight{this, StartHeightId, 2};
    Base::DocumentProperty<float> endHeight{this, EndHeightId, 2};
    Base::DocumentProperty<float> startThickness{this, StartThicknessId, 0.5f};
    Base::DocumentProperty<float> endThickness{this, EndThicknessId, 0.5f};
    Base::DocumentProperty<float> rotation{this, RotationId, 90};        ///< In degrees, towards +z.
    Base::DocumentProperty<float> centerRadius{this, CenterRadiusId, 2}; ///< To the middle of the wall.
    Base::DocumentProperty<int32_t> sections{this, SectionsId, 10};

protected:
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

} // namespace Model::Wizards
