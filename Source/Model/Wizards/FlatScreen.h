#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

/// A display around its origin, with its front to +z: a screen for a picture, and a housing.
class FlatScreen : public Wizard {
public:
    enum PropertyId : uint32_t {
        ScreenId = 0x260001,
        HousingId = 0x260002,
        ThicknessId = 0x260003,
        AspectRatioId = 0x260004,
        DisplaySizeId = 0x260005,
        BorderWidthId = 0x260006,
        WeightId = 0x260007,
    };

    enum class AspectRatios : uint32_t { Ratio4To3 = 0, Ratio16To10 = 1, Ratio16To9 = 2 };

    static const WizardClass Description;
    static constexpr float ScreenDepth = 0.005f; ///< Its middle lies in the origin.

    explicit FlatScreen(Base::Project* project);

    /// Of the screen, without its border.
    Core::Types::Composite::Vector2f GetScreenSize() const;
    /// The picture begins in the lower left corner.
    Core::Types::Composite::Matrix4f GetDefaultMappingTransformation() const override;

    float GetWeight() const override { return weight.Get(); }

    Base::DocumentNodeProperty<WizardPart> screen{this, ScreenId};
    Base::DocumentNodeProperty<WizardPart> housing{this, HousingId};
    Base::DocumentProperty<float> thickness{this, ThicknessId, 0.04};
    Base::DocumentProperty<AspectRatios> aspectRatio{this, AspectRatioId, AspectRatios::Ratio4To3};
    Base::DocumentProperty<float> displaySize{this, DisplaySizeId, 0.4826}; ///< the diagonal
    Base::DocumentProperty<float> borderWidth{this, BorderWidthId, 0.03};
    Base::DocumentProperty<float> weight{this, WeightId, 3};

protected:
    void AddToKey(Base::MeshKey& key) const override;
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

} // namespace Model::Wizards
