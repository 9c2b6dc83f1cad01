/*
 * Checks how transparent panes change what is seen behind them and leave alone what is before
 * them. The tests place lamps, haze, poles or signs around a pane across the view, draw the scene
 * and compare single texels found from points in the world. The eye looks from z = 10 towards the
 * origin, so a greater z is nearer to it. Where the project changes between two pictures, a new
 * real-time frame is begun before the next draw.
 */
#include "UI/Gx/Frame/Glass.h"

#include "HandLamps.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Resources/MaterialProperty.h"
#include "Model/Base/Resources/MediaStreamBroker.h"
#include "Model/Base/Scenery/Smoke.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/StageFixture.h"
#include "UI/Gx/TestProp.h"

#include <numbers>

using namespace UI::Gx;

namespace {

class GxGlass : public StageFixture {
protected:
    /// Across the view, at this distance from the middle towards the eye.
    Model::Base::Material& AddPane(float z) {
        Model::Base::Static& pane = AddBox({0, 0, z}, {2, 4, 0.01f});
        pane.material.material.Set(std::make_unique<Model::Base::Material>(builder.project.get()), false);
        Model::Base::Material& material = *pane.material.material.Get();
        material.transparency.Set(0.9f, false);
        material.doubleSided.Set(false, false);
        return material;
    }
    // Haze makes beams visible from the side. It is 30 wide, high and deep and without variation,
    // so that beams at different places can be compared.
    void AddHaze() {
        auto& haze = builder.AddObject<Model::Base::Smoke>();
        haze.width.Set(30, false);
        haze.height.Set(30, false);
        haze.depth.Set(30, false);
        haze.density.Set(0.3f, false);
        haze.variation.Set(0, false);
    }
    // Blue over red, so the brightness of a beam cancels out. The lower bound for red avoids a
    // division by zero: {0, 0, 0.5} gives 500.
    static float GetBlueness(const Texel& light) { return light[2] / std::max(light[0], 1e-3f); }
};

} // namespace

TEST_F(GxGlass, TintsWhatLiesBehindIt) {
    AddHaze();
    // The lamps hang at the same height and equally far from the pane, one on each side, and their
    // beams are half a unit left and right of the middle. Neither hides the other from the eye,
    // and only the right one is seen through the glass.
    AddLamp(Matrix4f::CreateTranslation(-0.5f, 6, 2), 5); // before the pane
    AddLamp(Matrix4f::CreateTranslation(0.5f, 6, -2), 5); // behind it
    Model::Base::Material& glass = AddPane(0);
    glass.baseColor.Set(Core::Types::Color(0xFF2040FF), false);
    glass.tint.Set(1, false);
    camera = {.eye = {0, 0, 10}, .target = {0, 0, 0}, .fieldOfView = 30, .fillStrength = 0, .bloom = 0};
    for (const int quality : {2, 5}) {
        view.options.quality = quality;
        const std::vector<Texel> picture = Draw();
        const Texel before = picture[FindPixel({-0.5f, 0, 2})];
        const Texel behind = picture[FindPixel({0.5f, 0, -2})];
        // Both beams have to be bright first, or the ratios below would compare little more than
        // darkness.
        EXPECT_GT(before[0], 1);
        EXPECT_GT(behind[2], 1);
        EXPECT_LT(GetBlueness(before), 1.5f) << quality;
        EXPECT_GT(GetBlueness(behind), 5) << quality;
    }
}

TEST_F(GxGlass, IsThereWhereItsPictureIs) {
    Model::Base::Static& sign = AddBox({0, 0, 0}, {2, 2, 0.1f});
    MakeWhite(sign);
    LayOn(sign.material, MakeHalfRed(0), 2);
    Model::Base::Material& material = *sign.material.material.Get();
    material.alphaMode.Set(Model::Base::Material::AlphaMode::Blend, false);
    material.luminance.Set(100, false);
    camera = {.eye = {0, 0, 10}, .target = {0, 0, 0}, .fieldOfView = 30, .fillStrength = 0, .bloom = 0};
    for (const float backprojection : {0.0f, 0.5f}) {
        material.backprojection.Set(backprojection, false);
        // The loop changes the material between pictures, and the next picture has to show the new
        // value.
        ProjectRenderer::Get(*builder.project, *resources).BeginRealTimeFrame(true);
        const std::vector<Texel> picture = Draw();
        EXPECT_EQ(picture[FindPixel({0.5f, 0, 0})][1], 0);
        // The tolerance of 2 leaves no room for light from the far side of the box added to the
        // luminance of 100.
        EXPECT_NEAR(picture[FindPixel({-0.5f, 0, 0})][1], 100, 2) << "its back doesn't shine through";
    }
}

