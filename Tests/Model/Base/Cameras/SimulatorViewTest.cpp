/*
 * Checks the simulator's views and their cameras on a project with the three default views, whose
 * cameras look from the top, the front and the side. The view's type and custom settings decide
 * between parallel and perspective projection, which in turn decides how a pixel becomes a ray.
 * The camera keeps an eye and a focus point, and its movements differ in whether the focus point
 * comes along. Settings made without undo must leave the project's history empty.
 */
#include "Model/Base/Cameras/SimulatorView.h"

#include "Core/Phrases.h"
#include "ExpectNear.h"
#include "Model/Base/Document/DocumentNodePropertiesTrigger.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/TestDocument.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Types = SimulatorView::Types;

class SimulatorViewTest : public testing::Test {
protected:
    SimulatorViewTest() {
        // Names are made when the views are created. With this source they consist of section and
        // key, so the test doesn't depend on a language; the source is global and is taken back
        // right afterwards.
        Core::SetPhraseSource([](const String& section, const String& key) { return section + U"." + key; });
        project->CreateDefaultViews();
        Core::SetPhraseSource(nullptr);
    }

    const std::unique_ptr<Project> project = Project::Create();
};

TEST_F(SimulatorViewTest, DefaultViewsLookFromTopFrontAndSide) {
    ASSERT_EQ(project->views.GetCount(), 3);
    const PlotSpace spaces[] = {PlotSpace::Top, PlotSpace::Front, PlotSpace::Section};
    const String names[] = {U"SimulatorView.AlphaName", U"SimulatorView.BetaName",
                            U"SimulatorView.GammaName"};
    for (uint32_t i = 0; i < 3; ++i) {
        SimulatorView& view = *project->views.At(i);
        EXPECT_EQ(view.GetPlotView(), spaces[i]);
        EXPECT_EQ(view.camera->name, names[i]);
        ExpectNear(view.camera->GetFocusPoint(), {0, 0, 0});
        view.type.Set(Types::Live, false);
        EXPECT_EQ(view.GetPlotView(), PlotSpace::World);
    }
    EXPECT_FALSE(project->GetUndo().CanUndo());
}

TEST_F(SimulatorViewTest, RaysGoThroughTheirPixels) {
    constexpr SimulatorView::Viewport viewport{1600, 1000};
    SimulatorView& top = *project->views.At(0);
    // Pixels are counted at their centers: 799.5 + 0.5 = 800 is half of the width, and 499.5 + 0.5
    // = 500 half of the height.
    const auto left = top.GetViewRay(799.5f, 499.5f, viewport);
    const auto right = top.GetViewRay(800.5f, 499.5f, viewport);
    ExpectNear(left.origin, {0, 20, 0});
    ExpectNear(left.direction, {0, -1, 0});
    // The parallel picture is as high as a 45 degree view at the focus distance of 20: 2 * 20 *
    // tan(22.5°) / 1000 pixels = 0.01657.
    EXPECT_NEAR((right.origin - left.origin).x, 0.01657f, 0.000005f); // A pixel on the floor.
    // Only the height of the given point matters to a view from the top: the ray ends at y = 3,
    // while x and z come from the 100 pixels to the right and down, 100 * 0.0165685.
    ExpectNear(top.IntersectViewRay(899.5f, 599.5f, viewport, {5, 3, 7}), {1.65685f, 3, 1.65685f});

    // In perspective the picture is as high as the field of view says.
    top.type.Set(Types::Live, false);
    // The angle is 22.5 degrees in radians, half the field of view, which makes the edge about
    // 8.28.
    const float edge = 20 * std::tan(0.3926991f);
    ExpectNear(top.IntersectViewRay(799.5f, -0.5f, viewport, {}), {0, 0, -edge}, 1e-3f);
    // A plane at height 10 is only 10 away from the eye at 20, so the same ray has gone half as
    // far sideways.
    ExpectNear(top.IntersectViewRay(799.5f, -0.5f, viewport, {0, 10, 0}), {0, 10, -edge / 2}, 1e-3f);
}

TEST_F(SimulatorViewTest, CustomViewsChooseTheirProjection) {
    const struct {
        // As the cases show, a perspective of 1 is enough by itself, while 0 needs both solid 1
        // and space 2.
        uint32_t perspective, solid, space;
        bool expected;
    } cases[] = {{0, 1, 2, true}, {0, 1, 1, false}, {0, 0, 2, false}, {1, 0, 0, true}};
    SimulatorView& view = *project->views.At(0);
    view.type.Set(Types::Custom, false);
    for (const auto& [perspective, solid, space, expected] : cases) {
        view.customPerspective.Set(perspective, false);
        view.customSolid.Set(solid, false);
        view.customSpace.Set(space, false);
        EXPECT_EQ(view.IsPerspective(), expected);
        EXPECT_EQ(view.GetPlotView(), expected ? PlotSpace::World : PlotSpace::Top);
    }
}

