#include "Model/Base/ProjectVisitor.h"

#include "Model/Base/Annotation.h"
#include "Model/Base/Group.h"

namespace Model::Base {

void ProjectVisitor::VisitAnnotation(Annotation& annotation) {
    VisitObject(annotation);
}

void ProjectVisitor::VisitGroup(Group& group) {
    VisitObject(group);
}

} // namespace Model::Base
