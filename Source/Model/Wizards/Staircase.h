#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

/// A flight of stairs that stands on its origin. A straight one climbs towards -z, a winding one around the
/// origin from +x.
class Staircase : public Wizard {
public:
    enum PropertyId : uint32_t {
        PartId = 0x2C0001,
        HeightId = 0x2C0002,
        StartWidthId = 0x2C0003,
        EndWidthId = 0x2C0004,
        LengthId = 0x2C0005,
        RotationId = 0x2C0006,
        CenterRadiusId = 0x2C0007,
        SectionsId = 0x2C0008,
        SidesId = 0x2C0009,
    };

    static const WizardClass Description;

    explicit Staircase(Base::Project* project);

    Base::DocumentNodeProperty<WizardPart> part{this, PartId};
    Base::DocumentProperty<float> height{this, HeightId, 3};
    Base::DocumentProperty<float> startWidth{this, StartWidthId, 2};
    Base::DocumentProperty<float> endWidth{this, EndWidthId, 2};
    Base::DocumentProperty<float> length{this, LengthId, 5};                ///< Of a straight flight.
    Base::DocumentProperty<float> rotation{this, RotationId, 0};            ///< In degrees; 0: straight.
    Base::DocumentProperty<float> centerRadius{this, CenterRadiusId, 0.5f}; ///< Of the inner edge.
    Base::DocumentProperty<int32_t> sections{this, SectionsId, 15};         ///< The steps.
    Base::DocumentProperty<bool> sides{this, SidesId, true}; ///< Without them it is only treads.

protected:
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

} // namespace Model::Wizards
