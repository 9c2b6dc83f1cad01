#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

/// A person who stands at the origin and faces +z, for scale and to aim lamps at.
///
/// Clothes are bent around a small skeleton. Head, hair, hands and feet come from `ModelResources`; without
/// these the figure is made of clothes alone, and no other one shares it.
class Actor : public Wizard {
public:
    enum PropertyId : uint32_t {
        HairId = 0x1F0001,
        SkinId = 0x1F0002,
        EyesId = 0x1F0003,
        LipsId = 0x1F0004,
        ShirtId = 0x1F0005,
        PantsId = 0x1F0006,
        ShoesId = 0x1F0007,
        HeightId = 0x1F0008,
        HairStyleId = 0x1F0009,
        MoustacheId = 0x1F000A,
        BeardId = 0x1F000B,
        ArmsPoseId = 0x1F000C,
        LegsPoseId = 0x1F000D,
        ShoeTypeId = 0x1F000E,
        FeaturesId = 0x1F000F,
    };

    // From a file, they may be any number.

    enum class HairStyles : uint32_t { None = 0, Short = 1, Long = 2 };
    /// 0 to 8, see the table of angles. Others let the arms hang.
    enum class ArmPoses : uint32_t { Relaxed = 4, RaisedFist = 5 };
    /// 1 to 5. Others stand upright.
    enum class LegPoses : uint32_t { Upright = 0, Relaxed = 3 };
    /// Without shoes there are no feet either.
    enum class ShoeStyles : uint32_t { Plain = 0, HighHeels = 1, None = 2 };

    static const WizardClass Description;

    explicit Actor(Base::Project* project);

    Base::DocumentNodeProperty<WizardPart> hair{this, HairId};
    Base::DocumentNodeProperty<WizardPart> skin{this, SkinId};
    Base::DocumentNodeProperty<WizardPart> eyes{this, EyesId};
    Base::DocumentNodeProperty<WizardPart> lips{this, LipsId};
    Base::DocumentNodeProperty<WizardPart> shirt{this, ShirtId};
    Base::DocumentNodeProperty<WizardPart> pants{this, PantsId};
    Base::DocumentNodeProperty<WizardPart> shoes{this, ShoesId};
    /// What is dark in any light, as pupils and nostrils.
    Base::DocumentNodeProperty<WizardPart> features{this, FeaturesId};
    Base::DocumentProperty<float> height{this, HeightId, 1.75}; ///< Without heels.
    Base::DocumentProperty<HairStyles> hairStyle{this, HairStyleId, HairStyles::Short};
    Base::DocumentProperty<bool> moustache{this, MoustacheId, false};
    Base::DocumentProperty<bool> beard{this, BeardId, false};
    Base::DocumentProperty<ArmPoses> armsPose{this, ArmsPoseId, ArmPoses::Relaxed};
    Base::DocumentProperty<LegPoses> legsPose{this, LegsPoseId, LegPoses::Relaxed};
    Base::DocumentProperty<ShoeStyles> shoeType{this, ShoeTypeId, ShoeStyles::Plain};

protected:
    bool SharesMeshes() const override;
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

} // namespace Model::Wizards
