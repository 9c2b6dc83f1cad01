/*
 * Declares a wizard with four sizes and two parts, all of them document properties, from which the
 * overrides derive the mesh key and the mesh.
 */
#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

/// A loudspeaker around its origin, with its front to +z. Its sides are slanted.
class Speaker : public Wizard {
public:
    // The ids count up from the type value in Description, 0x290000.
    enum PropertyId : uint32_t {
        CabinetId = 0x290001,
        FrontId = 0x290002,
        BackWidthId = 0x290003,
        FrontWidthId = 0x290004,
        HeightId = 0x290005,
        DepthId = 0x290006,
    };

    static const WizardClass Description;

    explicit Speaker(Base::Project* project);

    Base::DocumentNodeProperty<WizardPart> cabinet{this, CabinetId};
    Base::DocumentNodeProperty<WizardPart> front{this, FrontId};
    // By default each side draws in by 0.1 towards the back, half the difference of the two
    // widths.
    Base::DocumentProperty<float> backWidth{this, BackWidthId, 0.34};
    Base::DocumentProperty<float> frontWidth{this, FrontWidthId, 0.54};
    Base::DocumentProperty<float> height{this, HeightId, 0.91};
    Base::DocumentProperty<float> depth{this, DepthId, 0.76};

protected:
    void AddToKey(Base::MeshKey& key) const override;
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

} // namespace Model::Wizards
