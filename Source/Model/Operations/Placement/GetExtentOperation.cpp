/*
 * Joins the bounds of the visited objects into one extent. The static methods take a read lock,
 * set up an operation with its flags, send it through an object, a project or a list, and return
 * what has been gathered. `Visit` decides what counts, so the result isn't valid if everything was
 * passed over.
 */
#include "Model/Operations/Placement/GetExtentOperation.h"

#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Group.h"

namespace Model::Operations {

using Base::Object;
using Core::Types::Composite::Extent;
using Kind = Object::Kind;

namespace {

/// Inside a group, such things only help to place others.
bool IsAidInGroup(const Object& object) {
    // A handle belongs to a measure, so its group is found two owners up; report items and
    // snappers are looked for directly in the group.
    const bool isHandle = object.GetKind() == Kind::MeasureHandle;
    if (!isHandle && object.GetKind() != Kind::ReportItem && object.GetKind() != Kind::Snapper)
        return false;
    const Base::DocumentNode* const owner = object.GetOwner();
    const Base::DocumentNode* const group = isHandle && owner ? owner->GetOwner() : owner;
    return group && group->GetTypeValue() == Base::TypeValue::Group;
}

bool IsGroupWithMembers(const Object& object) {
    return object.GetKind() == Kind::Group && !static_cast<const Base::Group&>(object).members.IsEmpty();
}

} // namespace

void GetExtentOperation::Visit(Object& object) {
    if (!(flags_ & IncludeSpecialKinds) && object.IsOfSpecialKind())
        return;
    // `IncludeHidden` lifts both conditions: it also lets aids inside groups count.
    if (!(flags_ & IncludeHidden) && (object.IsHidden() || IsAidInGroup(object)))
        return;
    // The members count by themselves. An empty group goes on and adds its own bounds.
    if (IsGroupWithMembers(object))
        return;
    extent_.Include(object.GetBounds(request_));
}

Extent GetExtentOperation::GetObjectExtent(Object& object, const BoundsRequest& request, bool includeHidden) {
    // `AlignOperation` calls this inside its write transaction, so the read lock has to be
    // possible there.
    const Base::DocumentReadLock lock(object.GetDocument());
    GetExtentOperation operation(request, IncludeSpecialKinds | (includeHidden ? IncludeHidden : 0u),
                                 Base::FilterMode::Selected);
    operation.VisitObject(object);
    return operation.extent_;
}

Extent GetExtentOperation::GetSelectionExtent(Base::Project& project, const BoundsRequest& request,
                                              bool includeHidden) {
    const Base::DocumentReadLock lock(&project);
    GetExtentOperation operation(request, IncludeSpecialKinds | (includeHidden ? IncludeHidden : 0u),
                                 Base::FilterMode::Selected);
    operation.VisitProject(project);
    return operation.extent_;
}

Extent GetExtentOperation::GetObjectsExtent(const std::vector<Object*>& objects) {
    // An empty list has no document to lock, and the loop then adds nothing.
    const Base::DocumentReadLock lock(objects.empty() ? nullptr : objects.front()->GetDocument());
    // Without `IncludeHidden`, hidden objects in the list are left out.
    GetExtentOperation operation({}, IncludeSpecialKinds);
    for (Object* const object : objects)
        operation.VisitObject(*object);
    return operation.extent_;
}

} // namespace Model::Operations
