#pragma once

#include "Core/Types/String.h"
#include "Model/Base/DocumentProperty.h"
#include "Model/Base/ProjectItem.h"
#include "Model/Base/TypeValue.h"

namespace Model::Base {

/// A named arrangement of the venue. The objects that take part in scenes keep how they look in each.
class Scene : public ProjectItem {
public:
    static constexpr uint32_t NameId = 0x150001;
    static constexpr uint32_t DmxControlSlotId = 0x150002;

    explicit Scene(Project* project) : ProjectItem(project, TypeValue::Scene) {}

    DocumentProperty<Core::Types::String> name{this, NameId};
    /// The number by which a console chooses the scene.
    DocumentProperty<uint32_t> dmxControlSlot{this, DmxControlSlotId};
};

} // namespace Model::Base
