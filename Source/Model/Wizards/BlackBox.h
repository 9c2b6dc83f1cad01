#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

/// A room, seen from inside: a floor at y = 0, and four walls on it.
class BlackBox : public Wizard {
public:
    enum PropertyId : uint32_t {
        FloorId = 0x210001,
        WallsId = 0x210002,
        WidthId = 0x210003,
        HeightId = 0x210004,
        DepthId = 0x210005,
    };

    static const WizardClass Description;

    explicit BlackBox(Base::Project* project);

    Base::DocumentNodeProperty<WizardPart> floor{this, FloorId};
    Base::DocumentNodeProperty<WizardPart> walls{this, WallsId};
    Base::DocumentProperty<float> width{this, WidthId, 15};
    Base::DocumentProperty<float> height{this, HeightId, 7};
    Base::DocumentProperty<float> depth{this, DepthId, 15};

protected:
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

} // namespace Model::Wizards
