/*
 * Holds members and one label, and passes on to the members what happens to the group, such as
 * motion, visibility, visits and storing. The group has a place of its own, apart from the bounds
 * of its members. Where a record or block has no such place, it is found in two steps:
 * TakePlaceFromMembers leaves a flag while reading, and PropertyChanged centres the group once its
 * properties are attached. CopyFrom copies the group without its members, and Clone adds them.
 */
#include "Model/Base/Scenery/Group.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Project/Visitor.h"
#include "Model/Base/Records/StoredLists.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>

namespace Model::Base {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;

namespace {

namespace Since {
constexpr uint32_t OwnPlace = 2022000002;
constexpr uint32_t Label = 2022000013;
constexpr uint32_t DrawingNames = 2024000007;
} // namespace Since

} // namespace

Group::Group(Project* project) : Object(Kind::Group, OnPlots::Movable, project, TypeValue::Group) {
    annotation.Store(std::make_unique<UnitAnnotation>(TypeValue::GroupAnnotation, *this));
}

// Counts direct members only: a selected group inside counts as one, whatever it holds.
uint32_t Group::GetSelectedMemberCount() const {
    uint32_t count = 0;
    for (const Object* const member : members)
        count += member->selected.Get();
    return count;
}

Extent Group::GetMembersBounds(const BoundsRequest& request) const {
    Extent bounds;
    for (const Object* const member : members) {
        // A nested group is asked for its members, since its GetBounds gives just the cube at its
        // own place.
        const bool isGroup = member->GetKind() == Kind::Group;
        bounds.Include(isGroup ? static_cast<const Group*>(member)->GetMembersBounds(request)
                               : member->GetBounds(request));
    }
    return bounds;
}

void Group::CenterOnMembers() {
    const Extent bounds = GetMembersBounds();
    // Members from x = 2 to x = 6 put the group at 4. The new matrix is a pure translation, so a
    // former rotation or scale is dropped.
    SetTransformation(Matrix4f::CreateTranslation((bounds.minimum + bounds.maximum) * 0.5f), false);
}

void Group::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    if (IsAttached() && propertyId == PropertiesAttached && isToBeCentred_) {
        // Cleared before centring, so that the group is centred once even if its new
        // transformation leads back into this method.
        isToBeCentred_ = false;
        CenterOnMembers();
    }
    if (IsAttached() && propertyId == RelativeTransformationId)
        PassMotionToMembers();
    Object::PropertyChanged(propertyId, flags);
    if (!IsAttached())
        return;
    // A member with its own motion fixture does not follow the carrier of the group, just as
    // PassMotionToMembers leaves it out. Scenes and visibility below concern all members.
    if (propertyId == CarrierChanged) {
        members.ForEach([=](Object& member) {
            if (!member.motionFixture.Get())
                member.PropertyChanged(propertyId, flags);
        });
    } else if (propertyId == SceneMembershipChanged || propertyId == VisibilityChanged) {
        members.ForEach([=](Object& member) { member.PropertyChanged(propertyId, flags); });
    }
}

void Group::PassMotionToMembers() {
    members.ForEach([this](Object& member) {
        // Members take over the group's relative matrix as it is, not the difference to the last
        // one, so nothing adds up over repeated calls.
        if (!member.motionFixture.Get())
            member.SetRelativeTransformation(GetRelativeTransformation());
    });
}

void Group::SetSelected(const DocumentWriteTransactionLock& context, bool state, bool cascade) {
    if (cascade)
        annotation->SetSelected(context, state, false);
    Object::SetSelected(context, state, cascade);
}

std::unique_ptr<Object> Group::Clone(Project& project) const {
    auto clone = std::make_unique<Group>(&project);
    clone->CopyFrom(*this, CopyContent | CopyState);
    // CopyFrom does not touch members, so they are copied here, into the target project. One whose
    // Clone gives null is left out.
    for (const Object* const member : members) {
        if (std::unique_ptr<Object> copy = member->Clone(project))
            clone->members.AppendWithoutUndo(std::move(copy));
    }
    return clone;
}

