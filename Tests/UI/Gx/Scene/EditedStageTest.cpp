/*
 * Draws a stage again and again while a second thread edits its project, to bring out races
 * between the two. Edit makes one random change within a write transaction, and the test's own
 * thread moves the lamps under a read lock and then draws. The test body compares no pictures, so
 * trouble shows as a crash, a hang or a failure reported from below.
 */
#include "Core/Concurrency/WorkerPool.h"
#include "DemoProject/DemoProjects.h"
#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Document/DocumentWriteTransactionLock.h"
#include "UI/Gx/StageFixture.h"

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <random>
#include <thread>

using namespace UI::Gx;
using Model::Base::Object;

namespace {

/// Changes the project on a thread of its own: objects of every class come, go and are hidden.
class GxEditedStage : public StageFixture {
protected:
    GxEditedStage() {
        Core::Concurrency::StartWorkers();
        camera = {.eye = {0, 5, 20}, .target = {}, .ambientStrength = 100, .ambientColor = {1, 1, 1}};
        collection_->objects.ForEach([&](Object& object) {
            // A trial copy, dropped at once: objects that give no copy are left out, as Edit uses
            // the result of Clone without asking.
            if (object.Clone(*builder.project))
                samples_.push_back(&object);
        });
        scene_ = &builder.AddNamed(builder.project->scenes, U"Scene");
    }
    ~GxEditedStage() override { Core::Concurrency::StopWorkers(); }

    void Edit(uint32_t step) {
        Model::Base::Project& project = *builder.project;
        auto& objects = project.objects;
        // Held until the end of the step, so that readers who take the lock see the project before
        // or after the whole step.
        const Model::Base::DocumentWriteTransactionLock transaction(&project);
        std::unique_ptr<Object> copy = samples_[Choose(samples_.size())]->Clone(project);
        copy->SetTransformation(Matrix4f::CreateTranslation(static_cast<float>(Choose(9)) - 4, 0, 0), false);
        objects.Insert(Choose(objects.GetCount() + 1), std::move(copy), true);
        // The insertion above guarantees at least one object, which Choose needs.
        objects.At(Choose(objects.GetCount()))->SetHidden(step % 3 == 0, true);
        project.currentScene.Set(step % 5 == 0 ? scene_ : nullptr, false);
        while (objects.GetCount() > 20)
            objects.RemoveAt(Choose(objects.GetCount()));
        if (step % 8 == 0)
            project.GetUndo().Undo();
        // Keeps the history from growing without end in long runs.
        if (step % 100 == 0)
            project.GetUndo().Clear();
    }

private:
    // From 0 to count - 1. The count must not be 0, as it is a divisor.
    uint32_t Choose(size_t count) { return static_cast<uint32_t>(random_() % count); }

    const std::unique_ptr<Model::Base::Project> collection_ =
        DemoProjects::CreateCollection(DemoProjects::GetRows());
    std::vector<const Object*> samples_;
    Model::Base::Scene* scene_ = nullptr;
    // The fixed seed repeats the same choices in each run, though not their timing against the
    // frames.
    std::mt19937 random_{1};
};

} // namespace

TEST_F(GxEditedStage, IsDrawnMeanwhile) {
    const char* const wanted = std::getenv("ROUNDS"); // For long runs by hand: seconds.
    const std::chrono::seconds time(wanted ? std::atoi(wanted) : 1);
    Draw(); // Its programs are ready before the time begins.
    std::atomic<bool> isOver = false;
    std::thread editor([&] {
        for (uint32_t step = 1; !isOver; ++step)
            Edit(step);
    });
    const auto end = std::chrono::steady_clock::now() + time;
    for (uint32_t frame = 0; std::chrono::steady_clock::now() < end; ++frame) {
        view.style = frame % 3 == 0 ? RenderStyle::Wireframe : RenderStyle::Live;
        { // Nobody edits a lamp while it moves.
            // The lock ends before Draw, so an edit can come between the movement and the picture.
            const Model::Base::DocumentReadLock lock(builder.project.get());
            manager.Run(20);
        }
        Draw();
    }
    // The editor refers to local variables, so it has to be stopped and joined before they go.
    isOver = true;
    editor.join();
}
