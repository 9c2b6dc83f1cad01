/*
 * Lists selected or highlighted objects as plain pointers into the project. Selection lists run
 * through one collector and are then sorted by selection stamp; the lists of fixtures and
 * patchables are drawn from that result and so keep its order. The highlighted ones bypass both
 * and come as the visitor meets them.
 */
#include "Model/Operations/Selection/GetSelectionOperation.h"

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Visitor.h"
#include "Model/Base/Selection/ObjectVisitor.h"

#include <algorithm>

namespace Model::Operations {

using Base::Fixture;
using Base::Object;
using Base::UniversePatchable;

namespace {

class Collector : public Base::Visitor {
public:
    explicit Collector(bool groupsStandForMembers)
        : Visitor(Base::FilterMode::Selected), groupsStandForMembers_(groupsStandForMembers) {}

    std::vector<Object*> objects;

protected:
    void Visit(Object& object) override {
        // The depth counts selected groups around the object, so a selected group is itself listed
        // while what lies inside is dropped. A selected member of an unselected group still
        // counts.
        if (!object.IsLabelOrHandle() && !(groupsStandForMembers_ && GetSelectedGroupDepth() > 0))
            objects.push_back(&object);
    }

private:
    const bool groupsStandForMembers_;
};

std::vector<Object*> Collect(Base::Project& project, bool groupsStandForMembers) {
    Collector collector(groupsStandForMembers);
    collector.VisitProject(project);
    // Stable, so objects with the same stamp stay in the order of the visit.
    std::ranges::stable_sort(collector.objects, [](const Object* a, const Object* b) {
        return a->selectionStamp < b->selectionStamp;
    });
    // A member of a local object isn't moved implicitly on return; without std::move the list
    // would be copied.
    return std::move(collector.objects);
}

} // namespace

std::vector<Object*> GetSelectionOperation::GetObjects(Base::Project& project) {
    return Collect(project, false);
}

std::vector<Object*> GetSelectionOperation::GetUnits(Base::Project& project) {
    return Collect(project, true);
}

std::vector<Fixture*> GetSelectionOperation::GetFixtures(Base::Project& project) {
    std::vector<Fixture*> fixtures;
    for (Object* const object : GetObjects(project)) {
        if (object->GetKind() == Object::Kind::Fixture)
            fixtures.push_back(static_cast<Fixture*>(object));
    }
    return fixtures;
}

std::vector<UniversePatchable*> GetSelectionOperation::GetPatchables(Base::Project& project,
                                                                     Controllers controllers) {
    std::vector<UniversePatchable*> patchables;
    for (Object* const object : GetObjects(project)) {
        // The cast gives null for what isn't patchable, whatever its kind.
        if (auto* const patchable = dynamic_cast<UniversePatchable*>(object))
            patchables.push_back(patchable);
        if (object->GetKind() != Object::Kind::Fixture)
            continue;
        for (Base::FixtureController* const controller : static_cast<Fixture*>(object)->controllers) {
            patchables.push_back(controller);
            // A fixture with three controllers adds one of them with First, and three with All.
            if (controllers == Controllers::First)
                break;
        }
    }
    return patchables;
}

std::vector<Object*> GetSelectionOperation::GetHighlighted(Base::Project& project) {
    std::vector<Object*> objects;
    Base::Selection::ObjectVisitor(
        [&objects](Object& object) {
            if (!object.IsLabelOrHandle())
                objects.push_back(&object);
        },
        Base::FilterMode::Highlighted)
        .VisitProject(project);
    return objects;
}

} // namespace Model::Operations
