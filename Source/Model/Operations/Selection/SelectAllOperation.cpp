/*
 * Selects what shares a key with the selection. A key is an address, a type identity or a text,
 * and GetRule picks the two functions that produce keys: one for the selected objects, one for the
 * candidates. The constructor of Search does all the work in two passes: the first collects the
 * keys of the selected objects in a set, the second selects objects with a key in that set and
 * brings groups in line with their members. Indices builds the costlier lookups on first use and
 * keeps them until the search ends.
 */
#include "Model/Operations/Selection/SelectAllOperation.h"

#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Measure.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Base/Selection/SetVisitor.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Operations/Selection/ModelIndex.h"
#include "Model/Operations/Selection/TrussChains.h"
#include "Model/Operations/Selection/TrussIndex.h"

#include <cmath>
#include <optional>
#include <unordered_set>
#include <variant>
#include <vector>

namespace Model::Operations {

using Base::Object;
using Base::Truss;
using Core::Types::String;
using Core::Types::Uuid;

namespace {

/// What two objects may share: a node or a mesh, the identity of a type, or a text.
using Key = std::variant<const void*, Uuid, String>;
using Keys = std::vector<Key>;

// Visiting with the hasher itself picks the overload for what the key holds. Variants are equal
// only if they hold the same alternative, so a pointer and a text with the same hash stay
// different keys.
struct KeyHash {
    size_t operator()(const Key& key) const { return std::visit(*this, key); }
    size_t operator()(const void* pointer) const { return std::hash<const void*>()(pointer); }
    size_t operator()(const String& text) const { return std::hash<String>()(text); }
    size_t operator()(const Uuid& identity) const {
        uint32_t hash = 0;
        identity.UpdateHash(hash);
        return hash;
    }
};

/// What some keys are found by. The trusses are looked at when the first object needs them.
class Indices {
public:
    Indices(Base::Project& project, const ObjectFilter& filter) : project_(project), filter_(filter) {}

    const TrussIndex& GetTrusses() {
        if (!trusses_)
            trusses_.emplace(project_);
        return *trusses_;
    }

    // Only trusses that pass the filter are handed on, so a rejected one can't link two others
    // into a chain.
    const TrussChains& GetChains() {
        if (chains_)
            return *chains_;
        std::vector<const Truss*> trusses;
        Base::Selection::ObjectVisitor([&](Object& object) {
            if (object.GetKind() == Object::Kind::Truss && filter_(object))
                trusses.push_back(static_cast<const Truss*>(&object));
        }).VisitProject(project_);
        return chains_.emplace(trusses);
    }