void Group::CopyFrom(const Object& source, uint32_t flags) {
    const DocumentWriteTransactionLock transaction(GetDocument());
    Object::CopyFrom(source, flags);
    // Another kind of object has none of the fields below, and the cast would be invalid.
    if (source.GetKind() != Kind::Group)
        return;
    const auto& group = static_cast<const Group&>(source);
    if (flags & CopyState) {
        drawingName.Set(group.drawingName.Get(), false);
        drawingBlockName.Set(group.drawingBlockName.Get(), false);
    }
    annotation->CopyFrom(*group.annotation.Get(), CopyContent | CopyState);
}

Extent Group::GetBounds(const BoundsRequest& request) const {
    const Matrix4f matrix = GetBoundsMatrix(request);
    Extent bounds;
    bounds.Include(matrix.TransformPoint({-0.5f, -0.5f, -0.5f}));
    bounds.Include(matrix.TransformPoint({0.5f, 0.5f, 0.5f}));
    return bounds;
}

void Group::VisitParts(Visitor& visitor) {
    // Kept, so that entering and leaving get the same value even if a visit changes the selection.
    const bool wasSelected = selected.Get();
    visitor.EnterGroup(wasSelected);
    members.ForEach([&visitor](Object& member) { visitor.VisitObject(member); });
    visitor.LeaveGroup(wasSelected);
    visitor.VisitObject(*annotation.Get());
}

void Group::BeginAccept(ProjectVisitor& visitor) {
    Object::BeginAccept(visitor);
    visitor.EnterGroup(*this);
}

void Group::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitGroup(*this);
}

void Group::AcceptParts(ProjectVisitor& visitor) {
    // Members are visited for every scope, the label for all but Nothing.
    members.ForEach([&visitor](Object& member) { member.Accept(visitor); });
    if (visitor.scope != ProjectVisitor::Scope::Nothing)
        annotation->Accept(visitor);
}

void Group::EndAccept(ProjectVisitor& visitor) {
    visitor.LeaveGroup(*this);
    Object::EndAccept(visitor);
}

// Records

bool Group::CanSerialize(const ProjectSerializationContext& context) const {
    // A group without members has none that can be stored, so it is left out, too.
    return std::ranges::any_of(members,
                               [&context](const Object* member) { return member->CanSerialize(context); });
}

void Group::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    if (!CanSerialize(context))
        return;
    // Deserialize does not read the kind back, so its caller must have taken it from the stream.
    SerializeKind(context, writer);
    SerializeFields(context, writer);
    WriteItems(context, writer, members);
    if (context.version >= Since::Label)
        annotation->Serialize(context, writer);
    if (context.version >= Since::DrawingNames)
        WriteProperties(writer, drawingName, drawingBlockName);
}

std::unique_ptr<Object> Group::Deserialize(ProjectDeserializationContext& context,
                                           Core::IO::StreamReader& reader, Project& project) {
    auto group = std::make_unique<Group>(&project);
    group->DeserializeFields(context, reader);
    ReadItems(context, reader, project, group->members);
    // Has to come after the members are read, as it looks at them.
    if (context.version < Since::OwnPlace)
        group->TakePlaceFromMembers();
    if (context.version >= Since::Label)
        group->annotation->Deserialize(context, reader);
    if (context.version >= Since::DrawingNames)
        ReadProperties(reader, group->drawingName, group->drawingBlockName);
    return CompleteRecord<Object>(context, reader, std::move(group));
}

std::unique_ptr<Object> Group::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                    const Core::IO::BlockTree& block, Project& project) {
    auto group = std::make_unique<Group>(&project);
    for (const Core::IO::BlockTree* const child : block.GetChildren()) {
        if (context.IsFailed())
            return nullptr;
        // A child that yields no object is skipped, while a failed context gives up the whole
        // group.
        if (std::unique_ptr<Object> member = Object::DeserializeBlockTree(context, *child, project))
            group->members.AppendWithoutUndo(std::move(member));
    }
    group->TakePlaceFromMembers();
    return context.IsFailed() ? nullptr : std::move(group);
}

void Group::TakePlaceFromMembers() {
    // One member that is included in scenes is enough to include the group. Without members it is
    // not included.
    includeInScenes.Store(members.FindIf([](const Object& member) { return member.includeInScenes.Get(); }) !=
                          nullptr);
    isToBeCentred_ = true;
}

} // namespace Model::Base
