#include "Model/Operations/Materials/MaterialMappingOperation.h"

#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Wizards/Wizard.h"

namespace Model::Operations {

using Base::MaterialProperty;
using Base::Object;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;

namespace {

template <typename Function>
void ForEachSelected(Base::Project& project, Function function) {
    Base::Selection::ObjectVisitor(function, Base::FilterMode::Selected).VisitProject(project);
}

} // namespace

void MaterialMappingOperation::SetStyle(MaterialProperty::MappingStyle style) const {
    const Base::DocumentWriteTransactionLock transaction(&project_);
    const auto set = [style](MaterialProperty& property) {
        if (property.mappingStyle.Get() != style)
            property.mappingStyle.Set(style, true);
    };
    ForEachSelected(project_, [&set](Object& object) {
        if (object.GetKind() == Object::Kind::Static)
            set(static_cast<Base::Static&>(object).material);
        if (object.GetKind() != Object::Kind::Wizard)
            return;
        for (Wizards::WizardPart* const part : static_cast<Wizards::Wizard&>(object).GetParts()) {
            if (part->HasMapping())
                set(part->material);
        }
    });
}

void MaterialMappingOperation::Transform(const Matrix4f& matrix) const {
    const Base::DocumentWriteTransactionLock transaction(&project_);
    ForEachSelected(project_, [&](Object& object) { object.TransformMaterialMapping(matrix, true); });
}

void MaterialMappingOperation::SetTransformation(const Matrix4f& matrix, bool fit) const {
    const Base::DocumentWriteTransactionLock transaction(&project_);
    ForEachSelected(project_,
                    [&](Object& object) { object.SetMaterialMappingTransformation(matrix, fit, true); });
}

void MaterialMappingOperation::Reset() const {
    const Base::DocumentWriteTransactionLock transaction(&project_);
    ForEachSelected(project_, [](Object& object) { object.ResetMaterialMappingTransformation(true); });
}

Extent MaterialMappingOperation::GetExtent(const Base::MappingRegion* region) const {
    const Base::DocumentReadLock lock(&project_);
    Extent extent;
    ForEachSelected(project_,
                    [&](const Object& object) { extent.Include(object.GetMaterialMappingExtent(region)); });
    return extent;
}

} // namespace Model::Operations
