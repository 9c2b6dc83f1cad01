// Asking what lies at a place of a view is to take no longer than drawing it, and to leave nothing behind.
#include "DefaultConfiguration.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Selection/SelectHits.h"
#include "Model/Operations/Placement/GetExtentOperation.h"
#include "UI/Gx/Frame/ViewportRenderer.h"
#include "UI/Gx/ProductRenderer.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/ViewState.h"

#include <benchmark/benchmark.h>

#include <fstream>

using namespace UI::Gx;
using Model::Base::Project;
using Model::Base::Static;

namespace {

/// Boxes of 100 sizes.
class Venue : ProductRenderer {
public:
    // The privately inherited renderer is built before the members, which need it for the viewport
    // and the target.
    explicit Venue(int count = 10000) {
        std::vector<Model::Base::StoredBodyModel::Mesh> meshes;
        for (int i = 0; i < 100; ++i) {
            // The sides run from 0.3 to 0.795. As the boxes stand one unit apart, none touches its
            // neighbour.
            const float side = 0.3f + 0.005f * static_cast<float>(i);
            Model::Base::BodyModelBuilder builder;
            builder.AddBox({side, side, side});
            meshes.push_back(builder.Finish());
        }
        for (int i = 0; i < count; ++i) {
            auto box = std::make_unique<Static>(project_.get());
            // Boxes with the same remainder pass the same mesh to the project's store, so 10,000
            // boxes need only 100 different ones.
            box->body->model.Set(
                Model::Base::StoredBodyModel::Share(meshes[i % 100], project_->bodyModelStore.Get()), false);
            // Fills rows of 100 from x = -50 to 49. Box 250 stands at x = 0, z = -48, and 10,000
            // boxes make a full square.
            box->transformation.Store(Matrix4f::CreateTranslation(static_cast<float>(i % 100 - 50), 0,
                                                                  static_cast<float>(i / 100 - 50)));
            project_->objects.AppendWithoutUndo(std::move(box));
        }
    }

    void Draw() { viewport_.Render(target_, view_, camera_); }
    /// A single texel waits for the whole picture.
    void Finish() { renderer->GetAdapter().GetDevice().Finish(); }
    /// All that the picture shows, with the box around it.
    size_t Select() {
        using Model::Operations::GetExtentOperation;
        // Goes the whole way of a selection: picks the objects in the rectangle, replaces the
        // selection with them and measures their extent. The opposite corners are given from the
        // lower right to the upper left and span the whole picture.
        std::vector<Model::Base::Object*> hits;
        for (const auto& item : viewport_.PickObjectIdsInRectangle(view_, camera_, {1279, 719}, {0, 0}).items)
            hits.push_back(item.object);
        SelectHits(*project_, hits, Model::Base::Selection::HitMode::Replace,
                   Model::Base::Selection::HitShape::Wide, view_.view * view_.projection);
        GetExtentOperation extent({}, 0, Model::Base::FilterMode::Selected);
        extent.VisitProject(*project_);
        // Without a valid extent the result is 0, so a selection that failed shows in the counter.
        return extent.GetExtent().valid ? hits.size() : 0;
    }
    // Asks for the middle of the picture, where PickedPoints expects exactly one object.
    size_t Pick() { return viewport_.PickObjectIds(view_, camera_, {640, 360}).items.size(); }

private:
    const DefaultConfiguration configuration_;
    const std::unique_ptr<Project> project_ = Project::Create();
    ViewportRenderer viewport_{*project_, *resources};
    ViewState view_{configuration_, {0, 0, 1280, 720}};
    const CameraViewParameters camera_{.eye = {0, 60, 120}, .fieldOfView = 60};
    const Ref<TextureHandle> target_ = renderer->CreateTexture(
        {.flags = TextureFlags::Target, .format = TextureFormat::Bgra8Srgb, .width = 1280, .height = 720},
        {});
};

void DrawnViews(benchmark::State& state) {
    Venue venue;
    // One picture before the loop keeps the cost of the first one out of the times.
    venue.Draw();
    for ([[maybe_unused]] auto _ : state) {
        venue.Draw();
        // Without waiting here, the loop would time little more than the handing over of commands.
        venue.Finish();
    }
}

void PickedPoints(benchmark::State& state) {
    const auto getResident = [] {
        long pages = 0;
        // The first number is the whole address space, the second the resident pages. Reading both
        // into the same variable keeps the second.
        std::ifstream("/proc/self/statm") >> pages >> pages;
        // Counts pages of 4 KiB, so 25,600 of them are 100 MiB.
        return static_cast<double>(pages) * 4 / 1024;
    };
    Venue venue;
    double early = 0;
    int count = 0;
    for ([[maybe_unused]] auto _ : state) {
        if (venue.Pick() != 1)
            state.SkipWithError("Nothing was found.");
        // By the hundredth pick, what is made only once should be there. Growth from here to the
        // end points to something kept by each pick.
        if (++count == 100)
            early = getResident();
    }
    state.counters["MiB_after_100"] = early;
    state.counters["MiB_at_the_end"] = getResident();
}

/// At most 2.3 times as long for twice as many objects.
void SelectedRectangles(benchmark::State& state) {
    Venue venue(static_cast<int>(state.range()));
    venue.Draw();
    size_t count = 0;
    for ([[maybe_unused]] auto _ : state)
        count = venue.Select();
    // Shown beside the time, as the times for two sizes can only be compared if the number found
    // grows with them.
    state.counters["selected"] = static_cast<double>(count);
}

} // namespace

// Real time counts for all three, since waiting for the GPU takes hardly any processor time.
BENCHMARK(DrawnViews)->Iterations(30)->UseRealTime()->Unit(benchmark::kMillisecond);
// The fixed count has to stay above 100, or the early memory reading would remain 0.
BENCHMARK(PickedPoints)->Iterations(1000)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(SelectedRectangles)->Arg(5000)->Arg(10000)->UseRealTime()->Unit(benchmark::kMillisecond);
