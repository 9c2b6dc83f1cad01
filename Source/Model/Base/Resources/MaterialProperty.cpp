/*
 * Places a material's picture on an object and stores both with the object. Matrices apply from
 * left to right: picture to object by the stored mapping, then object to world by the place that
 * the caller passes in. Edits arrive in world space, so they are brought back through the inverse
 * of the place before StoreMapping keeps them. Copying and reading give the object a material of
 * its own, made for the project that owns the property.
 */
#include "Model/Base/Resources/MaterialProperty.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Resources/MappingRegion.h"

#include <cmath>

namespace Model::Base {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;

namespace {

namespace Since {
constexpr uint32_t FullList = 220000000; ///< Before, it lacked the materials that only objects used.
} // namespace Since

} // namespace

// Mapping

namespace {

Matrix4f CreateScale(float x, float y) {
    return {{x, 0, 0, 0, 0, y, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}};
}

} // namespace

void MaterialProperty::TransformMapping(const Matrix4f& place, const Matrix4f& matrix, bool undo) {
    Matrix4f fromWorld = place;
    // From picture to object to world, then the move, then back to the object. With the place a
    // shift by 5 and the move a shift by 1, 5 + 1 - 5 leaves a shift by 1 in the object's space.
    if (material.Get() && fromWorld.Invert())
        StoreMapping(mappingTransformation.Get() * place * matrix * fromWorld, undo);
}

void MaterialProperty::SetMappingTransformation(const Matrix4f& place, const Matrix4f& matrix, bool fit,
                                                bool undo) {
    // A copy, because Invert works in place.
    Matrix4f fromWorld = place;
    if (!material.Get() || !fromWorld.Invert())
        return;
    // Fitting first shrinks metres to the unit square: at a width of 2, x is 0.5, and 2 m come to
    // 1. GetPicturePlace scales by the same sizes the other way, so for the same place it returns
    // the matrix given here.
    const float x = fit ? 1 / material->width.Get() : 1;
    const float y = fit ? 1 / material->height.Get() : 1;
    if (std::isfinite(x) && std::isfinite(y)) // A picture without a size can't be fitted.
        StoreMapping(CreateScale(x, y) * matrix * fromWorld, undo);
}

void MaterialProperty::StoreMapping(const Matrix4f& matrix, bool undo) {
    // Opened before both writes, so that one transaction spans the matrix and the style.
    const DocumentWriteTransactionLock transaction(GetProject());
    mappingTransformation.Set(matrix, undo);
    // A plain mapping ignores the matrix, so the style has to change for the new one to show.
    if (mappingStyle.Get() == MappingStyle::Plain)
        mappingStyle.Set(MappingStyle::Transformed, undo);
}

void MaterialProperty::ResetMappingTransformation(const Extent& bounds, bool undo) {
    if (material.Get())
        mappingTransformation.Set(Matrix4f::CreateTranslation(bounds.minimum), undo);
}

std::optional<Matrix4f> MaterialProperty::GetPicturePlace(const Matrix4f& place,
                                                          const MappingRegion* region) const {
    if (!material.Get())
        return std::nullopt;
    const Matrix4f picture =
        CreateScale(material->width.Get(), material->height.Get()) * mappingTransformation.Get() * place;
    // The region's place comes first, as it lies within the unit square that the picture matrix
    // takes to the world.
    return region ? region->GetPlace() * picture : picture;
}

void MaterialProperty::CopyFrom(const MaterialProperty& source) {
    const Material* const other = source.material.Get();
    // Cloned without a fresh identity, so the copy stays in step with the source's material. A
    // source without one clears this one too.
    material.Set(other ? other->Clone(GetProject()) : nullptr, false);
    mappingStyle.Set(source.mappingStyle.Get(), false);
    mappingTransformation.Set(source.mappingTransformation.Get(), false);
}

// Visitors and records

void MaterialProperty::Accept(ProjectVisitor& visitor) const {
    if (material.Get())
        visitor.VisitMaterial(*material.Get());
}

void MaterialProperty::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    writer.Write<bool>(material.Get());
    if (!material.Get())
        return;
    material.Get()->Serialize(context, writer);
    writer.Write<MappingStyle>(mappingStyle.Get());
    writer.Write<Matrix4f>(mappingTransformation.Get());
}

void MaterialProperty::Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader) {
    if (!reader.Read<bool>())
        return;
    std::unique_ptr<Material> stored = Material::Deserialize(context, reader, GetProject());
    // Style and matrix are left unread here, and the property keeps what it had.
    if (!stored)
        return;
    material.Set(std::move(stored), false);
    mappingStyle.Store(reader.Read<MappingStyle>());
    mappingTransformation.Store(reader.Read<Matrix4f>());
}

bool MaterialProperty::DeserializeBlockTree(ProjectDeserializationContext& context,
                                            const Core::IO::BlockTree& block) {
    const Core::IO::BlockTree* const child = block.FindChild(U"Material");
    // An object without a material is valid, hence true.
    if (!child)
        return true;
    std::unique_ptr<Material> stored = Material::DeserializeBlockTree(context, *child, GetProject());
    if (!stored)
        return false;
    ReadProperty(context, block, U"MappingStyle", mappingStyle);
    ReadProperty(context, block, U"MappingTransformation", mappingTransformation);
    Project* const project = GetProject();
    // Adds the object's material to an older project's list. The search by identity keeps a second
    // object with the same material from adding it again. This must come before the move below,
    // which leaves `stored` empty.
    if (project && context.version < Since::FullList && !project->materials.Find(stored->GetIdentity()))
        project->materials.AppendWithoutUndo(stored->Clone(project));
    material.Set(std::move(stored), false);
    return true;
}

Project* MaterialProperty::GetProject() const {
    // Null while the owner is in no document, which the cast passes on.
    return static_cast<Project*>(material.GetOwner().GetDocument());
}

} // namespace Model::Base
