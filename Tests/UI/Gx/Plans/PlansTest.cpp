/*
 * Checks that labels and symbols on plans, as drawn, fill the bounds which the model reports for
 * them. The tests walk the objects of the demo project once for each of three view directions,
 * draw each fitting object alone into a cleared target, read the pixels back and shrink them to
 * the box of those that aren't zero. That box is compared with the bounds of the object, turned
 * from clip space into pixels. The last test draws one label before and after it is moved with its
 * lamp, and compares the two boxes.
 */
#include "DefaultConfiguration.h"
#include "DemoProject/DemoProjects.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/ModelResources.h"
#include "Model/Base/Resources/Services.h"
#include "Model/Base/Scenery/Symbol.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Plans/AnnotationRenderer.h"
#include "UI/Gx/Plans/PlotSymbolRenderer.h"
#include "UI/Gx/ProductFixture.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Support/Primitives/PickResult.h"

using namespace UI::Gx;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Model::Base::Annotation;
using Model::Base::Object;

namespace {

// The height sets the scale: an eye 5 m away with a field of 90 degrees sees 2 * 5 * tan(45) = 10
// m, spread over 1000 rows. The width then shows 16 m.
constexpr int Width = 1600;
constexpr int Height = 1000;

/// By the middles of the outermost pixels.
struct Box {
    // Starts inside out, so that the first pixel found replaces all four sides. If none is found,
    // right stays 0, which no pixel can give, as the leftmost middle is 0.5. ExpectFilled takes
    // that for an empty picture.
    float left = Width, top = Height, right = 0, bottom = 0;
};

class GxPlans : public ProductFixture {
protected:
    // The model resources are registered before the demo project is made, and stay so until it is
    // gone.
    GxPlans() {
        models = Model::Base::ModelResources::Create();
        Model::Base::GetServices().modelResources = models.get();
        project = DemoProjects::CreateDemo();
        metrics = new UI::Support::PrimitiveFontTextMetrics(resources->regularFont, 1 / 128.0f);
    }
    // Takes down in reverse: first the project, then the registration. The models themselves are
    // freed after this body, when nothing points to them any more, and the renderer of the base
    // class goes last.
    ~GxPlans() override {
        project = nullptr;
        Model::Base::GetServices().modelResources = nullptr;
    }

    /// What the renderer leaves on an empty target.
    template <typename SceneRenderer>
    Box Draw(SceneRenderer& scene, ViewState& view, DrawPhase phase) {
        UI::Support::PickResult picks;
        const bool isPicking = phase == DrawPhase::PointPick;
        // Phase and picks are set on each call, so one view can serve both phases in turn.
        view.phase = phase;
        view.picks = isPicking ? &picks : nullptr;
        // Picking writes whole numbers and the other phases write colours, but both formats take
        // four bytes per pixel. That is why one read as uint32_t does for both.
        const auto target =
            MakeTarget(isPicking ? TextureFormat::R32UI : TextureFormat::Bgra8Srgb, Width, Height);
        Run(target, [&](RenderCommandEncoder& encoder) {
            const RenderCommandEncoder::View eye{view.view, view.projection};
            encoder.SetViews({&eye, 1});
            scene.Draw(encoder, view);
        });
        const std::vector<uint32_t> picture = Read<uint32_t>(target);
        Box box;
        for (int i = 0; i < Width * Height; ++i) {
            // Run clears the target to zeros, alpha included, so whatever isn't zero was drawn.
            if (picture[i] == 0)
                continue;
            // Rows follow each other without gaps: i = 1601 is column 1 of row 1, with its middle
            // at (1.5, 1.5).
            const float x = static_cast<float>(i % Width) + 0.5f;
            const float y = static_cast<float>(i / Width) + 0.5f;
            box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x),
                   std::max(box.bottom, y)};
        }
        return box;
    }

    // Compares one drawn box with the bounds of the object in the same view. Bounds come in clip
    // space, from -1 to 1 with y upwards, while rows are counted downwards. A minimum.x of -0.5 is
    // expected at 0.25 * 1600 = 400, and a maximum.y of 0.5 at row 0.25 * 1000 = 250, so the top
    // of the box belongs to the maximum.
    void ExpectFilled(const Object& object, const ViewState& view, const Box& drawn) {
        const Extent bounds = object.GetBounds({.view = view.GetPlotView(),
                                                .mode = Model::Base::BoundsMode::Plot,
                                                .matrix = view.view * view.projection,
                                                .metrics = metrics.Get()});
        // Works both ways: an object without bounds must leave nothing, and one with bounds must
        // leave something.
        EXPECT_EQ(bounds.valid, drawn.right > 0);
        if (!bounds.valid)
            return;
        // Only comparisons of real boxes count, so objects without bounds can't help a test to
        // reach its minimum.
        ++count;
        constexpr float Tolerance = 1.25f; // The tip of a tilted box reaches no pixel's middle.
        EXPECT_NEAR(drawn.left, (bounds.minimum.x + 1) / 2 * Width, Tolerance);
        EXPECT_NEAR(drawn.right, (bounds.maximum.x + 1) / 2 * Width, Tolerance);
        EXPECT_NEAR(drawn.top, (1 - bounds.maximum.y) / 2 * Height, Tolerance);
        EXPECT_NEAR(drawn.bottom, (1 - bounds.minimum.y) / 2 * Height, Tolerance);
    }

    /// From above, from the front and from the side, 100 pixels for each metre.
    template <typename Check>
    void ForEachView(Check check) {
        using Model::Base::ViewDirection;
        for (const auto direction : {ViewDirection::Top, ViewDirection::Front, ViewDirection::Side}) {
            SCOPED_TRACE(static_cast<int>(direction));
            // A new state for each direction, so that nothing set for one view carries over to the
            // next.
            ViewState view(configuration, {0, 0, Width, Height});
            view.style = RenderStyle::Plot;
            view.direction = direction;
            // Seen from the front or the side, eye and target are both raised by 3 m. Their
            // distance stays 5 m, and with it the scale.
            const float y = direction == ViewDirection::Top ? 0.0f : 3.0f;
            view.SetUpView({.eye = {0, y, 5}, .target = {0, y, 0}, .fieldOfView = 90});
            check(view);
        }
    }

    const DefaultConfiguration configuration;
    std::unique_ptr<const Model::Base::ModelResources> models;
    std::unique_ptr<Model::Base::Project> project;
    Ref<UI::Support::PrimitiveFontTextMetrics> metrics;
    // Comparisons made so far in this test, over all views. Without a minimum for it, a project
    // with nothing to draw would pass.
    int count = 0;
};

} // namespace

