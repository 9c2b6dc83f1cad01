/*
 * Resets the transformation for one plot view on each selected object, in a single write
 * transaction that is held until the visit of the project is over.
 */
#include "Model/Operations/Placement/ResetTransformationOperation.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Selection/ObjectVisitor.h"

namespace Model::Operations {

void ResetTransformationOperation::Run(Base::Project& project, Base::PlotSpace space) {
    const Base::DocumentWriteTransactionLock transaction(&project);
    Base::Selection::ObjectVisitor(
        [space](Base::Object& object) { object.ResetPlotTransformation(space, true); },
        Base::FilterMode::Selected)
        .VisitProject(project);
}

} // namespace Model::Operations
