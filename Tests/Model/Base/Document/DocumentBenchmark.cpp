#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/TestObject.h"

#include <benchmark/benchmark.h>

#include <memory>
#include <mutex>

namespace Model::Base {
namespace {

/// What the next one is measured by.
void LockAndUnlockAMutex(benchmark::State& state) {
    std::recursive_mutex mutex;
    for (auto _ : state) {
        mutex.lock();
        benchmark::ClobberMemory();
        mutex.unlock();
    }
}
BENCHMARK(LockAndUnlockAMutex);

/// With undo, inside an open transaction, on an object in a group in a project: at most 20 times the mutex.
void SetAFloat(benchmark::State& state) {
    const std::unique_ptr<Project> project = Project::Create();
    auto& group = static_cast<Group&>(*project->objects.Append(std::make_unique<Group>(project.get())));
    struct SizedObject : Object {
        explicit SizedObject(Project* project) : Object(Kind::Static, OnPlots::Movable, project, 0x7B0000) {}
        DocumentProperty<float> size{this, 0x7B0001, 1};
    };
    auto& object =
        static_cast<SizedObject&>(*group.members.Append(std::make_unique<SizedObject>(project.get())));
    float value = 0;
    project->BeginWriteTransaction();
    for (auto _ : state) {
        object.size.Set(++value, true);
        if (value == 1000) { // A large selection.
            project->EndWriteTransaction();
            project->GetUndo().Clear();
            project->BeginWriteTransaction();
            value = 0;
        }
    }
    project->EndWriteTransaction();
}
BENCHMARK(SetAFloat);

/// From the front, with undo, until the history lets go of them: the time must grow with the number only.
void RemoveAndDestroyNodes(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        const std::unique_ptr<Project> project = Project::Create();
        Layer* const layer = project->layers.Append(std::make_unique<Layer>(project.get()));
        for (int64_t i = 0; i < state.range(0); ++i) {
            Object* const object =
                project->objects.AppendWithoutUndo(std::make_unique<TestObject>(project.get()));
            object->layer.Set(layer, false);
        }
        state.ResumeTiming();
        {
            const DocumentWriteTransactionLock transaction(project.get());
            while (!project->objects.IsEmpty())
                project->objects.RemoveAt(0);
        }
        project->GetUndo().Clear();
    }
}
BENCHMARK(RemoveAndDestroyNodes)->Arg(50000)->Arg(100000)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Model::Base
