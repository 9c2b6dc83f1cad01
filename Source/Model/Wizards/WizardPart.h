#pragma once

#include "Core/Types/Color.h"
#include "Model/Base/Bodies/Body.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Resources/MaterialProperty.h"

namespace Model::Wizards {

/// How a part looks that nobody may assign a material to.
struct FixedLook {
    Core::Types::Color color = 0xFFC8C8C8;
    float roughness = 0.8f;
    float metallic = 0;
};

/// One body of generated scenery, with a look of its own.
class WizardPart : public Base::ProjectItem {
public:
    enum PropertyId : uint32_t { BodyId = 0x490001, MaterialId = 0x490002 };

    /// Of those with a single part.
    static constexpr uint32_t OnlyPart = 0x1E0001;

    /// What the user may do with its look.
    enum Flags : uint32_t { MaterialAssignable = 1, MappingAdjustable = 2 };

    WizardPart(Base::Project* project, uint32_t id, uint32_t partFlags, const FixedLook& fixedLook = {});

    bool HasOwnMaterial() const { return flags & MaterialAssignable; }
    bool HasMapping() const { return flags == (MaterialAssignable | MappingAdjustable); }

    const uint32_t partId;
    const uint32_t flags;
    const FixedLook look;
    Base::DocumentNodeProperty<Base::Body> body{this, BodyId};
    Base::MaterialProperty material{this, MaterialId};
};

} // namespace Model::Wizards
