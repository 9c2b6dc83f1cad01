#pragma once

#include "Core/Types/Composite/Extent.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Resources/Material.h"

#include <optional>

namespace Model::Base {

class MappingRegion;
class ProjectVisitor;

/// An object's own copy of a material, and how it lies on the object. All parts announce themselves under the
/// id that the owner gives. Its record:
///
///   u8 has material | material | u32 mapping style | f mapping transformation[16]
///
/// Without a material, nothing follows the first byte. Readers are for new objects.
class MaterialProperty {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;

    enum class MappingStyle : uint32_t {
        Plain,
        Transformed, ///< Only this one uses the transformation.
    };

    MaterialProperty(ProjectItem* owner, uint32_t id)
        : material(owner, id), mappingStyle(owner, id), mappingTransformation(owner, id) {}

    // How the picture lies on the object, which stands where `place` says. Nothing happens without a
    // material, or when the place has no inverse.

    /// Moves it in the world.
    void TransformMapping(const Matrix4f& place, const Matrix4f& matrix, bool undo);
    /// From the picture, in metres, to the world. With `fit` the matrix gives the place of one whole picture.
    void SetMappingTransformation(const Matrix4f& place, const Matrix4f& matrix, bool fit, bool undo);
    /// To the lowest corner of the object's bounds in its own space.
    void ResetMappingTransformation(const Core::Types::Composite::Extent& bounds, bool undo);
    /// Where one picture lies in the world, or a region of it: from the unit square, upwards. None without a
    /// material.
    std::optional<Matrix4f> GetPicturePlace(const Matrix4f& place, const MappingRegion* region) const;

    /// With a copy of the material. Without undo.
    void CopyFrom(const MaterialProperty& source);

    /// For the owner's `AcceptParts`.
    void Accept(ProjectVisitor& visitor) const;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    void Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader);
    /// From the block of this property. False when it holds a material that can't be read.
    bool DeserializeBlockTree(ProjectDeserializationContext& context, const Core::IO::BlockTree& block);

    DocumentNodeProperty<Material> material;
    DocumentProperty<MappingStyle> mappingStyle;
    /// From the picture, in metres, to the object's own space.
    DocumentProperty<Matrix4f> mappingTransformation;

private:
    void StoreMapping(const Matrix4f& matrix, bool undo);
    Project* GetProject() const;
};

} // namespace Model::Base
