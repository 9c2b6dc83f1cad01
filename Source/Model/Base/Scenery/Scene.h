#pragma once

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"

#include <memory>

namespace Model::Base {

/// A named arrangement of the venue. The objects that take part in scenes keep how they look in each. Its
/// record:
///
///   uuid | str name | u32 control slot | { u32 count, { uuid object | f32 transformation[16] | u8 hidden }
///   ... }
///
/// The part in braces is in projects before 2024000004 only.
class Scene : public ProjectItem {
public:
    enum PropertyId : uint32_t {
        NameId = 0x150001,
        DmxControlSlotId = 0x150002,
    };

    explicit Scene(Project* project) : ProjectItem(project, TypeValue::Scene) {}

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // What the scene says of objects stays in the context, for their readers. Null when the context has
    // failed, and for a block of another name.
    static std::unique_ptr<Scene> Deserialize(ProjectDeserializationContext& context,
                                              Core::IO::StreamReader& reader, Project* project);
    static std::unique_ptr<Scene> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                       const Core::IO::BlockTree& block, Project* project);

    DocumentProperty<Core::Types::String> name{this, NameId};
    /// The number by which a console chooses the scene.
    DocumentProperty<uint32_t> dmxControlSlot{this, DmxControlSlotId};
};

} // namespace Model::Base
