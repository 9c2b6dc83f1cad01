#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/TestWall.h"

#include <benchmark/benchmark.h>

namespace Model::Base {
namespace {

/// 10,000 objects with a surface, of which 100 have a copy of one material.
std::unique_ptr<Project> CreateProject() {
    std::unique_ptr<Project> project = Project::Create();
    const Material shared(project.get());
    for (int i = 0; i < 10000; ++i) {
        auto wall = std::make_unique<TestWall>(project.get());
        wall->surface.material.Set(shared.Clone(project.get(), i % 100 != 0), false);
        project->objects.AppendWithoutUndo(std::move(wall));
    }
    return project;
}

/// What the next one is measured by.
void RunAVisitorThatDoesNothing(benchmark::State& state) {
    const std::unique_ptr<Project> project = CreateProject();
    ProjectVisitor visitor;
    for (auto _ : state)
        project->Accept(visitor);
}
BENCHMARK(RunAVisitorThatDoesNothing);

/// At most 3 times the visitor.
void ChangeASharedMaterial(benchmark::State& state) {
    const std::unique_ptr<Project> project = CreateProject();
    Material& material = *static_cast<TestWall*>(project->objects.At(0))->surface.material.Get();
    float value = 0;
    for (auto _ : state) {
        material.roughness.Set(++value, true);
        state.PauseTiming();
        project->GetUndo().Clear();
        state.ResumeTiming();
    }
}
BENCHMARK(ChangeASharedMaterial);

} // namespace
} // namespace Model::Base
