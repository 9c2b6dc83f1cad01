#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

/// A dome, or another piece of a hollow ellipsoid around its origin.
class SphereHull : public Wizard {
public:
    enum PropertyId : uint32_t {
        PartId = 0x2A0001,
        HeightId = 0x2A0002,
        WidthId = 0x2A0003,
        DepthId = 0x2A0004,
        ThicknessId = 0x2A0005,
        RotationId = 0x2A0006,
        HeightRotationId = 0x2A0007,
        HeightRotationOffsetId = 0x2A0008,
        RotationSectionsId = 0x2A0009,
        HeightRotationSectionsId = 0x2A000A,
    };

    static const WizardClass Description;

    explicit SphereHull(Base::Project* project);

    Base::DocumentNodeProperty<WizardPart> part{this, PartId};
    Base::DocumentProperty<float> height{this, HeightId, 2};
    Base::DocumentProperty<float> width{this, WidthId, 2};
    Base::DocumentProperty<float> depth{this, DepthId, 2};
    Base::DocumentProperty<float> thickness{this, ThicknessId, 0.01f}; ///< The shell has half of it.
    Base::DocumentProperty<float> rotation{this, RotationId, 90};      ///< In degrees, from +z towards -x.
    Base::DocumentProperty<float> heightRotation{this, HeightRotationId, 90};            ///< Downwards.
    Base::DocumentProperty<float> heightRotationOffset{this, HeightRotationOffsetId, 0}; ///< From the top.
    Base::DocumentProperty<int32_t> rotationSections{this, RotationSectionsId, 15};
    Base::DocumentProperty<int32_t> heightRotationSections{this, HeightRotationSectionsId, 15};

protected:
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;

private:
    struct SurfacePoint {
        Vector3f outer;
        Vector3f inner;
        Vector3f normal;
        Vector3f along; ///< Where the columns go.
        Base::BodyModelBuilder::Vector2f coordinates;
    };

    /// The angles are in degrees, as in the properties.
    SurfacePoint GetPoint(float rotationAngle, float heightAngle) const;
};

} // namespace Model::Wizards