// What is drawn is what can be clicked, and what frames make room for.
TEST_F(GxPlans, LabelsFillTheirBounds) {
    ForEachView([&](ViewState& view) {
        Model::Base::Selection::ObjectVisitor([&](Object& object) {
            if (object.GetKind() != Object::Kind::Annotation)
                return;
            auto& label = static_cast<Annotation&>(object);
            SCOPED_TRACE(testing::Message() << "label " << int{label.GetLayout().index} << " of "
                                            << label.GetAnnotated().unit.Get().ToStdString());
            AnnotationRenderer scene(*resources); // Nothing hides the object.
            scene.AddInstance(label);
            // The pick area is compared for every label, framed or not.
            ExpectFilled(label, view, Draw(scene, view, DrawPhase::PointPick));
            const auto drawing = label.GetDrawing({.view = view.GetPlotView(), .metrics = metrics.Get()});
            // The first box is looked at only after the check for an empty list, as a label may
            // have no boxes in this view.
            const bool isFramed =
                !drawing.boxes.empty() && drawing.boxes[0].frame != Model::Base::LabelDrawing::Frame::None;
            // In colour only a frame is expected to reach the bounds. Bare text may end short of
            // them.
            if (isFramed && !drawing.tail) // which leads out of the bounds
                ExpectFilled(label, view, Draw(scene, view, DrawPhase::Opaque));
        }).VisitProject(*project);
    });
    // Counts all three views, and a framed label without a tail twice in each.
    EXPECT_GT(count, 60);
}

TEST_F(GxPlans, SymbolsFillTheirBounds) {
    ForEachView([this](ViewState& view) {
        Model::Base::Selection::ObjectVisitor([&](Object& object) {
            // One renderer for each object, so the picture holds nothing else. For objects of
            // other kinds it stays empty and is dropped.
            PlotSymbolRenderer scene(*resources);
            if (object.GetKind() == Object::Kind::Symbol)
                scene.AddInstance(static_cast<Model::Base::Symbol&>(object));
            else if (object.GetKind() == Object::Kind::Fixture &&
                     static_cast<Model::Base::Fixture&>(object).IsDrawnAsSymbol(view.GetPlotView()))
                scene.AddInstance(static_cast<Model::Base::Fixture&>(object));
            else
                return;
            SCOPED_TRACE(object.unit.Get().ToStdString());
            // Both phases draw the same instance, so a symbol that shows larger or smaller than it
            // can be clicked fails in one of them. An object with bounds adds two to the count in
            // each view.
            for (const DrawPhase phase : {DrawPhase::PointPick, DrawPhase::Opaque})
                ExpectFilled(object, view, Draw(scene, view, phase));
        }).VisitProject(*project);
    });
    EXPECT_GT(count, 30);
}

// No line leads back to where the lamp hangs.
TEST_F(GxPlans, LabelsGoWithALampThatIsMovedOnAPlan) {
    Object* const object = project->objects.FindIf(
        [](const Object& item) { return item.GetTypeValue() == Model::Base::TypeValue::LightingFixture; });
    ASSERT_TRUE(object);
    using Model::Base::FixtureAnnotation;
    // The slot is chosen by the kind of annotation, here the one for addresses.
    FixtureAnnotation& label =
        *static_cast<Model::Base::LightingFixture&>(*object).annotations[FixtureAnnotation::Addresses].Get();
    // The label is added once, before any move. The pictures taken later have to follow the label
    // without adding it again.
    AnnotationRenderer scene(*resources);
    scene.AddInstance(label);
    ForEachView([&](ViewState& view) {
        // Taken anew in each view, since the moves of the view before aren't undone.
        const Box before = Draw(scene, view, DrawPhase::Opaque);
        // Relies on both enumerations having the same order, with the plot spaces two further on:
        // plot view 1 gives plot space 3.
        const auto space = static_cast<Model::Base::PlotSpace>(static_cast<uint32_t>(view.GetPlotView()) + 2);
        // Lamp and label are both moved. A label that added the move of its lamp to its own would
        // go twice as far.
        for (Object* const moved : {object, static_cast<Object*>(&label)})
            moved->Transform(space, Matrix4f::CreateTranslation(0.5f, 0.5f, 0.5f),
                             Object::TransformMode::AboutOrigin, false);
        const Box after = Draw(scene, view, DrawPhase::Opaque);
        // Half a metre is 0.5 * 100 = 50 pixels. Only the distance is checked, because the
        // direction on the picture depends on the view.
        EXPECT_NEAR(std::abs(after.left - before.left), 50, 1);
        // A line back to the lamp would stretch the box, so its width and height must stay the
        // same within a pixel.
        EXPECT_NEAR(after.right - after.left, before.right - before.left, 1);
        EXPECT_NEAR(after.bottom - after.top, before.bottom - before.top, 1);
    });
}