    // Filled in the first pass by GetSelectedModel and searched in the second by GetEqualModel.
    ModelIndex selectedModels;

private:
    Base::Project& project_;
    const ObjectFilter& filter_;
    std::optional<TrussIndex> trusses_;
    std::optional<TrussChains> chains_;
};

/// Adds the keys of an object.
using GetKeys = void (*)(Indices& indices, const Object& object, Keys& keys);

// The pointer becomes a DocumentNode pointer before its type is dropped. Keys compare bare
// addresses, so a node has to arrive through the same base class in both passes. Null gives no
// key; otherwise all objects without a layer would match one another.
void AddNode(const Base::DocumentNode* node, Keys& keys) {
    if (node)
        keys.emplace_back(static_cast<const void*>(node));
}

// An empty text gives no key, or objects that lack the text would count as alike.
void AddText(const String& text, Keys& keys) {
    if (!text.IsNullOrEmpty())
        keys.emplace_back(text);
}

void GetLayer(Indices&, const Object& object, Keys& keys) {
    AddNode(object.layer.Get(), keys);
}

// A text of the object's own wins. Without one, the truss it hangs on gives up to two keys, its
// address and its location text. So a lamp without a text on a truss at "LX1" matches its
// neighbours on that truss and also a lamp that says "LX1" itself. The test for empty keys relies
// on VisitObject clearing the list before each call.
void GetLocation(Indices& indices, const Object& object, Keys& keys) {
    if (!object.IsFoundByLocation())
        return;
    AddText(object.GetLocation(), keys);
    if (!keys.empty())
        return;
    if (const Truss* const truss = indices.GetTrusses().FindTrussFor(object)) {
        AddNode(truss, keys);
        AddText(truss->location.Get(), keys);
    }
}

// Points into the stored model, so objects that use the same stored model give the same address.
// Null for other kinds and for scenery without a mesh.
const Base::BodyModel* GetMesh(const Object& object) {
    if (object.GetKind() != Object::Kind::Static)
        return nullptr;
    const Base::StoredBodyModel* const mesh =
        static_cast<const Base::Static&>(object).body->model.Get().Get();
    return mesh ? &mesh->GetModel() : nullptr;
}

void GetSelectedModel(Indices& indices, const Object& object, Keys& keys) {
    if (const Base::BodyModel* const mesh = GetMesh(object)) {
        indices.selectedModels.Add(*mesh);
        keys.emplace_back(static_cast<const void*>(mesh));
    }
}

// Find returns one of the meshes that GetSelectedModel has added, and the address of that mesh is
// already among the shared keys, so a hit here is a match in VisitObject. Selected objects are
// skipped before the costly comparison, as this rule doesn't renew them.
void GetEqualModel(Indices& indices, const Object& object, Keys& keys) {
    constexpr float Millimetre = 0.001f;
    const Base::BodyModel* const mesh = object.IsSelected() ? nullptr : GetMesh(object);
    if (!mesh)
        return;
    // The meshes are compared in drawing units, so the millimetre is converted: at a scale of
    // 0.001 the tolerance is 1 unit, at a scale of 1 it is 0.001. The absolute value keeps it
    // positive for a negative scale.
    const float unit = Base::Body::GetScale(static_cast<const Base::Static&>(object).drawingUnit.Get());
    if (const Base::BodyModel* const equal = indices.selectedModels.Find(*mesh, Millimetre / std::abs(unit)))
        keys.emplace_back(static_cast<const void*>(equal));
}

// In lower case, so that names match whatever their case.
void GetDrawingBlockName(Indices&, const Object& object, Keys& keys) {
    AddText(object.GetDrawingBlockName().ToLower(), keys);
}

void GetMotionFixtureItself(Indices&, const Object& object, Keys& keys) {
    if (object.GetTypeValue() == Base::TypeValue::MotionFixture)
        AddNode(&object, keys);
}

// Gives the address that GetMotionFixtureItself has stored for a selected motion fixture.
void GetMotionFixture(Indices&, const Object& object, Keys& keys) {
    AddNode(object.FindMotionFixture(), keys);
}

void GetChain(Indices& indices, const Object& object, Keys& keys) {
    if (object.GetKind() == Object::Kind::Truss)
        AddNode(indices.GetChains().Find(static_cast<const Truss&>(object)), keys);
}

void GetTrussItself(Indices&, const Object& object, Keys& keys) {
    if (object.GetKind() == Object::Kind::Truss)
        AddNode(&object, keys);
}

// The first pass stores the selected trusses themselves, and a lamp matches by the truss it hangs
// on. Lamps that are selected already give no key and stay as they are.
void GetTrussOfLamp(Indices& indices, const Object& object, Keys& keys) {
    if (object.GetTypeValue() == Base::TypeValue::LightingFixture && !object.IsSelected())
        AddNode(indices.GetTrusses().FindTrussFor(object), keys);
}

// A nil identity means no type and must not become a key that unrelated objects share.
void GetFixtureType(Indices&, const Object& object, Keys& keys) {
    const Uuid type = object.GetTypeIdentifier();
    if (!type.IsNil())
        keys.emplace_back(type);
}

// The entries of a group refer to the fixture, and the owner of an entry becomes the key. A
// fixture with entries in two groups gets two keys, and one of them is enough for a match.
void GetFixtureGroups(Indices&, const Object& object, Keys& keys) {
    object.ForEachReferrer([&keys](const Base::DocumentNode& referrer, uint32_t propertyId) {
        if (propertyId == Base::FixtureGroup::FixtureEntry::FixtureId)
            AddNode(referrer.GetOwner(), keys);
    });
}

void GetCableType(Indices&, const Object& object, Keys& keys) {
    if (object.GetKind() != Object::Kind::Measure)
        return;
    const auto& measure = static_cast<const Base::Measure&>(object);
    if (measure.measureType == Base::Measure::MeasureType::Cable)
        AddText(measure.cableType.Get(), keys);
}

struct Rule {
    GetKeys ofSelected;
    GetKeys ofAny;
    /// What is selected already moves to the end of the order of selection.
    bool renews;
};

Rule GetRule(SelectAllOperation::By property) {
    using By = SelectAllOperation::By;
    switch (property) {
    case By::Layer:
        return {GetLayer, GetLayer, true};
    case By::Location:
        return {GetLocation, GetLocation, true};
    case By::Model:
        return {GetSelectedModel, GetEqualModel, false};
    case By::DrawingBlockName:
        return {GetDrawingBlockName, GetDrawingBlockName, false};
    case By::MotionFixture:
        return {GetMotionFixtureItself, GetMotionFixture, true};
    case By::ConnectedTruss:
        return {GetChain, GetChain, false};
    case By::Truss:
        return {GetTrussItself, GetTrussOfLamp, false};
    case By::FixtureType:
        return {GetFixtureType, GetFixtureType, true};
    case By::FixtureGroup:
        return {GetFixtureGroups, GetFixtureGroups, true};
    case By::CableType:
        return {GetCableType, GetCableType, true};
    }
    // Reached only by a value outside the enumeration, which is treated like Layer.
    return {GetLayer, GetLayer, true};
}

/// Walks the project twice: through the selected objects for their keys, then through all.
class Search : public Base::ProjectVisitor {
public:
    // The set of shared keys has to be complete before anything is selected, so the passes can't
    // be merged: objects selected on the way would add their own keys and the selection would
    // spread. The members are initialised by the time the body runs, so the visits may use all of
    // them.
    Search(Base::Project& project, const Rule& rule, const ObjectFilter& filter)
        : transaction_(&project), indices_(project, filter), rule_(rule), filter_(filter) {
        scope = Scope::Annotations;
        filterMode = Base::FilterMode::Selected;
        project.Accept(*this);
        isSelecting_ = true;
        filterMode = Base::FilterMode::All;
        project.Accept(*this);
    }

