/*
 * Walks the objects of a project, then the cameras of its views, and goes from each object down
 * into its parts. The depth counters are raised on the way in and lowered on the way out.
 */
#include "Model/Base/Project/Visitor.h"

#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Document/VisitedNode.h"
#include "Model/Base/Project/Project.h"

namespace Model::Base {

void Visitor::VisitProject(Project& project) {
    project.objects.ForEach([this](Object& object) { VisitObject(object); });
    project.views.ForEach([this](SimulatorView& view) { VisitObject(*view.camera.Get()); });
}

void Visitor::VisitObject(Object& object) {
    // Made before Visit, which may remove the object: afterwards only this can tell whether its
    // parts may still be visited.
    const VisitedNode visited(object);
    if (Filter(object))
        Visit(object);
    if (visited.IsGone())
        return;
    ++depth_;
    object.VisitParts(*this);
    --depth_;
}

void Visitor::EnterGroup(bool selected) {
    ++groupDepth_;
    // Adds 1 or 0, so LeaveGroup has to get the same value as the EnterGroup before it.
    selectedGroupDepth_ += selected;
}

void Visitor::LeaveGroup(bool selected) {
    --groupDepth_;
    selectedGroupDepth_ -= selected;
}

bool Visitor::Filter(const Object& object) const {
    return object.Matches(filterMode_);
}

} // namespace Model::Base
