#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Collections/ValPtrMap.h"
#include "Model/Base/Document/DocumentNode.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"

#include <functional>
#include <memory>

namespace Model::Base {

class Project;
class ProjectSerializationContext;

/// Whatever a project stores. Every record begins with its part:
///
///   uuid identity | u16 count | { uuid key | u32 size | data ... } ...
class ProjectItem : public DocumentNode {
public:
    using CustomProperties =
        Core::Types::Collections::ValPtrMap<Core::Types::Uuid,
                                            Core::Types::Collections::DestructableValBuffer<uint8_t>>;
    /// Whether the node may take the identity that is stored for it.
    using IdentityFilter = std::function<bool(const Core::Types::Uuid&)>;

    ProjectItem(Project* project, uint32_t typeValue);

    Project* GetProject() const;

    /// Bytes of others under their own keys. The program keeps them as they are.
    CustomProperties& GetCustomProperties();

    // The common part of all records. A stored identity that is nil, or that the filter refuses, leaves the
    // item its own.

    void SerializeItem(Core::IO::StreamWriter& writer) const;
    void DeserializeItem(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                         const IdentityFilter& filter = nullptr);
    void DeserializeItem(ProjectDeserializationContext& context, const Core::IO::BlockTree& block,
                         const IdentityFilter& filter = nullptr);

protected:
    // For records that begin with the identity alone. The same rules hold.

    void TakeIdentity(const Core::Types::Uuid& identity, const IdentityFilter& filter = nullptr);
    void TakeIdentity(Core::IO::StreamingContext& context, const Core::IO::BlockTree& block,
                      const IdentityFilter& filter = nullptr);

private:
    std::unique_ptr<CustomProperties> customProperties_; ///< Made when first needed: hardly an item has any.
};

} // namespace Model::Base
