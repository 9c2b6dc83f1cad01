/*
 * Lists the wizard parts that take a material of their own, and gives a material to statics,
 * trusses and such parts, or takes it away. The ids from `GetParts` are what `Run` accepts to
 * limit the change to one part. `Run` covers the objects first and notes whether there were any,
 * because the project's material list is extended only for a material that found a use. All of
 * this happens in one write transaction.
 */
#include "Model/Operations/Materials/SetMaterialOperation.h"

#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Wizards/Wizard.h"

#include <algorithm>

namespace Model::Operations {

using Base::FilterMode;
using Base::Material;
using Base::Object;
using Base::Project;
using Base::Selection::ObjectVisitor;
using Wizards::Wizard;
using Wizards::WizardPart;
using Kind = Object::Kind;

std::vector<uint32_t> SetMaterialOperation::GetParts(Project& project, FilterMode filterMode) {
    const Base::DocumentReadLock lock(&project);
    std::vector<uint32_t> parts;
    ObjectVisitor(
        [&parts](Object& object) {
            if (object.GetKind() != Kind::Wizard)
                return;
            for (const WizardPart* const part : static_cast<Wizard&>(object).GetParts()) {
                // Several wizards can have parts with the same id; it is listed once, in the order
                // of the visit.
                if (part->HasOwnMaterial() && std::ranges::find(parts, part->partId) == parts.end())
                    parts.push_back(part->partId);
            }
        },
        filterMode)
        .VisitProject(project);
    return parts;
}

void SetMaterialOperation::Run(Project& project, FilterMode filterMode, const Material* material,
                               uint32_t partId) {
    const Base::DocumentWriteTransactionLock transaction(&project);
    bool isUsed = false;
    // Clones anew for each property, so that no two of them share a material. Null clears the
    // property, and also counts as use, which is why the list is guarded by a test of the material
    // as well.
    const auto cover = [&](Base::MaterialProperty& property) {
        property.material.Set(material ? material->Clone(&project) : nullptr, true);
        isUsed = true;
    };
    ObjectVisitor(
        [&](Object& object) {
            if (object.GetKind() == Kind::Static)
                cover(static_cast<Base::Static&>(object).material);
            else if (object.GetKind() == Kind::Truss)
                cover(static_cast<Base::Truss&>(object).material);
            // Statics and trusses are done at this point, whatever `partId` says.
            if (object.GetKind() != Kind::Wizard)
                return;
            const auto& wizard = static_cast<const Wizard&>(object);
            for (WizardPart* const part : wizard.GetParts()) {
                // With `AllParts`, only the first test counts; otherwise the id must match, too.
                if (!part->HasOwnMaterial() || (partId != AllParts && part->partId != partId))
                    continue;
                cover(part->material);
                // A new material starts with the wizard's default mapping. When the material is
                // taken away, the mapping stays as it was.
                if (material)
                    part->material.mappingTransformation.Set(wizard.GetDefaultMappingTransformation(), true);
            }
        },
        filterMode)
        .VisitProject(project);
    // The list is searched by identity, so covering more objects with a material it already has
    // adds no second entry.
    if (isUsed && material && !project.materials.Find(material->GetIdentity()))
        project.materials.Append(material->Clone(&project));
}

} // namespace Model::Operations
