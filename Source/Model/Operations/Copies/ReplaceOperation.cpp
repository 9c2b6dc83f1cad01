/*
 * Puts clones of a sample in the place of existing objects, all within one write transaction.
 * ReplaceAll first collects the objects, then gets a sample for each and hands the pair to
 * Replace, which picks a way by the types of the two. ReplaceAlike keeps the placement,
 * ReplaceLamp also moves mounted accessories over, ReplaceAccessory swaps what sits in a mount,
 * and ReplaceDrawn works out a position from the bounds of the old object. Except for accessories,
 * the ways end in Swap, which redirects references before it exchanges the list entries.
 */
#include "Model/Operations/Copies/ReplaceOperation.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/SceneState.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Selection/ObjectVisitor.h"

#include <optional>
#include <vector>

namespace Model::Operations {

using Base::Group;
using Base::LightingFixture;
using Base::Object;
using Base::Static;
namespace TypeValue = Base::TypeValue;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

// Accessories pass as well, because they have the same type value; IsAccessory tells them apart by
// the fixture type.
const LightingFixture* AsLamp(const Object& object) {
    return object.GetTypeValue() == TypeValue::LightingFixture ? static_cast<const LightingFixture*>(&object)
                                                               : nullptr;
}

bool IsAccessory(const Object& object) {
    return AsLamp(object) && LightingFixture::IsAccessory(AsLamp(object)->GetType());
}

/// With all that the user has set on the old one.
std::unique_ptr<Object> MakeNew(const Object& old, const Object& sample) {
    // The clone comes first, so that identity and state of the old object overwrite those of the
    // sample.
    std::unique_ptr<Object> made = sample.Clone(*old.GetProject());
    made->CopyFrom(old, Object::CopyIdentity | Object::CopyState);
    return made;
}

/// The new one stands last in the list where the old one was.
Object* Swap(Object& old, std::unique_ptr<Object> made) {
    // References are redirected and the list is looked up while the old object still has its
    // owner; after the removal neither could rely on that.
    old.RedirectReferences(*made);
    const bool isMember = old.GetOwner()->GetTypeValue() == TypeValue::Group;
    Base::DocumentNodeList<Object>& list =
        isMember ? static_cast<Group*>(old.GetOwner())->members : old.GetProject()->objects;
    list.RemoveAt(list.IndexOf(&old));
    return list.Append(std::move(made));
}

/// Of the same kind, so it can stand there as the old one did, in all scenes.
Object* ReplaceAlike(Object& old, std::unique_ptr<Object> made) {
    // Without this flag there are no states by scene to carry over, and the clone goes straight to
    // Swap.
    if (old.includeInScenes.Get()) {
        made->includeInScenes.Store(true);
        for (const Base::Scene* const scene : old.GetProject()->scenes)
            made->sceneStates.Set(*scene, old.GetHidden(scene), old.GetTransformation(scene), false);
    }
    return Swap(old, std::move(made));
}

// The sample may also be a lighting shape. Then lamp is null, and a single mounted accessory is
// enough to refuse.
Object* ReplaceLamp(LightingFixture& old, const Object& sample) {
    const LightingFixture* const lamp = AsLamp(sample);
    const auto canTake = [lamp](const LightingFixture* accessory) {
        return !accessory || (lamp && lamp->FindMount(accessory->GetType()));
    };
    // Both mounts are checked before anything is made or moved, so a refusal leaves the old lamp
    // as it was.
    if (IsAccessory(old) || !canTake(old.frontMount.Get()) || !canTake(old.yoke.Get()))
        return nullptr;
    std::unique_ptr<Object> made = MakeNew(old, sample);
    // FindMount can be dereferenced here, since canTake found the same mounts on the sample. With
    // a lighting shape both mounts are empty, so the cast to a lamp isn't reached.
    for (auto* const mount : {&old.frontMount, &old.yoke}) {
        if (mount->Get())
            mount->MoveTo(*static_cast<LightingFixture&>(*made).FindMount((*mount)->GetType()));
    }
    return ReplaceAlike(old, std::move(made));
}

// The host stays; what is exchanged is the accessory in the mount for the type of the sample. An
// empty mount isn't filled.
Object* ReplaceAccessory(LightingFixture& host, const LightingFixture& sample) {
    auto* const mount = host.FindMount(sample.GetType());
    if (!mount || !mount->Get())
        return nullptr;
    std::unique_ptr<Object> made = MakeNew(*mount->Get(), sample);
    (*mount)->RedirectReferences(*made);
    (*mount)->host.Set(nullptr, true);
    // A pointer to the base class doesn't convert to one of the derived class by itself, so
    // ownership is released and taken up again.
    mount->Set(std::unique_ptr<LightingFixture>(static_cast<LightingFixture*>(made.release())), true);
    return mount->Get();
}

/// The text from the drawing that says what a part of it is.
struct Drawn {
    Extent bounds;
    Vector3f origin; ///< Of the bounds.
    Core::Types::String name;
};

// Only for groups and statics: whatever isn't a group is cast to Static unchecked. The bounds of a
// group need no origin, those of a static's body are moved by its translation.
Drawn Describe(const Object& object) {
    if (object.GetTypeValue() == TypeValue::Group) {
        const auto& group = static_cast<const Group&>(object);
        return {group.GetMembersBounds(), {}, group.drawingName.Get()};
    }
    const auto& item = static_cast<const Static&>(object);
    return {item.body->GetBounds({}), item.GetTransformation().GetTranslation(), item.drawingName.Get()};
}

/// Lamps and motion fixtures hang from where the drawn one ended, everything else goes into its middle.
Object* ReplaceDrawn(Object& old, const Object& sample) {
    // For example, with drawn bounds from 2 to 6 in y, a sample goes to y = 4. A lamp whose own
    // bounds end at 0.5 goes to 6 - 0.5 = 5.5, so that its top is at 6 again.
    const Drawn drawn = Describe(old);
    Vector3f place = (drawn.bounds.minimum + drawn.bounds.maximum) * 0.5f;
    if (AsLamp(sample) || sample.GetTypeValue() == TypeValue::MotionFixture)
        place.y = drawn.bounds.maximum.y - sample.GetBounds({}).maximum.y;
    std::unique_ptr<Object> made = MakeNew(old, sample);
    if (AsLamp(sample))
        static_cast<LightingFixture&>(*made).identityText.Set(drawn.name, false);
    // Only the turn of the old object is kept. Its scale belongs to the drawn shape, and its
    // translation gives way to the computed place.
    made->SetTransformation(old.GetTransformation().RemoveScale().WithoutTranslation() *
                                Matrix4f::CreateTranslation(place + drawn.origin),
                            false);
    return Swap(old, std::move(made));
}

/// Null when the sample doesn't fit there.
Object* Replace(Object& old, const Object& sample) {
    const uint32_t type = sample.GetTypeValue();
    const bool isSource = type == TypeValue::LightingFixture || type == TypeValue::LightingShape;
    switch (old.GetTypeValue()) {
    case TypeValue::LightingFixture:
        // An accessory doesn't take the place of the lamp itself but of what is mounted on it.
        if (IsAccessory(sample))
            return ReplaceAccessory(static_cast<LightingFixture&>(old),
                                    static_cast<const LightingFixture&>(sample));
        return isSource ? ReplaceLamp(static_cast<LightingFixture&>(old), sample) : nullptr;
    case TypeValue::LightingShape:
        return isSource && !IsAccessory(sample) ? ReplaceAlike(old, MakeNew(old, sample)) : nullptr;
    case TypeValue::Truss:
        return type == TypeValue::Truss ? ReplaceAlike(old, MakeNew(old, sample)) : nullptr;
    case TypeValue::Static:
    case TypeValue::Group:
        return IsAccessory(sample) ? nullptr : ReplaceDrawn(old, sample);
    default:
        return nullptr;
    }
}

void ReplaceAll(Base::Project& project, Base::FilterMode filterMode, const ReplaceOperation::Choose& choose,
                bool selectsNew) {
    const Base::DocumentWriteTransactionLock transaction(&project);
    std::vector<Object*> objects; // The new ones aren't among them.
    // Replacing changes the lists that the visitor walks through, so the visit has to be over
    // before the first replacement.
    Base::Selection::ObjectVisitor([&objects](Object& object) { objects.push_back(&object); }, filterMode)
        .VisitProject(project);
    for (Object* const old : objects) {
        const Object* const sample = old->IsAttached() ? choose(*old) : nullptr; // Its group may be replaced.
        // Read before Replace, which takes the old object out of its list.
        const bool wasSelected = old->selected.Get();
        Object* const made = sample ? Replace(*old, *sample) : nullptr;
        if (!made)
            continue;
        // True when an accessory was exchanged on a lamp: the lamp is still there, so its
        // selection has to be taken away explicitly.
        if (made->GetHost() == old)
            old->SetSelected(transaction, false, true);
        made->SetSelected(transaction, selectsNew || wasSelected, true);
    }
}

} // namespace

// The same sample is offered for each object; where it doesn't fit, Replace returns null and the
// object stays.
void ReplaceOperation::Run(Base::Project& project, const Object& sample) {
    ReplaceAll(
        project, Base::FilterMode::Highlighted, [&sample](const Object&) { return &sample; }, true);
}

void ReplaceOperation::Run(Base::Project& project, const Choose& choose) {
    ReplaceAll(project, Base::FilterMode::All, choose, false);
}

} // namespace Model::Operations
