/*
 * Keeps one state per scene for an object and decides which state counts. Setters look up the
 * state of a scene and add one on the first change, filled with what applied until then. A part's
 * move is carried over to the other scenes relative to its owner. Joining or leaving scenes moves
 * values between the object's own fields and the state of the current scene. States are stored
 * with the object; for older projects they are built from the records of the scenes, owners first.
 */
#include "Model/Base/Scenery/SceneStates.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/SceneState.h"

#include <cstring>
#include <utility>

namespace Model::Base {

using Matrix4f = SceneStates::Matrix4f;

namespace {

namespace Since {
constexpr uint32_t PlacesOfGroups = 2022000002;
} // namespace Since

/// A matrix that is no number equals itself here.
bool IsSame(const Matrix4f& a, const Matrix4f& b) {
    return std::memcmp(&a, &b, sizeof(Matrix4f)) == 0;
}

/// For groups that were stored without a place: where they are in the scene when they have moved as their
/// first member has.
Matrix4f FollowMembers(const Object& group, const ProjectDeserializationContext& context,
                       const Scene& scene) {
    const Matrix4f& place = group.transformation.Get();
    for (const Object* const member : static_cast<const Group&>(group).members) {
        const auto* const record = context.FindSceneRecord(scene.GetIdentity(), member->GetIdentity());
        const bool isGroup = member->GetKind() == Object::Kind::Group;
        Matrix4f toMember = member->transformation.Get();
        // Goes from the group into its first usable member, then on to where that member is in the
        // scene. A group at x = 10 whose member moved from 12 to 20 comes to 10 - 12 + 20 = 18.
        // Members that are flat, or that have no record and are no groups, are passed over.
        if ((record || isGroup) && toMember.Invert())
            return place * toMember *
                   (record ? record->transformation : FollowMembers(*member, context, scene));
    }
    return place;
}

} // namespace

SceneStates::SceneStates(Object& object)
    : DocumentNodeList(&object, Object::SceneStatesId), object_(object) {}

SceneStates::~SceneStates() = default;

bool SceneStates::HoldsPartsInPlace(const DocumentNode* owner) {
    if (!owner)
        return false;
    // KeepPlaceInOthers casts an owner of these types to Object, so a type may join only if its
    // nodes are objects.
    const uint32_t type = owner->GetTypeValue();
    return type == TypeValue::Group || type == TypeValue::Measure || type == TypeValue::Snapper;
}

const Scene* SceneStates::GetCurrentScene() const {
    return object_.GetProject() ? object_.GetProject()->currentScene.Get() : nullptr;
}

SceneState* SceneStates::Find(const Scene& scene) const {
    return FindIf([&scene](const SceneState& state) { return state.scene == scene.GetIdentity(); });
}

const SceneState* SceneStates::FindEffective(const Scene* scene) const {
    if (IsEmpty() || !object_.GetIncludeInScenes())
        return nullptr;
    if (!scene)
        scene = GetCurrentScene();
    return scene ? Find(*scene) : nullptr;
}

const Matrix4f& SceneStates::GetPlace(const SceneState& state) const {
    const Object* const host = object_.GetHost();
    if (!host)
        return state.transformation.Get();
    const SceneState* const theirs =
        host->sceneStates.FindIf([&state](const SceneState& item) { return item.scene == state.scene; });
    return theirs ? theirs->transformation.Get() : host->transformation.Get();
}

void SceneStates::SetTransformation(const Scene& scene, const Matrix4f& matrix, bool undo) {
    SceneState* const state = Find(scene);
    // A new state is filled without undo, because undoing its insertion removes the matrix with
    // it.
    if (!state)
        Add(scene, undo).transformation.Set(matrix, false);
    else if (undo ||
             !IsSame(state->transformation.Get(), matrix)) // The next steps of a drag rely on the first.
        state->transformation.Set(matrix, undo);
}

void SceneStates::SetHidden(const Scene& scene, bool isHidden, bool undo) {
    SceneState* const state = Find(scene);
    if (!state)
        Add(scene, undo).hidden.Set(isHidden, false);
    else if (state->hidden.Get() != isHidden)
        state->hidden.Set(isHidden, undo);
}

void SceneStates::Set(const Scene& scene, bool isHidden, const Matrix4f& matrix, bool undo) {
    // Has to be asked before Add: the insertion of a new state is the undo step, and only a state
    // that was there before needs its changes recorded.
    const bool recorded = undo && Find(scene);
    if (!Find(scene))
        Add(scene, undo);
    SetHidden(scene, isHidden, recorded);
    SetTransformation(scene, matrix, recorded);
}

SceneState& SceneStates::Add(const Scene& scene, bool undo) {
    auto state = std::make_unique<SceneState>(object_.GetDocument(), scene.GetIdentity());
    state->hidden.Store(object_.GetHidden());
    state->transformation.Store(object_.GetTransformation());
    return *Insert(End, std::move(state), undo);
}

void SceneStates::CopyCurrentTo(const Scene& scene, bool undo) {
    if (object_.GetIncludeInScenes())
        Set(scene, object_.GetHidden(), object_.GetTransformation(), undo);
}

void SceneStates::KeepPlaceInOthers(const Matrix4f& matrix, bool undo) {
    if (!HoldsPartsInPlace(object_.GetOwner()))
        return;
    const auto& owner = static_cast<const Object&>(*object_.GetOwner());
    Matrix4f toOwner = owner.GetTransformation();
    if (!toOwner.Invert()) // A flat owner has no places to keep.
        return;
    // Takes out the owner's place in the current scene, then puts in its place in the other one.
    // With the owner at x = 5 and the part at 7, the part is at 2 in it; where the owner is at 20,
    // the part goes to 22.
    const Matrix4f placeInOwner = matrix * toOwner;
    for (const Scene* const scene : object_.GetProject()->scenes) {
        if (scene != GetCurrentScene())
            SetTransformation(*scene, placeInOwner * owner.GetTransformation(scene), undo);
    }
}

bool SceneStates::HasCurrentChanged() {
    const SceneState* const current = FindEffective(nullptr);
    // Only the addresses are compared, since the remembered state may have been deleted. Asking
    // also resets it, so a second call in a row gives false.
    return std::exchange(current_, current) != current;
}

// Membership

void SceneStates::RememberMembership() {
    wasIncluded_ = object_.GetIncludeInScenes();
}

bool SceneStates::HasMembershipChanged() const {
    // Before the first RememberMembership the optional is empty and differs from both true and
    // false, which counts as a change.
    return wasIncluded_ != object_.GetIncludeInScenes();
}

void SceneStates::UpdateMembership(ChangeFlags flags) {
    // Undo and redo restore the states by themselves.
    if (!flags.byUndo && HasMembershipChanged())
        object_.GetIncludeInScenes() ? Enter(flags.recorded) : Leave(flags.recorded);
    // Also after undo, or the next call would take the restored membership for a new change.
    RememberMembership();
}

void SceneStates::Enter(bool undo) {
    if (!object_.GetProject())
        return;
    // Read from the object's own fields, which counted while it was outside the scenes; a state of
    // the current scene from an earlier membership is overwritten with them.
    const Matrix4f place = object_.transformation.Get();
    if (const Scene* const current = GetCurrentScene())
        Set(*current, object_.hidden.Get(), place, undo);
    if (HoldsPartsInPlace(object_.GetOwner())) {
        KeepPlaceInOthers(place, undo);
        return;
    }
    // States from an earlier membership are kept; only scenes without one get a copy.
    for (const Scene* const scene : object_.GetProject()->scenes) {
        if (!Find(*scene))
            CopyCurrentTo(*scene, undo);
    }
}

void SceneStates::Leave(bool undo) {
    const Scene* const current = GetCurrentScene();
    // Find and not FindEffective, which gives null now that the object is no longer a member.
    const SceneState* const state = current ? Find(*current) : nullptr;
    if (!state)
        return;
    if (object_.hidden.Get() != state->hidden.Get())
        object_.hidden.Set(state->hidden.Get(), undo);
    if (!IsSame(object_.transformation.Get(), state->transformation.Get()))
        object_.transformation.Set(state->transformation.Get(), undo);
}

// Records

void SceneStates::Serialize(const ProjectSerializationContext& context,
                            Core::IO::StreamWriter& writer) const {
    if (context.version < SceneState::FirstVersion)
        return;
    writer.Write<uint32_t>(GetCount());
    for (const SceneState* const state : *this)
        state->Serialize(writer, GetPlace(*state));
}

void SceneStates::Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader) {
    const uint32_t count = context.version >= SceneState::FirstVersion ? reader.Read<uint32_t>() : 0;
    for (uint32_t i = 0; i < count && !context.IsFailed() && !reader.IsFailed(); ++i) {
        if (auto state = SceneState::Deserialize(context, reader, object_.GetDocument()))
            AppendWithoutUndo(std::move(state));
    }
}

