#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

/// A stage with the wall and the opening before it, and an apron in front of them. The front of the opening
/// is at the origin, and the audience at +z.
class Proscenium : public Wizard {
public:
    enum PropertyId : uint32_t {
        FloorId = 0x280001,
        WallsId = 0x280002,
        StageWidthId = 0x280003,
        StageDepthId = 0x280004,
        StageHeightId = 0x280005,
        ThrustWidthId = 0x280006,
        ThrustDepthId = 0x280007,
        ThrustHeightId = 0x280008,
        ApronWidthId = 0x280009,
        ApronDepthId = 0x28000A,
    };

    static const WizardClass Description;

    explicit Proscenium(Base::Project* project);

    Base::DocumentNodeProperty<WizardPart> floor{this, FloorId};
    Base::DocumentNodeProperty<WizardPart> walls{this, WallsId};
    Base::DocumentProperty<float> stageWidth{this, StageWidthId, 20};
    Base::DocumentProperty<float> stageDepth{this, StageDepthId, 20};
    Base::DocumentProperty<float> stageHeight{this, StageHeightId, 8}; ///< Of the wall.

    // The opening, which is as deep as the wall.

    Base::DocumentProperty<float> thrustWidth{this, ThrustWidthId, 16};
    Base::DocumentProperty<float> thrustDepth{this, ThrustDepthId, 2};
    Base::DocumentProperty<float> thrustHeight{this, ThrustHeightId, 6};

    Base::DocumentProperty<float> apronWidth{this, ApronWidthId, 12}; ///< At its front.
    Base::DocumentProperty<float> apronDepth{this, ApronDepthId, 4};

protected:
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;

private:
    void BuildWalls(Base::BodyModelBuilder& builder) const;
};

} // namespace Model::Wizards
