/*
 * Finishes a project once its parts have been read, when items can find each other whatever their
 * order in the file. `Complete` first joins riders with their motion fixtures, then visits the
 * objects and the cameras of the views, and at last lets plots resolve their references. The other
 * two methods fill in what older versions didn't store, while the universes are being read.
 */
#include "Model/Base/Project/ProjectCompletion.h"

#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Scenery/Annotation.h"
#include "Model/Base/Scenery/SceneState.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Plots/Plot.h"

#include <algorithm>
#include <set>
#include <utility>
#include <vector>

namespace Model::Base {

namespace {

/// One that doesn't exist is forgotten.
void FindMotionFixture(const ProjectDeserializationContext& context, Object& rider) {
    // The exchange empties the pending identity, whether or not a fixture is found for it.
    const auto found = context.motionFixtures.find(std::exchange(rider.pendingMotionFixture, {}));
    if (found != context.motionFixtures.end())
        rider.motionFixture.Set(static_cast<Object*>(found->second), false);
}

/// The current scene is stored last, so that nothing could heed it before.
void EnterCurrentScene(const ProjectDeserializationContext& context, Object& object) {
    if (object.GetKind() == Object::Kind::Annotation)
        static_cast<Annotation&>(object).FollowObject();
    if (context.version < SceneState::FirstVersion)
        object.sceneStates.TakeRecords(context);
}

} // namespace

void ProjectCompletion::Complete(const ProjectDeserializationContext& context, Project& project) {
    for (const DocumentNodePointer& rider : context.riders) {
        // An entry can be null by now. The cast relies on riders being objects.
        if (rider)
            FindMotionFixture(context, static_cast<Object&>(*rider.Get()));
    }
    Selection::ObjectVisitor visitor([&context](Object& object) { EnterCurrentScene(context, object); });
    const auto visit = [&visitor](Object& object) {
        if (object.GetIncludeInScenes()) // If not, then nothing inside does.
            visitor.VisitObject(object);
    };
    for (Object* const object : project.objects)
        visit(*object);
    for (SimulatorView* const view : project.views)
        visit(*view->camera.Get());
    // A plot that misses something causes a warning, and the project still loads.
    for (Plots::Plot* const plot : project.plots) {
        if (!plot->ResolveReferences(context))
            Core::Log(Core::LogLevel::Warning, U"Model::Base::ProjectCompletion::Complete",
                      Core::Types::Format(U"Something is missing on plot '{0}'.", plot->name.Get()));
    }
}

void ProjectCompletion::AddUniversesToFilterSets(Project& project) {
    for (const DmxUniverse* const universe : project.universes) {
        for (FilterSet* const set : project.filterSets)
            set->AddLayer(*universe, false);
    }
}

// If 1 and 3 are taken, "B 2" gets 2 and "B 10" gets 4, because names are compared naturally.
// Numbers that are already set stay as they are, even when two universes share one.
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
    // Being stable, the sort leaves universes of equal names in the order of the list.
    std::ranges::stable_sort(others, [](const DmxUniverse* a, const DmxUniverse* b) {
        return a->name.Get().CompareNatural(b->name.Get()) < 0;
    });
    uint32_t number = 1;
    for (DmxUniverse* const universe : others) {
        while (numbers.contains(number))
            ++number;
        // The increment keeps the next universe from getting the same number, as `numbers` isn't
        // updated.
        universe->patchBase.Set(number++, false);
    }
}

} // namespace Model::Base