    // The filter is asked in both passes: a rejected object neither gives keys nor gets selected.
    // The first shared key ends the loop, so an object is selected at most once however many keys
    // match.
    void VisitObject(Object& object) override {
        if (!filter_(object))
            return;
        keys_.clear();
        (isSelecting_ ? rule_.ofAny : rule_.ofSelected)(indices_, object, keys_);
        for (Key& key : keys_) {
            if (!isSelecting_) {
                shared_.insert(std::move(key));
            } else if (shared_.contains(key)) {
                Select(object);
                return;
            }
        }
    }

    // Compares the group with its members once the second pass leaves it. With 3 of 3 members
    // selected the group becomes selected, with 0 of 3 it is deselected, and with 1 or 2 it keeps
    // its state. An empty group is passed over, as 0 of 0 would count as whole.
    void LeaveGroup(Base::Group& group) override {
        const uint32_t count = group.members.GetCount();
        if (!isSelecting_ || count == 0)
            return;
        const uint32_t selected = group.GetSelectedMemberCount();
        const bool isWhole = selected == count;
        if ((isWhole && !group.IsSelected()) || (selected == 0 && group.IsSelected()))
            group.SetSelected(transaction_, isWhole, true);
    }

private:
    void Select(Object& object) {
        if (object.IsSelected() && !rule_.renews)
            return;
        // A block of a drawing is selected with all that it holds.
        if (rule_.ofAny == GetDrawingBlockName && object.GetKind() == Object::Kind::Group)
            Base::Selection::SetVisitor(transaction_, true, true).VisitObject(object);
        else
            object.SetSelected(transaction_, true, true);
        // The function pointer tells which property is searched. GetCableType gives keys to
        // measures alone, so the cast below holds for whatever gets here.
        if (rule_.ofAny != GetCableType)
            return;
        for (Base::MeasureHandle* const handle : static_cast<Base::Measure&>(object).handles)
            handle->SetSelected(transaction_, true, false);
    }

    // Declared first, so it is taken before the passes start and released after the other members
    // are gone.
    const Base::DocumentWriteTransactionLock transaction_;
    Indices indices_;
    const Rule rule_;
    const ObjectFilter& filter_;
    std::unordered_set<Key, KeyHash> shared_; ///< By the selected objects.
    Keys keys_;
    bool isSelecting_ = false;
};

} // namespace

// The temporary does its work while it is constructed, and its transaction ends with this
// statement.
void SelectAllOperation::Run(Base::Project& project, By property, const ObjectFilter& filter) {
    Search(project, GetRule(property), filter);
}

} // namespace Model::Operations
