#pragma once

#include "Core/Types/String.h"
#include "Model/Base/Cameras/CameraPosition.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"

#include <memory>

namespace Model::Base {

/// Camera positions that a console recalls by the numbers of catalogue and position. Of equal numbers the
/// first counts. Its record:
///
///   item | str name | u32 number | u32 count, positions ...
class CameraPositionCatalog : public ProjectItem {
public:
    enum PropertyId : uint32_t {
        NameId = 0x550001,
        NumberId = 0x550002,
        PositionsId = 0x550003,
    };

    explicit CameraPositionCatalog(Project* project)
        : ProjectItem(project, TypeValue::CameraPositionCatalog) {}

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    /// Null when the context has failed.
    static std::unique_ptr<CameraPositionCatalog>
    Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader, Project* project);

    DocumentProperty<Core::Types::String> name{this, NameId};
    DocumentProperty<uint32_t> number{this, NumberId};
    DocumentNodeList<CameraPosition> positions{this, PositionsId};
};

} // namespace Model::Base
