/*
 * Checks the heatmap on focus planes in three ways: the lux written by its own pass, the colours
 * these become between the limits set in the project, and the brightness of a white wall put in
 * the same place. The value measured first, onPlane, is the yardstick for the other two. All
 * pictures share one camera and one lamp, and only the display settings and the objects change.
 */
#include "UI/Gx/Frame/Heatmap.h"

#include "Model/Base/Cameras/RenderingSettings.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "ReadTexels.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/StageFixture.h"

#include <numbers>

using namespace UI::Gx;

using GxHeatmap = StageFixture;

/// The same lux as on a matt wall in that place.
TEST_F(GxHeatmap, MeasuresTheLightOnFocusPlanes) {
    const Matrix4f forwards = Matrix4f::CreateRotation({1, 0, 0}, -std::numbers::pi_v<float> / 2);
    AddLamp(forwards, 25);
    auto& plane = builder.AddObject<Model::Base::FocusPlane>();
    plane.width.Set(2, false);
    plane.height.Set(2, false);
    plane.SetTransformation(forwards * Matrix4f::CreateTranslation(0, 0, -10), false);
    camera = {.eye = {0, 0, -1}, .target = {0, 0, -10}, .fieldOfView = 30, .fillStrength = 0, .bloom = 0};
    view.focusPlanes = FocusPlaneDisplay::Heatmap;
    // This picture isn't looked at. The pass below takes the matrices of the view as they stand
    // and does no preparation of its own.
    Draw();

    view.phase = DrawPhase::Heatmap;
    ProjectRenderer& objects = ProjectRenderer::Get(*builder.project, *resources);
    // Floating point keeps lux far above 1, which a format of eight bits would cut off.
    const auto measured = MakeTarget(TextureFormat::Rgba32F, Width, Height);
    RenderPassDescriptor pass;
    pass.colors[0].texture = measured;
    pass.depth.texture = MakeTarget(TextureFormat::Depth32F, Width, Height);
    CommandBuffer& buffer = renderer->AcquireCommandBuffer();
    {
        // The braces end the encoder before the buffer is committed.
        RenderCommandEncoder encoder(buffer, pass);
        const RenderCommandEncoder::View eye{view.view, view.projection};
        encoder.SetViews({&eye, 1});
        objects.GetBodies().DrawHeatmap(encoder, view, objects.GetLights());
    }
    buffer.Commit();
    const std::vector<Texel> lux = ReadTexels(*renderer, measured);
    // Alpha is 0 where a plane was measured and 1 where there is none.
    EXPECT_EQ(lux[FindPixel({0, 0, -10})][3], 0);
    EXPECT_EQ(lux[FindPixel({1.5f, 0, -10})][3], 1) << "beside the plane";

    const float onPlane = lux[FindPixel({0, 0, -10})][1];
    EXPECT_GT(onPlane, 100);

    view.pass = PassKind::Normal;
    const auto getColor = [&](float minimum, float maximum) {
        builder.project->renderingSettings->heatmapMinimum.Set(minimum, false);
        builder.project->renderingSettings->heatmapMaximum.Set(maximum, false);
        return Draw()[FindPixel({0, 0, -10})];
    };
    // With a limit of 100 times the measured value, the plane is at 1 % of the scale and has to be
    // blue. Next, the limits are half the value and 0, so it lies above the scale and has to be
    // red.
    const Texel cold = getColor(0, 100 * onPlane);
    EXPECT_GT(cold[2], 5 * cold[0]);
    const Texel hot = getColor(onPlane / 2, 0); // The other way round, it is the same.
    EXPECT_GT(hot[0], 5 * hot[2]);
    view.pass = PassKind::Linear;

    // Its centre at -10.05 and thickness of 0.1 put the front at z = -10, exactly where the plane
    // is.
    Model::Base::Static& wall = AddBox({0, 0, -10.05f}, {4, 4, 0.1f});
    MakeWhite(wall);
    view.focusPlanes = FocusPlaneDisplay::Off;
    manager.Run(1);
    // A matt white surface that reflects everything has a luminance of lux / pi, so 100 stands for
    // about 314 lux.
    const float onWall = Draw()[FindPixel({0, 0, -10})][1] * std::numbers::pi_v<float>;
    EXPECT_NEAR(onPlane, onWall, 0.03f * onWall);
}
