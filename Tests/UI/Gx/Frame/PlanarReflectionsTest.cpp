/*
 * Draws a small stage with mirrors lying on its floor and compares the light of chosen pixels with
 * another picture, another place or a ray worked out by hand. The fixture's constructor sets up
 * the scene and the camera; the tests then add mirrors and bodies to the builder's project and
 * read the green channel of the texels that Draw returns. FindPixel leads from the world to the
 * picture. GetPlace leads back and reads the matrices in view, so these must already belong to the
 * current camera. The last test draws nothing and asks GetMirrors directly.
 */
#include "UI/Gx/Frame/PlanarReflections.h"

#include "Model/Base/Fixtures/LightingShape.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Resources/MaterialProperty.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Wizards/Panel.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/StageFixture.h"

using namespace UI::Gx;

namespace {

/// A box over a floor, in light from everywhere.
class GxMirrors : public StageFixture {
protected:
    GxMirrors() {
        // The floor's top lies at y = 0, where the tests put their mirrors, and the box floats
        // from y = 1 to 2, so its mirror image spans -2 to -1. The order counts, too, because
        // Paint and the haze test find the boxes by index.
        AddBox({0, -0.5f, 0}, {40, 1, 40});
        AddBox({0, 1.5f, 0}, {1, 1, 1});
        camera = {.eye = {0, 3, 8},
                  .target = {},
                  .ambientStrength = 1,
                  .ambientColor = {1, 1, 1},
                  .fillStrength = 0,
                  .bloom = 0};
    }

    // The mirror lies flat around its centre: {-2, 0, 0} with width 4 and depth 8 covers x from -4
    // to 0 and z from -4 to 4.
    Model::Base::ReflectionPlane& AddMirror(const Vector3f& centre, float width, float depth) {
        auto& mirror = builder.AddObject<Model::Base::ReflectionPlane>();
        mirror.width.Set(width, false);
        mirror.depth.Set(depth, false);
        mirror.SetTransformation(Matrix4f::CreateTranslation(centre), false);
        return mirror;
    }

    /// One of the first two boxes.
    void Paint(uint32_t object, uint32_t color, float metallic, float roughness) {
        auto material = std::make_unique<Model::Base::Material>(builder.project.get());
        material->baseColor.Store(Core::Types::Color(color));
        material->metallic.Store(metallic);
        material->roughness.Store(roughness);
        // The cast is unchecked, so an index of an object that isn't a Static would be undefined
        // behaviour.
        static_cast<Model::Base::Static&>(*builder.project->objects.At(object))
            .material.material.Set(std::move(material), false);
    }

    /// The point of the floor at a pixel.
    Vector3f GetPlace(size_t pixel) const {
        // Half a pixel more aims at the pixel's centre. The next line turns y round, because rows
        // count downwards.
        const float x = (static_cast<float>(pixel % Width) + 0.5f) / Width * 2 - 1;
        const float y = 1 - (static_cast<float>(pixel / Width) + 0.5f) / Height * 2;
        Matrix4f toWorld = view.view * view.projection;
        toWorld.Invert();
        const Vector3f way = toWorld.ProjectPoint({x, y, 1}) - camera.eye;
        // Follows the ray until it has dropped by the height of the eye: with the eye at y = 3 and
        // way.y = -1.5 the factor is -2, and the place gets y = 3 - 3 = 0.
        return camera.eye - way * (camera.eye.y / way.y);
    }
};

} // namespace

TEST_F(GxMirrors, ShowABoxWhereItBelongs) {
    const std::vector<Texel> plain = Draw();
    AddMirror({-2, 0, 0}, 4, 8); // up to the middle of the box
    const std::vector<Texel> mirrored = Draw();
    int inside = 0;
    int missing = 0;
    for (size_t pixel = 0; pixel < plain.size(); ++pixel) {
        // Where the ray goes on to the box below the floor.
        const Vector3f place = GetPlace(pixel);
        const Vector3f way = place - camera.eye;
        // The ray meets the box if its intervals on the three axes overlap. The size is half an
        // edge, so 0.48 lies just within the true 0.5 and 0.52 just beyond it; what falls between
        // them is left unjudged at the edges.
        const auto isInBox = [&](float size) {
            float first = 0;
            float last = 1e9f;
            const float centres[] = {0, -1.5f, 0};
            for (int axis = 0; axis < 3; ++axis) {
                const float from = (&camera.eye.x)[axis] - centres[axis];
                // A slope of 0 would divide by zero. The tiny one gives huge bounds instead, which
                // keep or rule out this axis as a whole.
                const float slope = (&way.x)[axis] == 0 ? 1e-9f : (&way.x)[axis];
                first = std::max(first, std::min((-size - from) / slope, (size - from) / slope));
                last = std::min(last, std::max((-size - from) / slope, (size - from) / slope));
            }
            return first < last;
        };
        const bool isMirror = way.y < 0 && place.x < 0 && place.x > -4 && std::abs(place.z) < 4;
        const float light = mirrored[pixel][1] - plain[pixel][1];
        if (isMirror && isInBox(0.48f)) {
            ++inside;
            missing += light < 0.01f;
        } else if (!isInBox(0.52f) || !(place.x < 0.05f)) {
            ASSERT_LT(light, 0.01f) << pixel % Width << ", " << pixel / Width;
        }
    }
    // Makes sure that the next check has enough pixels to judge.
    EXPECT_GT(inside, 500);
    EXPECT_LT(missing, inside / 10) << "but for what the box itself hides";
}