// Old projects

void SceneStates::TakeRecords(const ProjectDeserializationContext& context) {
    if (!object_.GetIncludeInScenes())
        return;
    const Scene* const current = GetCurrentScene();
    const bool isOld = context.version < Since::PlacesOfGroups;
    const bool hidden = object_.hidden.Get();
    // The current scene is left for later: its record is not used, as the object's own fields say
    // how it looks there.
    for (const Scene* const scene : object_.GetProject()->scenes) {
        if (scene == current || TakeRecord(context, *scene))
            continue;
        if (isOld && object_.GetKind() == Object::Kind::Group)
            Store(*scene, hidden, FollowMembers(object_, context, *scene));
        else
            Store(*scene, object_.GetHidden(), object_.GetTransformation());
    }
    if (!current)
        return;
    Store(*current, hidden, object_.transformation.Get());
    // For parts of an owner this replaces the places just stored for the other scenes, which needs
    // the owner's states to be complete; only `hidden` remains from the records.
    KeepPlaceInOthers(object_.transformation.Get(), false);
    if (!isOld)
        return;
    // Here the records win once more over the places derived from the owner.
    for (const Scene* const scene : object_.GetProject()->scenes) { // Members could move by themselves.
        if (scene != current)
            TakeRecord(context, *scene);
    }
}

bool SceneStates::TakeRecord(const ProjectDeserializationContext& context, const Scene& scene) {
    const auto* const record = context.FindSceneRecord(scene.GetIdentity(), object_.GetIdentity());
    if (!record)
        return false;
    Matrix4f matrix = record->transformation;
    Object::RepairTransformation(matrix);
    Store(scene, record->hidden, matrix);
    return true;
}

void SceneStates::Store(const Scene& scene, bool isHidden, const Matrix4f& matrix) {
    // TakeRecords can store twice for one scene; reusing the state keeps it at one for each.
    SceneState* state = Find(scene);
    if (!state)
        state = AppendWithoutUndo(std::make_unique<SceneState>(object_.GetDocument(), scene.GetIdentity()));
    state->hidden.Store(isHidden);
    state->transformation.Store(matrix);
}

void SceneStates::ReadRecords(const ProjectDeserializationContext& context) {
    // Unlike TakeRecords this includes the current scene, and a scene without a record keeps the
    // state it has, if any.
    for (const Scene* const scene : object_.GetProject()->scenes)
        TakeRecord(context, *scene);
}

} // namespace Model::Base
