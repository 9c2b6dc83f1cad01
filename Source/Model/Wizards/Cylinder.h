#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

/// A column, cone or gutter around its origin, which stands upright.
class Cylinder : public Wizard {
public:
    enum PropertyId : uint32_t {
        PartId = 0x240001,
        StartDiameterId = 0x240002,
        EndDiameterId = 0x240003,
        LengthId = 0x240004,
        SectionsId = 0x240005,
        OvalityId = 0x240006,
        CutAwayId = 0x240007,
    };

    static const WizardClass Description;

    explicit Cylinder(Base::Project* project);

    Base::DocumentNodeProperty<WizardPart> part{this, PartId};
    Base::DocumentProperty<float> startDiameter{this, StartDiameterId, 1}; ///< below
    Base::DocumentProperty<float> endDiameter{this, EndDiameterId, 1};
    Base::DocumentProperty<float> length{this, LengthId, 2};
    Base::DocumentProperty<int32_t> sections{this, SectionsId, 10}; ///< around the axis
    Base::DocumentProperty<float> ovality{this, OvalityId,
                                          0}; ///< The depth is (1 - ovality) times the width.
    Base::DocumentProperty<float> cutAway{this, CutAwayId, 0}; ///< The share of the turn that is left open.

protected:
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

} // namespace Model::Wizards
