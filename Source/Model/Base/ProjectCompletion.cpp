/*
 * Finishes a project whose items have been read. Complete sends a visitor through it that turns
 * stored identities into references, and then lets objects of older versions take their scene
 * records from the context. The other two functions work on the universes: one gives each filter
 * set a layer for each universe, the other hands free numbers to universes that have none.
 */
#include "Model/Base/ProjectCompletion.h"

#include "Model/Base/Annotation.h"
#include "Model/Base/Material.h"
#include "Model/Base/Project.h"
#include "Model/Base/ProjectDeserializationContext.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/Selection/ObjectVisitor.h"

#include <algorithm>
#include <set>
#include <utility>
#include <vector>

namespace Model::Base {

using Core::Types::Uuid;

namespace {

/// Before, scenes kept how the objects look in them.
constexpr uint32_t FirstVersionWithStatesOfObjects = 2024000004;

/// Looks up what was stored as an identity, and forgets it when nothing has it. Materials look for their live
/// stream once more.
class ReferenceResolver : public ProjectVisitor {
public:
    explicit ReferenceResolver(const ProjectDeserializationContext& context) : context_(context) {}

    void VisitObject(Object& object) override {
        // The identity is cleared before the lookup, so it is gone even when nothing is found and
        // the object then keeps its motion fixture as it is.
        const Uuid identity = std::exchange(object.pendingMotionFixture, {});
        if (identity.IsNil())
            return;
        const auto found = context_.motionFixtures.find(identity);
        if (found != context_.motionFixtures.end())
            object.motionFixture.Set(static_cast<Object*>(found->second), false);
    }

    /// In the current scene, which is known only now.
    void VisitAnnotation(Annotation& annotation) override {
        annotation.FollowObject();
        VisitObject(annotation);
    }

    void VisitMaterial(Material& material) override { material.videoBroker.Connect(); }

private:
    const ProjectDeserializationContext& context_;
};

} // namespace

void ProjectCompletion::Complete(const ProjectDeserializationContext& context, Project& project) {
    ReferenceResolver resolver(context);
    project.Accept(resolver);
    // Version 2024000003 still takes the records, 2024000004 no longer does.
    if (context.version < FirstVersionWithStatesOfObjects) {
        Selection::ObjectVisitor([&context](Object& object) {
            object.TakeSceneRecords(context);
        }).VisitProject(project);
    }
}

void ProjectCompletion::AddUniversesToFilterSets(Project& project) {
    for (const DmxUniverse* const universe : project.universes) {
        for (FilterSet* const set : project.filterSets)
            set->AddLayer(*universe, false);
    }
}

// All numbers in use are collected before the first free one is given out, so a later universe
// can't turn out to own it already. With 1 and 3 taken and "B10" and "B2" without a number, the
// natural order puts "B2" first: it gets 2, and "B10" gets 4.
void ProjectCompletion::NumberUniverses(Project& project) {
    std::set<uint32_t> numbers;
    std::vector<DmxUniverse*> others;
    for (DmxUniverse* const universe : project.universes) {
        // 0 means that the universe has no number yet.
        if (const uint32_t number = universe->patchBase.Get())
            numbers.insert(number);
        else
            others.push_back(universe);
    }
    // Stable, so universes with equal names are numbered in the project's order.
    std::stable_sort(others.begin(), others.end(), [](const DmxUniverse* a, const DmxUniverse* b) {
        return a->name.Get().CompareNatural(b->name.Get()) < 0;
    });
    uint32_t number = 1;
    for (DmxUniverse* const universe : others) {
        // The number only grows, so those given out here needn't be added to the set.
        while (numbers.contains(number))
            ++number;
        universe->patchBase.Set(number++, false);
    }
}

} // namespace Model::Base
