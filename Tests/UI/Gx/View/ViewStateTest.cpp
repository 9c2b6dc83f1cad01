/*
 * Checks how a view's settings and its camera become a ViewState, and what that state then answers
 * about pixels, visibility and colours. The fixture owns a project with its default views, and
 * Open turns a view into a state in two steps: the view's settings first, then the camera. Tests
 * arrange layers, objects and cameras in the project before they open the view, and afterwards set
 * fields such as phase and style on the state itself, since it is a value of their own.
 */
#include "UI/Gx/View/ViewState.h"

#include "DefaultConfiguration.h"
#include "ExpectNear.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Universes/DmxUniverse.h"
#include "UI/Gx/View/CameraViewParameters.h"

namespace UI::Gx {
namespace {

using Core::Types::Color;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::FocusPlane;
using Model::Base::Layer;
using Model::Base::Project;
using Model::Base::SimulatorView;
using Model::Base::ViewDirection;

class ViewStateTest : public testing::Test {
protected:
    ViewStateTest() { project->CreateDefaultViews(); }

    // The viewport is 1600 by 1000 pixels, so its centre is at 800, 500; the expected pixels below
    // count on that.
    ViewState Open(const SimulatorView& view) const {
        ViewState state(configuration, {0, 0, 1600, 1000});
        GetViewSettings(view, state);
        state.SetUpView(GetCameraViewParameters(*view.camera.Get()));
        return state;
    }

    // The project takes ownership, so the reference holds as long as the object stays in it.
    // Without a layer, the view's set of layers has no say about the object.
    FocusPlane& AddObject(Layer* layer = nullptr) const {
        auto plane = std::make_unique<FocusPlane>(project.get());
        plane->layer.Set(layer, false);
        return static_cast<FocusPlane&>(*project->objects.AppendWithoutUndo(std::move(plane)));
    }

