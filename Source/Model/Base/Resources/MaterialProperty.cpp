#include "Model/Base/Resources/MaterialProperty.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Records/BlockProperties.h"

namespace Model::Base {

using Core::Types::Composite::Matrix4f;

namespace {

/// Before, the project's list didn't have the materials that only objects used.
constexpr uint32_t FirstVersionWithFullList = 220000000;

} // namespace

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
    if (!stored)
        return;
    material.Set(std::move(stored), false);
    mappingStyle.Store(reader.Read<MappingStyle>());
    mappingTransformation.Store(reader.Read<Matrix4f>());
}

bool MaterialProperty::DeserializeBlockTree(ProjectDeserializationContext& context,
                                            const Core::IO::BlockTree& block) {
    const Core::IO::BlockTree* const child = block.FindChild(U"Material");
    if (!child)
        return true;
    std::unique_ptr<Material> stored = Material::DeserializeBlockTree(context, *child, GetProject());
    if (!stored)
        return false;
    ReadProperty(context, block, U"MappingStyle", mappingStyle);
    ReadProperty(context, block, U"MappingTransformation", mappingTransformation);
    Project* const project = GetProject();
    if (project && context.version < FirstVersionWithFullList &&
        !project->materials.Find(stored->GetIdentity()))
        project->materials.AppendWithoutUndo(stored->Clone(project));
    material.Set(std::move(stored), false);
    return true;
}

Project* MaterialProperty::GetProject() const {
    return static_cast<Project*>(material.GetOwner().GetDocument());
}

} // namespace Model::Base