TEST_F(SimulatorViewTest, ConsolesChooseTheLayersWithoutUndo) {
    SimulatorView& view = *project->views.At(0);
    // Appended without undo, so that an entry in the history could only come from ChooseFilterSet.
    FilterSet* const set = project->filterSets.AppendWithoutUndo(std::make_unique<FilterSet>(project.get()));
    view.camera->ChooseFilterSet(*set, false);
    EXPECT_EQ(view.layerSet.Get(), set);
    EXPECT_FALSE(project->GetUndo().CanUndo());
}

TEST_F(SimulatorViewTest, CamerasMoveWithinTheirRange) {
    Camera& camera = *project->views.At(1)->camera.Get();
    const auto expect = [&camera](const Vector3f& eye, const Vector3f& focusPoint) {
        ExpectNear(camera.GetTransformation().GetTranslation(), eye);
        ExpectNear(camera.GetFocusPoint(), focusPoint);
    };
    camera.Dolly(-5);
    expect({0, 0, 15}, {0, 0, 0});
    // This step and the next two are refused as a whole. If they were cut to the allowed range
    // instead, the eye would not be back at exactly 15.
    camera.Dolly(-15); // Would reach the focus point.
    camera.Dolly(2000);
    camera.MoveAlongAxis(-15);
    expect({0, 0, 15}, {0, 0, 0});
    // The focus point moves along here and stays 15 away, whereas Dolly left it in place.
    camera.MoveAlongAxis(-5);
    expect({0, 0, 10}, {0, 0, -5});
    camera.Pan({1, 2});
    expect({1, 2, 10}, {1, 2, -5});
    camera.SetFocus({}, {0, 0, 0}, 10);
    expect({0, 0, 10}, {0, 0, 0});
    // Half of the way to a point beside the focus point, which then lies as deep as that one did.
    camera.MoveTowards(std::sqrt(200.0f) / 2, {10, 0, 0});
    expect({5, 0, 5}, {5, 0, 0});
    EXPECT_TRUE(camera.IsFrontView());
    camera.SetSideView();
    // The focus point and the distance of 5 stay, and the eye moves around to look along positive
    // x.
    expect({0, 0, 0}, {5, 0, 0});
    EXPECT_TRUE(camera.IsSideView() && camera.IsOrthogonalView() && !camera.IsTopView());
    // To this viewer positive z is on the right, so z = 2 becomes x = 2, and the 5 along the line
    // of sight becomes a depth of -5.
    ExpectNear(camera.GetFocusTransformation().TransformPoint({5, 1, 2}), {2, 1, -5});
}

TEST_F(SimulatorViewTest, OnlyCamerasOfViewsAnnounceTheirDrawingAndAllShareABody) {
    Camera& ofView = *project->views.At(0)->camera.Get();
    auto& free = static_cast<Camera&>(*project->objects.Append(Camera::CreateDefault(project.get())));
    constexpr uint32_t Ids[] = {Object::DrawingChanged};
    for (Camera* const camera : {&ofView, &free}) {
        TestHandler handler;
        const auto trigger = Core::Types::MakeRef<DocumentNodePropertiesTrigger>(&handler, Ids);
        trigger->Attach(*camera);
        camera->verticalFieldOfView.Set(30, false);
        // The comparison turns into a count: one call for the camera of the view, none for the
        // free one.
        EXPECT_EQ(handler.values.size(), camera == &ofView);
        trigger->Detach(*camera);
    }

    EXPECT_EQ(free.body->model.Get()->GetHash(), ofView.body->model.Get()->GetHash());
    // Equal hashes would also fit two equal copies; the equal addresses show that the model is
    // shared.
    EXPECT_EQ(&free.body->model.Get()->GetModel(), &ofView.body->model.Get()->GetModel());
    const auto bounds = free.GetBounds({});
    EXPECT_NEAR(bounds.minimum.y, -0.15f, 1e-5f);
    EXPECT_NEAR(bounds.maximum.z, 20.25f, 1e-5f); // The reels stand out.
}

} // namespace
} // namespace Model::Base