    const DefaultConfiguration configuration;
    // The pointer is const but the project is not, so the const helpers above can still add
    // objects to it.
    const std::unique_ptr<Project> project = Project::Create();
};

} // namespace

TEST_F(ViewStateTest, ProjectsPointsToTheirPixels) {
    // It stands behind the three default views and so becomes number 3 in the loop. Its eye is at
    // {0, 2, 14} and looks slightly upwards, at {0, 2.5, 0}.
    SimulatorView& perspective =
        *project->views.AppendWithoutUndo(SimulatorView::Create(project.get(), 4, {0, 2, 14}, {0, 2.5f, 0}));
    perspective.type.Set(SimulatorView::Types::Live, false);
    // In the parallel views a unit takes about 60.36 pixels: Front has x = 800 + 3 * 60.36 = 981.1
    // and y = 500 - 60.36 = 439.6. Top shows z downwards, 500 - 2 * 60.36 = 379.3, and Side shows
    // z to the right, 800 - 2 * 60.36 = 679.3. In perspective the point lies 15.95 in front of the
    // eye, so 3 units to the right make 1207 * 3 / 15.95 = 227 pixels.
    const struct {
        ViewDirection direction;
        float x, y;
    } cases[] = {{ViewDirection::Top, 981.1f, 379.3f},
                 {ViewDirection::Front, 981.1f, 439.6f},
                 {ViewDirection::Side, 679.3f, 439.6f},
                 {ViewDirection::Perspective, 1027.0f, 618.8f}};
    for (uint32_t i = 0; i < std::size(cases); ++i) {
        const ViewState view = Open(*project->views.At(i));
        EXPECT_EQ(view.direction, cases[i].direction);
        // The result is empty for a point without a pixel, so it has to be tested before it is
        // read. Its z is the depth, between 0 and 1 within the view.
        const std::optional<Vector3f> pixel = view.WorldToScreen(view.view * view.projection, {3, 1, -2});
        ASSERT_TRUE(pixel);
        EXPECT_NEAR(pixel->x, cases[i].x, 0.06f);
        EXPECT_NEAR(pixel->y, cases[i].y, 0.06f);
        EXPECT_GT(pixel->z, 0);
        EXPECT_LT(pixel->z, 1);
        const Vector3f centre{3, 1, -2};
        // The planes have to agree with the matrices, or objects that have a pixel in the window
        // would be culled.
        EXPECT_NE(TestSphereAgainstPlanes(view.frustum.planes, centre, 0.1f),
                  Core::Types::Composite::PlaneTest::Outside);
    }
    const ViewState view = Open(perspective);
    EXPECT_FALSE(view.WorldToScreen(view.view * view.projection, {0, 2, 15})); // behind the eye
}

TEST_F(ViewStateTest, ShowsWhatTheViewAsksFor) {
    Layer& shown = *project->layers.AppendWithoutUndo(std::make_unique<Layer>(project.get()));
    Layer& locked = *project->layers.AppendWithoutUndo(std::make_unique<Layer>(project.get()));
    locked.lockedSecond.Set(true, false);
    Layer& other = *project->layers.AppendWithoutUndo(std::make_unique<Layer>(project.get()));
    Model::Base::FilterSet& set =
        *project->filterSets.AppendWithoutUndo(std::make_unique<Model::Base::FilterSet>(project.get()));
    set.AddLayer(shown, false);
    set.AddLayer(locked, false);
    // The view has to know its set before Open, which copies the settings into the state.
    project->views.At(0)->layerSet.Set(&set, false);

    const FocusPlane& plain = AddObject();
    FocusPlane& hidden = AddObject(&shown);
    hidden.SetHidden(true, false);
    // It lies on a layer that the set has, so that nothing but its mark can hide it.
    FocusPlane& marked = AddObject(&shown);
    marked.marked.Set(true, false);
    const FocusPlane& unlisted = AddObject(&other);
    const FocusPlane& fixed = AddObject(&locked);
    FocusPlane& moved = AddObject();
    moved.plotTopTransformation.Set(Matrix4f::CreateTranslation(1, 0, 0), false);

    ViewState view = Open(*project->views.At(0));
    // An object without a layer passes whatever the set has. Selection doesn't bring back a hidden
    // object, but it is what the Overlay and PlotShadow phases ask for. A shadow also needs a
    // place on the plot that differs from the real one, which only the moved object has here.
    const struct {
        const char* name;
        const FocusPlane& object;
        DrawPhase phase;
        bool isSelected;
        bool isVisible;
    } cases[] = {
        {"plain", plain, DrawPhase::Opaque, false, true},
        {"hidden", hidden, DrawPhase::Opaque, true, false},
        {"marked", marked, DrawPhase::Opaque, false, false},
        {"on a layer that the set lacks", unlisted, DrawPhase::Opaque, false, false},
        {"on a locked layer", fixed, DrawPhase::Opaque, false, true},
        {"picked on a locked layer", fixed, DrawPhase::PointPick, false, false},
        {"over a lit picture", plain, DrawPhase::Overlay, false, false},
        {"selected over a lit picture", plain, DrawPhase::Overlay, true, true},
        {"shadow of what is in its place", plain, DrawPhase::PlotShadow, true, false},
        {"shadow of what was moved away", moved, DrawPhase::PlotShadow, true, true},
        {"shadow without selection", moved, DrawPhase::PlotShadow, false, false},
    };
    view.hideMarked = true;
    for (const auto& [name, object, phase, isSelected, isVisible] : cases) {
        view.phase = phase;
        EXPECT_EQ(view.IsObjectVisible(object, isSelected), isVisible) << name;
    }
    view.phase = DrawPhase::PointPick;
    // Both refusals can be lifted: hiddenObjects lets the hidden object through, and pickLocked
    // the one on the locked layer.
    view.hiddenObjects = view.pickLocked = true;
    EXPECT_TRUE(view.IsObjectVisible(hidden, false));
    EXPECT_TRUE(view.IsObjectVisible(fixed, false));
}

TEST_F(ViewStateTest, DrawsObjectsInTheColoursOfTheirLayer) {
    Layer& layer = *project->layers.AppendWithoutUndo(std::make_unique<Layer>(project.get()));
    layer.screenColor.Set(0x204060, false);
    layer.paperColor.Set(0x808080, false);
    layer.paperWeight.Set(2, false);
    // Colours are stored without alpha and drawn opaque, so the expected ones have 0xFF in front:
    // 0x204060 becomes 0xFF204060.
    const Color selection = 0xFF000000 | configuration->selectionColor.GetValue().value;

    ViewState view = Open(*project->views.At(0));
    EXPECT_EQ(view.GetLabelStyle({.layer = &layer}).text, Color(0xFF204060));
    EXPECT_EQ(view.GetLabelStyle({}).text, Color(0xFFFFFFFF));
    const LabelStyle selected = view.GetLabelStyle({.layer = &layer, .selected = true, .highlighted = true});
    EXPECT_TRUE(selected.hasTint);
    EXPECT_EQ(selected.tint, selection);

    view.style = RenderStyle::Plot;
    const LabelStyle paper = view.GetLabelStyle({.layer = &layer});
    EXPECT_EQ(paper.frame, Color(0xFF808080));
    EXPECT_EQ(paper.fill, Color(0xFFFFFFFF));
    EXPECT_EQ(paper.scale, 2);

    view.phase = DrawPhase::PlotShadow; // a fifth of its darkness is left
    // 0x80 is 127 short of white, and a fifth of that is 25.4; 255 - 25.4 rounds to 230, which is
    // 0xE6. Selection doesn't change it.
    EXPECT_EQ(view.GetLabelStyle({.layer = &layer, .selected = true}).frame, Color(0xFFE6E6E6));
}

TEST_F(ViewStateTest, TakesTheCameraAsItIs) {
    Model::Base::Camera& camera = *project->views.At(1)->camera.Get();
    camera.ambientLighting.Set(0.5f, false);
    // It counts as long as the camera has no ratio of its own. The fixed 16 to 9 below then takes
    // its place, and the 3 is ignored.
    camera.viewportAspect = 3;
    const CameraViewParameters free = GetCameraViewParameters(camera);
    EXPECT_FALSE(free.hasAspect);
    EXPECT_EQ(free.aspect, 3);
    EXPECT_EQ(free.ambientStrength, 0.25f);
    ExpectNear(free.eye, {0, 0, 20});
    ExpectNear(free.target, {0, 0, 0});

    camera.aspectRatio.Set(Model::Base::Camera::AspectRatios::Ratio16To9, false);
    EXPECT_NEAR(GetCameraViewParameters(camera).aspect, 1.7778f, 1e-4f);
}

} // namespace UI::Gx
