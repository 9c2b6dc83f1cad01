/*
 * Regroups and deletes selected objects by moving them between the project's own list and the
 * member lists of groups. Each command holds a write transaction from start to end. Grouping goes
 * through MoveInto and then SelectOnly, while ungrouping and removing go through TakeOut. Several
 * loops remove the object that they are just visiting, so they depend on a ForEach that bears
 * changes to its list.
 */
#include "Model/Base/Selection/Commands.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Measure.h"
#include "Model/Base/Scenery/SceneState.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Base/Selection/SetVisitor.h"

#include <algorithm>
#include <vector>

namespace Model::Base::Selection {

using Core::Types::Composite::Matrix4f;
using Objects = DocumentNodeList<Object>;

namespace {

// Callers already hold a transaction, so this lock is nested in theirs. Clearing comes first, or
// it would undo the new selection.
void SelectOnly(Project& project, Object& object) {
    const DocumentWriteTransactionLock transaction(&project);
    SetVisitor(transaction, false, true).VisitProject(project);
    SetVisitor(transaction, true, true).VisitObject(object);
}

/// Of the project's own list.
std::vector<Object*> GetSelected(const Project& project) {
    std::vector<Object*> selected;
    for (Object* const object : project.objects) {
        if (object->selected.Get())
            selected.push_back(object);
    }
    return selected;
}

// A node counts as inside itself. MoveInto needs that: the target group may be selected, and
// neither it nor a group around it may end up among its own members.
bool IsInside(const DocumentNode& node, const Object& object) {
    const DocumentNode* owner = &node;
    while (owner && owner != &object)
        owner = owner->GetOwner();
    return owner;
}

void MoveInto(Base::Group& group, Project& project, const std::vector<Object*>& objects) {
    for (Object* const object : objects) {
        // The index is looked up for each object, since every move shifts those behind it.
        if (!IsInside(group, *object))
            project.objects.MoveTo(project.objects.IndexOf(object), group.members);
    }
}

/// The group has its place in the current scene. It takes one in the others, so that the member keeps its own
/// there, and the others follow.
void PlaceInScenes(Project& project, Base::Group& group, const Object& member) {
    // The inverse undoes the member's current place. Where there is none, as with a scale of zero,
    // the group gets no places in the other scenes.
    Matrix4f fromMember = member.GetTransformation();
    if (!project.currentScene.Get() || !fromMember.Invert())
        return;
    group.SetHidden(member.GetHidden(), false);
    // The offset between group and member, kept constant over the scenes. With plain shifts along
    // x: group at 5 and member at 3 now, member at 10 in another scene, gives the group 5 - 3 + 10
    // = 12 there.
    const Matrix4f groupToMember = group.GetTransformation() * fromMember;
    for (const Scene* const scene : project.scenes) {
        if (scene != project.currentScene.Get())
            group.sceneStates.SetTransformation(*scene, groupToMember * member.GetTransformation(scene),
                                                false);
    }
    // The group itself is left out because the loop above has just set its places.
    ObjectVisitor([&group](Object& object) {
        if (&object != &group && object.GetKind() != Object::Kind::Annotation)
            object.sceneStates.KeepPlaceInOthers(object.GetTransformation(), true);
    }).VisitObject(group);
}

/// The member stays as it is seen: what it had from the group becomes its own.
void TakeOut(Project& project, const DocumentWriteTransactionLock& transaction, Base::Group& group,
             uint32_t index) {
    // The effective values are read before the move, while the member can still get them from the
    // group. Afterwards they are written to the member where its own differ.
    Object& member = *group.members.At(index);
    const bool isHidden = member.IsHidden();
    Object* const motionFixture = member.FindMotionFixture();
    const Core::Types::String location = member.GetLocation();
    std::vector<const Scene*> hidingScenes;
    for (const Scene* const scene : project.scenes) {
        if (scene != project.currentScene.Get() && group.GetIncludeInScenes() && member.IsHidden(scene))
            hidingScenes.push_back(scene);
    }
    if (member.includeInScenes.Get() != group.GetIncludeInScenes())
        member.includeInScenes.Set(group.GetIncludeInScenes(), true);
    group.members.MoveTo(index, project.objects);
    if (member.GetHidden() != isHidden)
        member.SetHidden(isHidden, true);
    for (const Scene* const scene : hidingScenes)
        member.sceneStates.SetHidden(*scene, true, true);
    // A member that is its own motion fixture must not be made to refer to itself.
    if (member.motionFixture.Get() != motionFixture && motionFixture != &member)
        member.motionFixture.Set(motionFixture, true);
    if (member.location.Get().IsNullOrEmpty() && !location.IsNullOrEmpty())
        member.location.Set(location, true);
    SetVisitor(transaction, true, true).VisitObject(member);
}

// Visits the groups in the project's own list, not those nested in other groups.
template <typename Function>
void ForEachGroup(const Project& project, Function function) {
    project.objects.ForEach([&function](Object& object) {
        if (object.GetKind() == Object::Kind::Group)
            function(static_cast<Base::Group&>(object));
    });
}

} // namespace

Base::Group* Group(Project& project) {
    const DocumentWriteTransactionLock transaction(&project);
    const std::vector<Object*> selected = GetSelected(project);
    if (selected.empty())
        return nullptr;
    // The group takes its layer from the first selected object that has one, in the order of the
    // project's list.
    const auto withLayer =
        std::ranges::find_if(selected, [](const Object* each) { return each->layer.Get(); });
    const auto inScenes =
        std::ranges::find_if(selected, [](const Object* each) { return each->includeInScenes.Get(); });
    auto made = std::make_unique<Base::Group>(&project);
    if (withLayer != selected.end())
        made->layer.Set((*withLayer)->layer.Get(), false);
    made->includeInScenes.Store(inScenes != selected.end());
    auto& group = static_cast<Base::Group&>(*project.objects.Append(std::move(made)));
    MoveInto(group, project, selected);
    // Needs the members in place, and has to precede PlaceInScenes, which derives the other places
    // from the group's current one.
    group.CenterOnMembers();
    if (inScenes != selected.end())
        PlaceInScenes(project, group, **inScenes);
    SelectOnly(project, group);
    return &group;
}

// With nothing selected no object moves, but the group still becomes the selection.
void AddToGroup(Project& project, Base::Group& group) {
    const DocumentWriteTransactionLock transaction(&project);
    MoveInto(group, project, GetSelected(project));
    SelectOnly(project, group);
}

void Ungroup(Project& project) {
    const DocumentWriteTransactionLock transaction(&project);
    ForEachGroup(project, [&](Base::Group& group) {
        if (!group.selected.Get())
            return;
        // Taking the first member each time keeps their order and needs no index that shifts.
        while (!group.members.IsEmpty())
            TakeOut(project, transaction, group, 0);
        project.objects.RemoveAt(project.objects.IndexOf(&group));
    });
}

void RemoveFromGroups(Project& project) {
    const DocumentWriteTransactionLock transaction(&project);
    ForEachGroup(project, [&](Base::Group& group) {
        // With 3 of 3 members selected the group is left as it is; with 2 of 3 those two leave. An
        // empty group is skipped as well, 0 being equal to 0.
        if (group.GetSelectedMemberCount() == group.members.GetCount())
            return;
        group.members.ForEach([&](Object& member) {
            if (member.selected.Get())
                TakeOut(project, transaction, group, group.members.IndexOf(&member));
        });
    });
}

namespace {

void DeleteAccessories(LightingFixture& fixture) {
    for (DocumentNodeProperty<LightingFixture>* const place : {&fixture.frontMount, &fixture.yoke}) {
        if (!place->Get() || !(*place)->selected.Get())
            continue;
        (*place)->host.Set(nullptr, true);
        // This comes last, because the accessory is reached through its place and its host must be
        // cleared before.
        place->Set(nullptr, true);
    }
}

void DeleteHandles(Measure& measure) {
    using Type = Measure::MeasureType;
    uint32_t kept = 0;
    for (const MeasureHandle* const handle : measure.handles)
        kept += !handle->selected.Get();
    // At least two handles have to remain. If 3 of 4 are selected, nothing is removed at all.
    const bool isChain = measure.measureType == Type::Distance || measure.measureType == Type::Cable;
    if (!isChain || kept < 2)
        return;
    // Going backwards keeps the lower indexes valid after each removal.
    for (uint32_t i = measure.handles.GetCount(); i-- > 0;) {
        if (!measure.handles.At(i)->selected.Get())
            continue;
        measure.handles.RemoveAt(i);
        // A chain has a label for each stretch between neighbours, so one goes with each handle:
        // handle 3 takes label 2, the stretch before it, and handles 0 and 1 both take label 0.
        measure.labels.RemoveAt(i < 2 ? 0 : i - 1);
    }
}

/// Of an object that isn't selected itself.
void DeleteParts(Object& object) {
    if (object.GetTypeValue() == TypeValue::LightingFixture)
        DeleteAccessories(static_cast<LightingFixture&>(object));
    else if (object.GetKind() == Object::Kind::Measure)
        DeleteHandles(static_cast<Measure&>(object));
}

/// Of a group that keeps others. What lies deeper stays.
void DeleteSelected(Objects& objects) {
    objects.ForEach([&objects](Object& object) {
        if (object.selected.Get())
            objects.RemoveAt(objects.IndexOf(&object));
        else
            DeleteParts(object);
    });
}

} // namespace

void Delete(Project& project) {
    const DocumentWriteTransactionLock transaction(&project);
    Objects& objects = project.objects;
    objects.ForEach([&objects](Object& object) {
        bool isToGo = object.selected.Get();
        if (object.GetKind() == Object::Kind::Group) {
            auto& group = static_cast<Base::Group&>(object);
            // Selected members outweigh the group's own state. With 2 of 3 selected just those two
            // go, even if the group is selected; with 3 of 3 the group goes, even if it isn't.
            // With none selected its own state decides.
            const uint32_t count = group.GetSelectedMemberCount();
            if (count > 0)
                isToGo = count == group.members.GetCount();
            if (!isToGo)
                DeleteSelected(group.members);
        } else if (!isToGo) {
            DeleteParts(object);
        }
        if (isToGo)
            objects.RemoveAt(objects.IndexOf(&object));
    });
}

} // namespace Model::Base::Selection
