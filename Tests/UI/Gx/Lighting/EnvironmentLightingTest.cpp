/*
 * Looks at panoramas through a narrow camera at the origin and checks how bright the middle of the
 * view is. A test paints a panorama by a function of its pixels, which goes through an EXR file
 * into the project and the lighting. Each look then updates the lighting, fills a small G-buffer,
 * draws the background and the lighting over it, and reads the result. Without a surface the view
 * shows the sky itself, with one the light that the sky throws on it. A panorama value of 1 is
 * expected to read as 500.
 */
#include "UI/Gx/Lighting/EnvironmentLighting.h"

#include "Core/Imaging/Exr.h"
#include "Core/Imaging/HalfPixel.h"
#include "DefaultConfiguration.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/EnvironmentImage.h"
#include "TemporaryFolder.h"
#include "UI/Gx/PictureFixture.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/ViewState.h"

using namespace UI::Gx;
using Core::Types::Composite::Vector3f;

namespace {

// Twice as wide as high, for a full turn by half a turn: each pixel covers about 1.4 degrees.
constexpr uint32_t Width = 256;
constexpr uint32_t Height = 128;

/// A project with panoramas.
class GxEnvironmentLighting : public PictureFixture {
protected:
    template <typename GetLight>
    Model::Base::EnvironmentImage& AddPanorama(GetLight getLight) {
        const Core::Imaging::PixelBuffer pixels(Width, Height, sizeof(Core::Imaging::HalfPixel));
        const auto pixel = pixels.GetPixels<Core::Imaging::HalfPixel>();
        for (uint32_t i = 0; i < Width * Height; ++i) {
            const float light = getLight(i % Width, i / Width);
            // The three colours are equal, so the green that the tests read stands for the others
            // too.
            pixel[i] = {light, light, light, 1.0f};
        }
        const auto path = Core::Types::String::FromUtf8(folder_ / "Panorama.exr");
        EXPECT_TRUE(Core::Imaging::EncodeExr(path, Width, Height, pixels));
        auto node = std::make_unique<Model::Base::EnvironmentImage>(project.get());
        node->image.Store(Model::Base::ImageStoredImageData::Create(
            Core::Imaging::ImageData::LoadFromFile(path), project->imageStore.Get()));
        auto& added =
            static_cast<Model::Base::EnvironmentImage&>(*project->objects.AppendWithoutUndo(std::move(node)));
        // Being in the project isn't enough: the lighting is told of each panorama separately.
        lighting->AddInstance(added);
        return added;
    }

    /// What the view shows of the panorama when it looks there; with surfaces, those that fill it.
    std::vector<Texel> Look(const Vector3f& direction, const std::string& surface = {}) {
        constexpr uint32_t Side = 9;
        view.SetUpView({.eye = {}, .target = direction, .up = {0, 1, 0}, .fieldOfView = 10});
        const auto bounds = MakePicture(Side, Side);
        RenderPassDescriptor gBuffer;
        const TextureFormat formats[] = {TextureFormat::Rg11B10F, TextureFormat::Rg11B10F,
                                         TextureFormat::Rgba8};
        for (size_t i = 0; i < std::size(formats); ++i)
            gBuffer.colors[i].texture = MakeTarget(formats[i], Side, Side);
        // Where no surface is drawn, the lighting pass reads these cleared values.
        gBuffer.colors[1].clearColor = {0.5f, 0.5f, 0.5f, 1};
        RenderPassDescriptor pass;
        pass.colors[0].texture = bounds;
        const RenderCommandEncoder::View eye{view.view, view.projection};

        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        // Recorded ahead of both passes, which draw with what it prepares.
        lighting->Update(buffer);
        {
            // Opened even without a surface, since the targets still have to be cleared. Its block
            // ends before the next pass reads them as textures.
            RenderCommandEncoder encoder(buffer, gBuffer);
            if (!surface.empty()) {
                encoder.state.vertexProgram = resources->programs.screenspaceVS;
                // The raw string ends at the first bracket followed by a quote, which is right
                // behind "PackSurface(". So the surface becomes the first argument, and the
                // closing bracket comes from the last piece.
                encoder.state.fragmentProgram = CompileFragment(*renderer, R"(
                    #include "Gx/Source/Lighting/Surface.glsl"
                    layout(location = 0) out vec3 target0;
                    layout(location = 1) out vec3 target1;
                    layout(location = 2) out vec4 target2;
                    void main() { PackSurface()" + surface + ", target0, target1, target2); }");
                encoder.Draw(Primitive::TriangleList, 3, 0);
            }
        }
        {
            RenderCommandEncoder encoder(buffer, pass);
            encoder.SetViews({&eye, 1});
            lighting->DrawBackground(encoder, view);
            // The G-buffer goes into slots 1 to 3; slot 0 is left as it is.
            for (size_t i = 0; i < std::size(formats); ++i)
                encoder.state.textures[i + 1] = gBuffer.colors[i].texture;
            lighting->DrawLighting(encoder, view);
        }
        buffer.Commit();
        return Read<Texel>(bounds);
    }
    float LookAtMiddle(const Vector3f& direction, const std::string& surface = {}) {
        // Texel 40 is row 4, column 4 of the 9 by 9, and 1 is its green.
        return Look(direction, surface)[40][1];
    }

