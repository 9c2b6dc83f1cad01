#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Resources/Material.h"

namespace Model::Base {

class ProjectVisitor;

/// An object's own copy of a material, and how it lies on the object. All parts announce themselves under the
/// id that the owner gives. Its record:
///
///   u8 has material | material | u32 mapping style | f mapping transformation[16]
///
/// Without a material, nothing follows the first byte. Readers are for new objects.
class MaterialProperty {
public:
    enum class MappingStyle : uint32_t {
        Plain,
        Transformed, ///< Only this one uses the transformation.
    };

    MaterialProperty(ProjectItem* owner, uint32_t id)
        : material(owner, id), mappingStyle(owner, id), mappingTransformation(owner, id) {}

    /// For the owner's `AcceptParts`.
    void Accept(ProjectVisitor& visitor) const;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    void Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader);
    /// From the block of this property. False when it holds a material that can't be read.
    bool DeserializeBlockTree(ProjectDeserializationContext& context, const Core::IO::BlockTree& block);

    DocumentNodeProperty<Material> material;
    DocumentProperty<MappingStyle> mappingStyle;
    DocumentProperty<Core::Types::Composite::Matrix4f> mappingTransformation;

private:
    Project* GetProject() const;
};

} // namespace Model::Base
