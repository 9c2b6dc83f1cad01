/*
 * Measures how the time to clone a whole project grows with the number of objects, by running the
 * same copy for 5000 and 10000 of them.
 */
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/Copies/CloneSelectionOperation.h"
#include "Model/Wizards/Box.h"

#include <benchmark/benchmark.h>

namespace Model::Operations {
namespace {

using namespace Base;

/// Half of the objects ride on motion fixtures that are copied, too. At most 2.3 times as long for twice as
/// many.
void CopyEverything(benchmark::State& state) {
    const std::unique_ptr<Project> project = Project::Create();
    std::vector<Object*> objects;
    for (int64_t i = 0; i < state.range(); ++i) {
        std::unique_ptr<Object> object;
        if (i % 100 == 0)
            object = std::make_unique<MotionFixture>(project.get());
        else
            object = std::make_unique<Wizards::Box>(project.get());
        // Rounds down to the last motion fixture, which is already in the list: 257 / 100 * 100 =
        // 200.
        if (i % 2 == 1)
            object->motionFixture.Set(objects[static_cast<size_t>(i / 100 * 100)], false);
        objects.push_back(project->objects.AppendWithoutUndo(std::move(object)));
    }
    for (auto _ : state) {
        CloneSelectionOperation::Run(objects, *project, {});
        // Taking the copies out again isn't timed; each round starts with the same objects and an
        // empty undo history.
        state.PauseTiming();
        project->GetUndo().Undo();
        project->GetUndo().Clear();
        state.ResumeTiming();
    }
}
BENCHMARK(CopyEverything)->Arg(5000)->Arg(10000)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Model::Operations
