/*
 * Checks two sides of rendering stills: the caption that depends on the saved view, and the
 * scaling of light values for use in other programs. The first compares whole pictures byte by
 * byte, the second works on a small buffer filled with a single brightness.
 */
#include "UI/Support/View/RenderProducer.h"

#include "Core/Imaging/HalfPixel.h"
#include "UI/Windows/SimulatorViewFixture.h"

#include <algorithm>

namespace {

using UI::Support::RenderProducer;

TEST_F(GxSimulatorView, StillsHaveTheCaptionThatTheSavedViewAsksFor) {
    SimulatorView& saved = GetSavedView();
    saved.type.Set(SimulatorView::Types::Live, false);
    const auto render = [&] {
        const Core::Imaging::PixelBuffer pixels =
            RenderProducer(*resources)
                .Render(configuration, saved, 320, 180, RenderProducer::ColorMode::Standard);
        const std::span<const uint8_t> bytes = pixels.GetBytes();
        // Copied, since the span points into a buffer that ends with the lambda.
        return std::vector(bytes.begin(), bytes.end());
    };
    const std::vector<uint8_t> bare = render();
    project->projectName.Set(U"Sample", false);
    EXPECT_TRUE(render() != bare);
    saved.projectInformation.Set(false, false);
    // Byte for byte the first picture, although the project has a name by now. That also asks that
    // the same view renders alike each time.
    EXPECT_TRUE(render() == bare);
}

/// As bright as pictures for displays: what is 18 percent grey in ordinary light stays so.
TEST(RenderProducer, WhiteIsOneForOtherPrograms) {
    Model::Base::Camera camera(nullptr);
    const struct {
        bool isAutomatic;
        float exposure;
        float light;
        // Automatic exposure puts white at 8 times the light: 60 gives 480. One step of exposure
        // halves it to 240. The result stays between 80 and 6000, as 4 and 72000 would lie
        // outside. Without automatic exposure the light doesn't count: white is 240, and two steps
        // down give 240 * 4 = 960.
        float white;
    } cases[] = {{true, 0, 60, 480},    {true, 1, 60, 240},   {true, 0, 0.5f, 80},
                 {true, 0, 9000, 6000}, {false, 0, 100, 240}, {false, -2, 100, 960}};
    for (const auto& [isAutomatic, exposure, light, white] : cases) {
        camera.automaticExposure.Set(isAutomatic, false);
        camera.exposure.Set(exposure, false);
        Core::Imaging::PixelBuffer pixels(4, 2, sizeof(Core::Imaging::HalfPixel));
        const auto pixel = pixels.GetPixels<Core::Imaging::HalfPixel>();
        std::ranges::fill(pixel, Core::Imaging::HalfPixel{light, light, light, 1.0f});
        // Scales the pixels in place and returns the white it used, so the pixels are looked at
        // afterwards.
        EXPECT_NEAR(RenderProducer::ScaleToWhite(pixels, camera), white, 0.01f * white);
        EXPECT_NEAR(pixel[7].green, light / white, 0.01f * light / white);
        // Only the colours are divided, 60 / 480 = 0.125. The alpha has to stay as it was.
        EXPECT_EQ(pixel[7].alpha, 1);
    }
}

} // namespace
