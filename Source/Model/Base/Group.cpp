/*
 * Hands on to the members what happens to the group, and leads visitors through them. Motion,
 * carrier, scene and visibility changes pass down only while the group is attached. A member that
 * is a group gets the same calls, so they can go down through several levels.
 */
#include "Model/Base/Group.h"

#include "Model/Base/Project.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/Visitor.h"

namespace Model::Base {

Group::Group(Project* project) : Object(Kind::Group, true, project, TypeValue::Group) {}

uint32_t Group::GetSelectedMemberCount() const {
    uint32_t count = 0;
    for (const Object* const member : members)
        count += member->selected.Get();
    return count;
}

void Group::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    if (IsAttached() && propertyId == RelativeTransformationId)
        PassMotionToMembers();
    Object::PropertyChanged(propertyId, flags);
    if (!IsAttached())
        return;
    // A member with a motion fixture of its own rides on that one, so a new carrier of the group
    // doesn't concern it.
    if (propertyId == CarrierChanged) {
        members.ForEach([=](Object& member) {
            if (!member.motionFixture.Get())
                member.PropertyChanged(propertyId, flags);
        });
    } else if (propertyId == SceneMembershipChanged || propertyId == VisibilityChanged) {
        members.ForEach([=](Object& member) { member.PropertyChanged(propertyId, flags); });
    }
}

// Members get the group's relative transformation as it is, not multiplied with their own.
void Group::PassMotionToMembers() {
    members.ForEach([this](Object& member) {
        if (!member.motionFixture.Get())
            member.SetRelativeTransformation(GetRelativeTransformation());
    });
}

void Group::VisitParts(Visitor& visitor) {
    // Kept, so that entering and leaving report the same state even if the visitor changes the
    // selection in between.
    const bool wasSelected = selected.Get();
    visitor.EnterGroup(wasSelected);
    members.ForEach([&visitor](Object& member) { visitor.VisitObject(member); });
    visitor.LeaveGroup(wasSelected);
}

void Group::BeginAccept(ProjectVisitor& visitor) {
    Object::BeginAccept(visitor);
    visitor.EnterGroup(*this);
}

void Group::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitGroup(*this);
}

void Group::AcceptParts(ProjectVisitor& visitor) {
    members.ForEach([&visitor](Object& member) { member.Accept(visitor); });
}

void Group::EndAccept(ProjectVisitor& visitor) {
    visitor.LeaveGroup(*this);
    Object::EndAccept(visitor);
}

} // namespace Model::Base
