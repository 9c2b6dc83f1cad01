#pragma once

#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

/// A slab of any outline, with its origin half way up.
class Polygon : public Wizard {
public:
    enum PropertyId : uint32_t {
        TopId = 0x510001,
        BottomId = 0x510002,
        SideId = 0x510003,
        OutlineId = 0x510004,
        ExtrusionId = 0x510005,
    };

    /// In the plan: x and z. The last point joins the first.
    using Outline = Core::Types::Collections::ValBuffer<Core::Types::Composite::Vector2f>;

    static const WizardClass Description;

    explicit Polygon(Base::Project* project);

    Base::DocumentNodeProperty<WizardPart> top{this, TopId};
    Base::DocumentNodeProperty<WizardPart> bottom{this, BottomId};
    Base::DocumentNodeProperty<WizardPart> side{this, SideId};
    Base::DocumentProperty<Outline> outline{this, OutlineId};
    Base::DocumentProperty<float> extrusion{this, ExtrusionId, 0.5f}; ///< Without it there is only the top.

protected:
    void AddToKey(Base::MeshKey& key) const override;
    bool HasMesh(const WizardPart& part) const override;
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;

private:
    void BuildSides(Base::BodyModelBuilder& builder) const;
};

} // namespace Model::Wizards
