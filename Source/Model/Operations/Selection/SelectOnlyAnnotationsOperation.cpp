/*
 * Moves the selection from objects to their labels at one position, in two passes under one
 * transaction. The first adds the wanted labels of selected objects, the second drops everything
 * selected that isn't such a label. The order matters: the first pass reads the selection of the
 * objects, which the second one clears.
 */
#include "Model/Operations/Selection/SelectOnlyAnnotationsOperation.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Annotation.h"
#include "Model/Base/Selection/ObjectVisitor.h"

namespace Model::Operations {

using Base::Annotation;
using Base::Object;
using Base::Selection::ObjectVisitor;

void SelectOnlyAnnotationsOperation::Run(Base::Project& project, Position position) {
    const auto isWanted = [position](const Object& object) {
        return object.GetKind() == Object::Kind::Annotation &&
               static_cast<const Annotation&>(object).GetLayout().index == static_cast<uint8_t>(position);
    };
    const Base::DocumentWriteTransactionLock transaction(&project);
    ObjectVisitor(
        [&](Object& object) {
            if (isWanted(object) && static_cast<const Annotation&>(object).GetAnnotated().IsSelected())
                object.SetSelected(transaction, true, false);
        },
        Base::FilterMode::NotSelected)
        .VisitProject(project);
    // A label at the wanted position that was selected before stays so, even if its object wasn't
    // selected.
    ObjectVisitor(
        [&](Object& object) {
            if (!isWanted(object))
                object.SetSelected(transaction, false, false);
        },
        Base::FilterMode::Selected)
        .VisitProject(project);
}

} // namespace Model::Operations