    // Stands before the view, which is constructed from it.
    const DefaultConfiguration configuration;
    ViewState view{configuration, {0, 0, 9, 9}};
    const std::unique_ptr<Model::Base::Project> project = Model::Base::Project::Create();
    const std::unique_ptr<EnvironmentLighting> lighting = std::make_unique<EnvironmentLighting>(*resources);

private:
    const TemporaryFolder folder_;
};

} // namespace

TEST_F(GxEnvironmentLighting, AnEvenSkyLightsEvenly) {
    EXPECT_EQ(LookAtMiddle({0, 0, -1}), 0) << "without a panorama";
    Model::Base::EnvironmentImage& sky = AddPanorama([](uint32_t, uint32_t) { return 1.0f; });
    // Adding a panorama doesn't make it ready; the update within a look does.
    EXPECT_EQ(lighting->CountReady(view), 0);
    // Blurring an even sky must not change it, so a level that is darker or brighter than the
    // others shows up here.
    for (const float blur : {0.0f, 0.02f, 0.25f, 0.5f, 0.75f, 1.0f}) { // the specular map, level by level
        sky.blur.Set(blur, false);
        EXPECT_NEAR(LookAtMiddle({0.3f, 0.5f, 1}), 500, 10) << blur;
    }
    EXPECT_EQ(lighting->CountReady(view), 1);

    // Green is that of the white D65, which surfaces bring along.
    const std::string white = "vec3(0.97751, 1.00279, 1.07905)";
    // Both surfaces face the camera, which looks along -z, so they are lit by the sky behind it.
    const std::string matt = "Surface(" + white + ", vec3(0, 0, 1), 0, 1, 0, 1)";
    const std::string mirror = "Surface(" + white + ", vec3(0, 0, 1), 1, 0, 0, 1)";
    EXPECT_NEAR(LookAtMiddle({0, 0, -1}, mirror), 500, 10);
    const float light = LookAtMiddle({0, 0, -1}, matt);
    EXPECT_GT(light, 500);
    EXPECT_LT(light, 520) << "a little is mirrored, too";
    sky.lightingIntensity.Set(0.5f, false);
    // The intensity scales the light on surfaces in proportion.
    EXPECT_NEAR(LookAtMiddle({0, 0, -1}, matt), light / 2, 1);
}

TEST_F(GxEnvironmentLighting, ThePanoramaStandsTheRightWayRound) {
    // Its middle is bright, and so is the right half of the upper edge.
    Model::Base::EnvironmentImage& sky = AddPanorama([](uint32_t x, uint32_t y) {
        // The bright patch is 39 pixels or about 55 degrees wide, far more than the 10 degrees of
        // the view, so the middle of the view lies well inside.
        const bool isMiddle =
            x > Width / 2 - 20 && x < Width / 2 + 20 && y > Height / 2 - 20 && y < Height / 2 + 20;
        return isMiddle ? 1.0f : y < Height / 4 && x > Width / 2 ? 2.0f : 0.0f;
    });
    EXPECT_NEAR(LookAtMiddle({0, 0, -1}), 500, 5);
    EXPECT_EQ(LookAtMiddle({0, 0, 1}), 0);
    // Leans a little to the side: straight up would be parallel to the up vector of the view, and
    // on the border between the bright and the dark half.
    EXPECT_NEAR(LookAtMiddle({0.3f, 1, 0}), 1000, 10);
    EXPECT_EQ(LookAtMiddle({-0.3f, 1, 0}), 0);
    EXPECT_EQ(LookAtMiddle({0.3f, -1, 0}), 0);
    sky.rotation.Set(90, false);
    const float right = LookAtMiddle({1, 0, 0});
    const float left = LookAtMiddle({-1, 0, 0});
    // The patch has to be on one side and gone from the other; the sum leaves open which way a
    // positive angle turns.
    EXPECT_NEAR(right + left, 500, 5);
    EXPECT_EQ(LookAtMiddle({0, 0, -1}), 0);

    // It would read 4500 if it were shown or added to the first. It still gets ready, hence the
    // count of 2.
    AddPanorama([](uint32_t, uint32_t) { return 9.0f; });
    EXPECT_EQ(LookAtMiddle({0, 0, -1}), 0) << "only the first one is shown";
    EXPECT_EQ(lighting->CountReady(view), 2);
}