TEST_F(GxGlass, LetsLasersBeforeItAlone) {
    using LaserImage = Communication::Base::LaserImage;
    AddHaze();
    const auto frame = LaserImage::Create(2);
    // Two white points at the same height make one level line over the whole width. It becomes a
    // flat sheet of light at z = 2, before the pane.
    frame->SetPoints(
        std::vector<LaserImage::SourcePoint>{{0, 0.5f, 255, 255, 255}, {1, 0.5f, 255, 255, 255}});
    Model::Base::MediaStreamBroker broker;
    broker.SetPlayback(nullptr, frame);
    Model::Base::LightBeam::Definition laser = HandLamps::MakeLens(1, 0.02f, 0.02f);
    laser.kind = Model::Base::LightBeam::Kind::Laser;
    HandLamps lamps;
    lamps.Add(*builder.project, ProjectRenderer::Get(*builder.project, *resources).GetLights(), laser,
              Matrix4f::CreateTranslation(0, 6, 2), 10, 5000, {HandLamps::White}, &broker);
    camera = {.eye = {0, 0, 10}, .target = {0, 0, 0}, .fieldOfView = 30, .fillStrength = 0, .bloom = 0};
    // Takes the red of a place where the sheet crosses the middle of the view. The pane comes
    // later at z = 0, behind this point as seen from the eye.
    const auto getLight = [this] { return Draw()[FindPixel({0, 0, 2})][0]; };
    const float plain = getLight();
    EXPECT_GT(plain, 1);
    // Nearly opaque, unlike the other panes: if the glass were laid over the laser, the light
    // would drop far more than the 5 % allowed.
    AddPane(0).transparency.Set(0.1f, false);
    ProjectRenderer::Get(*builder.project, *resources).BeginRealTimeFrame(true);
    EXPECT_NEAR(getLight() / plain, 1, 0.05f);
    // The project belongs to the fixture and outlives the lamps and the broker, which are local.
    // Its objects therefore have to go while both still exist.
    builder.project->objects.Clear(); // before the lamps
}

TEST_F(GxGlass, FrostBlursWhatLiesBehindIt) {
    AddBox({0, 0, -1}, {0.1f, 4, 0.1f}); // a pole before a lit wall
    AddBox({0, 0, -3}, {8, 8, 0.1f});
    Matrix4f place = Matrix4f::CreateRotation({1, 0, 0}, -std::numbers::pi_v<float> / 2);
    place.Multiply(Matrix4f::CreateTranslation(0, 0, -1.2f));
    // Placed at z = -1.2, the lamp stands between pole and wall and shines away from the eye. It
    // lights the wall but not the side of the pole that is seen.
    AddLamp(place, 100);
    Model::Base::Material& glass = AddPane(0);
    camera = {.eye = {0, 0, 10}, .target = {0, 0, 0}, .fieldOfView = 30, .fillStrength = 0, .bloom = 0};
    // Green of the pole over green of the wall beside it: near 0 when the pole is sharp, near 1
    // when both have run into each other.
    const auto getContrast = [this] {
        const std::vector<Texel> picture = Draw();
        return picture[FindPixel({0, 0, -1})][1] / picture[FindPixel({0.3f, 0, -1})][1];
    };
    EXPECT_LT(getContrast(), 0.1f);
    glass.frost.Set(1, false);
    ProjectRenderer::Get(*builder.project, *resources).BeginRealTimeFrame(true);
    const float frosted = getContrast();
    EXPECT_GT(frosted, 0.3f);
    // The pole may fade into the wall but not become clearly brighter than it.
    EXPECT_LT(frosted, 1.1f);
}
