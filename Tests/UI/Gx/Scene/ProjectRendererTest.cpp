/*
 * Draws whole projects through ProjectRenderer and checks that the picture follows the document.
 * GxProject::Draw takes a project through the order of a frame: begin, prepare, grid, then the
 * objects of one phase, and returns the green of each pixel on a black ground. The tests add,
 * remove, restore and change objects between such frames and compare single pixels, lines or whole
 * pictures. One asks only whether each kind of object gets something to be drawn with, and the
 * last draws while another thread edits.
 */
#include "UI/Gx/Scene/ProjectRenderer.h"

#include "DemoProject/DemoProjects.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "UI/Gx/BodyFixture.h"
#include "UI/Support/Primitives/PickResult.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <cmath>
#include <set>
#include <thread>

using namespace UI::Gx;
using Model::Base::FocusPlane;

namespace {

class GxProject : public BodyFixture {
protected:
    GxProject() { view.focusPlanes = FocusPlaneDisplay::Solid; }

    /// The green of the picture.
    std::vector<float> Draw(DrawPhase phase) {
        ProjectRenderer& scene = ProjectRenderer::Get(*project, *resources);
        scene.BeginRealTimeFrame(true);
        const auto target = MakeTarget(TextureFormat::Rgba32F, Side, Side);
        RenderPassDescriptor pass;
        pass.colors[0].texture = target;
        // Black, so that a pixel above 0 means that something was drawn there.
        pass.colors[0].clearColor = {};
        pass.depth.texture = MakeTarget(TextureFormat::Depth32F, Side, Side);
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        // Comes before the encoder is opened, because it gets the command buffer itself and may
        // record work of its own there.
        scene.Prepare(&buffer, {.hasLight = true});
        {
            RenderCommandEncoder encoder(buffer, pass);
            scene.DrawGrid(encoder, view);
            const RenderCommandEncoder::View eye{view.view, view.projection};
            encoder.SetViews({&eye, 1});
            view.phase = phase;
            scene.Draw(encoder, view);
        }
        buffer.Commit();
        std::vector<float> green;
        for (const auto& texel : ReadTexels(*renderer, target))
            green.push_back(texel[1]);
        return green;
    }
};

} // namespace

TEST_F(GxProject, ShowsObjectsAsTheyComeAndGo) {
    // Pixels are stored row by row: this is the middle column of the middle row.
    const size_t middle = Side / 2 * Side + Side / 2;
    view.style = RenderStyle::Wireframe;
    view.direction = Model::Base::ViewDirection::Top;
    LookFrom({0, 10, 0});
    // The renderer is kept for the project and not made anew, so the frames below test how it
    // follows changes.
    EXPECT_EQ(&ProjectRenderer::Get(*project, *resources), &ProjectRenderer::Get(*project, *resources));
    EXPECT_EQ(Draw(DrawPhase::Opaque)[middle], 0);
    auto& plane = static_cast<FocusPlane&>(
        *project->objects.AppendWithoutUndo(std::make_unique<FocusPlane>(project.get())));
    plane.width.Set(3, false);
    EXPECT_GT(Draw(DrawPhase::Opaque)[middle], 0);
    project->objects.RemoveAt(0);
    EXPECT_EQ(Draw(DrawPhase::Opaque)[middle], 0);
    // The plane was appended without undo, so the step that is taken back is its removal.
    project->GetUndo().Undo();
    EXPECT_GT(Draw(DrawPhase::Opaque)[middle], 0);
}

/// What the collection lacks, or the renderer's visitor forgets, would be missing on stage, and nobody is
/// told.
TEST_F(GxProject, DrawsEveryKindOfObject) {
    using Model::Base::Object;
    using Extension = Model::Base::DocumentNodeExtension::Kind;
    const std::unique_ptr<Model::Base::Project> collection =
        DemoProjects::CreateCollection(DemoProjects::GetRows());
    // Without a command buffer nothing is drawn. It is enough that the objects get their
    // extensions, which are looked for below.
    ProjectRenderer::Get(*collection, *resources).Prepare(nullptr, {});
    std::set<Object::Kind> drawn;
    for (const Object* const object : collection->objects) {
        // One of the three will do, as kinds are drawn in different ways.
        const bool isDrawn =
            std::ranges::any_of(std::array{Extension::Body, Extension::PlotSymbol, Extension::Billboard},
                                [object](Extension kind) { return object->FindExtension(kind); });
        EXPECT_TRUE(isDrawn) << "kind " << static_cast<uint32_t>(object->GetKind());
        drawn.insert(object->GetKind());
    }
    // The loop above sees only what the collection holds. This one goes through the kinds that can
    // be read and finds those the collection lacks.
    for (const auto& [kind, reader] : Object::GetReaders())
        EXPECT_TRUE(drawn.contains(kind)) << "kind " << static_cast<uint32_t>(kind);
}