/// A pane and an LED panel, most of which is below the floor.
TEST_F(GxMirrors, ShowNothingThatIsBehindThem) {
    using Model::Base::Material;
    constexpr float Top = 0.01f;
    constexpr float Length = 3;
    AddMirror({}, 8, 8);
    const std::vector<Texel> plain = Draw();
    // Both bodies reach from y = 0.01 down to -2.99, so only their uppermost centimetre is in
    // front of the mirror.
    Model::Base::Static& pane = AddBox({-2, Top - Length / 2, 1}, {1, Length, 0.01f});
    pane.material.material.Set(std::make_unique<Material>(builder.project.get()), false);
    pane.material.material->transparency.Set(0.5f, false);
    auto& panel = builder.AddObject<Model::Wizards::Panel>();
    panel.width.Set(1, false);
    panel.height.Set(Length, false);
    const auto white = Core::Imaging::Image::Create(
        Core::Types::Uuid::Create(), 4, 4, Core::Imaging::Alpha::Opaque, Core::Imaging::PixelFormat::Bgra8);
    std::ranges::fill(white->GetPixels(), 0xFFFFFFFF);
    auto material = std::make_unique<Material>(builder.project.get());
    material->image.Store(Model::Base::ImageStoredImageData::Create(white->GetImageData(), nullptr));
    panel.screenPart->material.material.Set(std::move(material), false);
    panel.SetTransformation(Matrix4f::CreateTranslation(2, Top - Length / 2, 1), false);
    ProjectRenderer::Get(*builder.project, *resources).BeginRealTimeFrame(true);
    const std::vector<Texel> picture = Draw();
    for (const float x : {-2.0f, 2.0f}) {
        // The line from the eye through (2, 1, 1) meets the floor at (3, 0, -2.5), which is on the
        // mirror. If the parts below the floor were mirrored upwards, they would show at this
        // pixel.
        const size_t pixel = FindPixel({x, 1, 1}); // where the lower end would be
        EXPECT_NEAR(picture[pixel][1], plain[pixel][1], 0.01f) << x;
    }
}

/// A lamp in haze below the floor.
TEST_F(GxMirrors, ShowNoHazeFromBehindThem) {
    builder.project->objects.At(0)->affectsLight.Set(true, false);
    auto& haze = builder.AddObject<Model::Base::Smoke>();
    haze.width.Set(30, false);
    haze.height.Set(30, false);
    haze.depth.Set(30, false);
    auto& ball = builder.AddObject<Model::Base::LightingShape>();
    manager.Run(1);
    ball.GetLightSphere()->UpdateState([](Model::Base::LightSphere::RealTimeState& state) {
        state.throwsLight = true;
        state.parameters.transformation = Matrix4f::CreateTranslation(2, -1.2f, 1);
        state.parameters.color = {1, 1, 1};
        state.parameters.flux = 10'000;
        state.parameters.radius = 0.1f;
    });
    const std::vector<Texel> plain = Draw();
    AddMirror({}, 8, 8);
    const std::vector<Texel> picture = Draw();
    // The mirror image of the lamp at y = -1.2 would stand here, and the line of sight meets the
    // floor within the mirror.
    const size_t pixel = FindPixel({2, 1.2f, 1});
    EXPECT_NEAR(picture[pixel][1], plain[pixel][1], 0.01f);
}

/// A polished floor shows the sky, and a black box before it.
TEST_F(GxMirrors, HideThePanoramaBehindBodies) {
    Paint(0, 0xFFFFFFFF, 1, 0);
    Paint(1, 0xFF000000, 0, 1);
    AddSky();
    AddMirror({}, 8, 8);
    camera.ambientStrength = 0;
    const std::vector<Texel> picture = Draw();
    const float beside = picture[FindPixel({-3, 0, 1})][1];
    EXPECT_GT(beside, 100);
    // This is the front of the box's mirror image. The line of sight to it crosses the floor at
    // (0, 0, 3), where the mirror is.
    EXPECT_LT(picture[FindPixel({0, -1.5f, 0.5f})][1], 0.2f * beside);
}

/// Metals get soft light as if they were matt. It doesn't lie over what they mirror, and the sky stays.
TEST_F(GxMirrors, ShowTheirPictureInsteadOfSoftLight) {
    AddSky();
    AddMirror({}, 8, 8);
    for (const float metallic : {0.0f, 0.5f, 1.0f}) {
        Paint(0, 0xFFFFFFFF, metallic, 0);
        ProjectRenderer::Get(*builder.project, *resources).BeginRealTimeFrame(true);
        // The scene is drawn without and with soft light, so that the difference of the two
        // pictures is the soft light alone.
        camera.ambientStrength = 0;
        const std::vector<Texel> sky = Draw();
        camera.ambientStrength = 1;
        const std::vector<Texel> all = Draw();
        const auto getSoftLight = [&](const Vector3f& place) {
            const size_t pixel = FindPixel(place);
            return all[pixel][1] - sky[pixel][1];
        };
        // The mirror ends at x = -4, so the floor here keeps its full soft light. On the mirror, a
        // metallic of 0.5 must leave half of that and 1 must leave none.
        const float beside = getSoftLight({-4.5f, 0, 0});
        EXPECT_GT(beside, 10);
        EXPECT_NEAR(getSoftLight({-3, 0, 1}), (1 - metallic) * beside, 0.02f * beside) << metallic;
    }
}

TEST_F(GxMirrors, AreSeenFromTheFrontOnly) {
    std::vector<const Model::Base::ReflectionPlane*> planes;
    // One more than GetMirrors is expected to return.
    for (int i = 0; i < 17; ++i)
        planes.push_back(&AddMirror({0, 0, 0}, 1, 1));
    view.SetUpView(camera);
    EXPECT_EQ(GetMirrors(planes, view).size(), 16);
    // From below, the same planes show their backs.
    camera.eye.y = -3;
    view.SetUpView(camera);
    EXPECT_TRUE(GetMirrors(planes, view).empty());
}