TEST_F(GxProject, DrawsTheGridOfOrthographicViews) {
    view.style = RenderStyle::Wireframe;
    view.direction = Model::Base::ViewDirection::Top;
    view.grid = true;
    LookFrom({0, 10, 0}); // four metres
    const struct {
        float spacing;
        // With 4 metres in view, 0.9 gives lines at 0, 0.9 and 1.8 to both sides, so 5, and 1.5
        // gives 3. A spacing that is 0, tiny or not a number must leave the middle line alone,
        // without an endless loop or a filled picture.
        int lines;
    } cases[] = {{0.9f, 5}, {1.5f, 3}, {100, 1}, {0, 1}, {1e-9f, 1}, {NAN, 1}}; // The middle is always there.
    for (const auto& [spacing, lines] : cases) {
        // The other spacing is so wide that its only line in view runs through the middle, away
        // from the row of pixels that is counted.
        view.gridSpacing = {spacing, 100};
        const std::vector<float> picture = Draw(DrawPhase::Opaque);
        int count = 0;
        // Goes along the first row and counts where lit pixels begin, so a line two pixels wide
        // still counts as one.
        for (uint32_t x = 0; x < Side; ++x)
            count += picture[x] != 0 && (x == 0 || picture[x - 1] == 0);
        EXPECT_EQ(count, lines) << spacing;
    }
}

TEST_F(GxProject, FollowsALampThatBecomesAnother) {
    using Model::Base::LightingFixture;
    const std::unique_ptr<Model::Base::Project> demo = DemoProjects::CreateDemo();
    std::vector<const LightingFixture*> lamps;
    // The visitor collects lamps from the whole project, and the list only points into demo, which
    // has to outlive it.
    Model::Base::Selection::ObjectVisitor([&lamps](Model::Base::Object& object) {
        if (object.GetTypeValue() == Model::Base::TypeValue::LightingFixture)
            lamps.push_back(static_cast<const LightingFixture*>(&object));
    }).VisitProject(*demo);
    const LightingFixture& wash = *lamps.front();
    // A different number of parts means that the renderer can't just move the old ones but has to
    // build others.
    const auto found = std::ranges::find_if(
        lamps, [&wash](const auto* lamp) { return lamp->parts.GetCount() != wash.parts.GetCount(); });
    ASSERT_NE(found, lamps.end());
    const LightingFixture& other = **found;
    view.style = RenderStyle::Wireframe;
    LookFrom({0, 0, 3});
    // Both lamps are drawn alone and at the origin, so that the pictures differ only by the lamp
    // itself. The reference that is returned lasts until the next call, which clears the project.
    const auto drawAlone = [&](const LightingFixture& lamp) -> LightingFixture& {
        project->objects.Clear();
        auto& added =
            static_cast<LightingFixture&>(*project->objects.AppendWithoutUndo(lamp.Clone(*project)));
        added.SetTransformation({}, false);
        return added;
    };
    drawAlone(other);
    const std::vector<float> expected = Draw(DrawPhase::Opaque);
    LightingFixture& lamp = drawAlone(wash);
    // If both looked the same, the comparison at the end would prove nothing.
    ASSERT_NE(Draw(DrawPhase::Opaque), expected);
    // The object stays the same and only its content changes, so no insertion or removal tells the
    // renderer to start again.
    lamp.CopyFrom(other, LightingFixture::CopyContent);
    EXPECT_EQ(Draw(DrawPhase::Opaque), expected);
}

TEST_F(GxProject, DrawsWhileOthersChangeIt) {
    view.style = RenderStyle::Wireframe;
    view.direction = Model::Base::ViewDirection::Top;
    LookFrom({0, 10, 0});
    Model::Base::Scene& scene =
        *project->scenes.AppendWithoutUndo(std::make_unique<Model::Base::Scene>(project.get()));
    std::atomic<bool> isOver = false;
    std::thread editor([&] {
        for (uint32_t step = 0; !isOver; ++step) {
            // Taken anew in each step, so that the drawing thread gets its turn in between.
            const Model::Base::DocumentWriteTransactionLock transaction(project.get());
            // The index goes from 0 to the count, so planes are put in at the front, in the middle
            // and at the end.
            auto& plane = static_cast<FocusPlane&>(*project->objects.Insert(
                step % (project->objects.GetCount() + 1), std::make_unique<FocusPlane>(project.get()), true));
            plane.width.Set(1 + static_cast<float>(step % 7), true);
            project->objects.At(0)->SetHidden(step % 3 == 0, true);
            project->currentScene.Set(step % 5 == 0 ? &scene : nullptr, false);
            // One plane comes with each step, so removing one is enough to stay at 20. There are
            // 21 at this point, and the index is below 20.
            if (project->objects.GetCount() > 20)
                project->objects.RemoveAt(step % 20);
        }
    });
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(1);
    while (std::chrono::steady_clock::now() < end) {
        // Held for the whole frame, so the edits fall between frames and not into them.
        const Model::Base::DocumentReadLock reading(project.get());
        Draw(DrawPhase::Opaque);
    }
    // The thread refers to local variables, among them the scene, so it is joined before they go.
    isOver = true;
    editor.join();
}
