/*
 * Turns made-up light into finished pictures and checks hue, banding, exposure, broken texels and
 * glare. Develop fills the main target from a function of the pixel's place, runs the
 * post-processing and returns the 8-bit result; ReadLight shows what the main target holds
 * afterwards. Targets and post-processing live on between calls, so the exposure can follow a
 * series of frames. SetSize makes them anew, which tests use when a picture must not depend on
 * earlier ones.
 */
#include "UI/Gx/Frame/PostProcessing.h"

#include "Core/Types/ColorMatrix.h"
#include "DefaultConfiguration.h"
#include "UI/Gx/Frame/ToneScale.h"
#include "UI/Gx/PictureFixture.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/ViewState.h"

#include <cmath>
#include <functional>

using namespace UI::Gx;

namespace {

/// Develops made-up light into pictures.
class GxPostProcessing : public PictureFixture {
protected:
    using Light = std::function<Texel(uint32_t x, uint32_t y)>;
    using Picture = std::vector<uint32_t>;

    GxPostProcessing() {
        // Automatic exposure and glare start switched off, so a test meets only those that it
        // turns on itself.
        view.options.quality = 5;
        camera.automaticExposure = false;
        camera.bloom = 0;
    }

    void SetSize(int32_t width, int32_t height) {
        view.pixels = view.unscaled = {0, 0, width, height};
        targets_ = std::make_unique<RenderTargets>(*renderer);
        postProcessing_ = std::make_unique<PostProcessing>(*resources, *targets_);
        output_ = MakeTarget(TextureFormat::Bgra8Srgb, view.pixels.width, view.pixels.height);
    }

    // The light is asked for row by row from the top, and the returned pixels have the same order,
    // so the pixel at x, y is at y * width + x. The seconds are handed to the post-processing as
    // the time for this frame; with 0 the exposure has no time to adapt.
    Picture Develop(const Light& light, float seconds = 0) {
        if (!targets_)
            SetSize(1280, 720);
        const auto width = static_cast<uint32_t>(view.pixels.width);
        const auto height = static_cast<uint32_t>(view.pixels.height);
        std::vector<Texel> texels;
        texels.reserve(width * height);
        for (uint32_t y = 0; y < height; ++y)
            for (uint32_t x = 0; x < width; ++x)
                texels.push_back(light(x, y));
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        // The targets have to exist before the draw below can write into the main one.
        targets_->EnsureFixedTargets(buffer);
        targets_->EnsureFrameTargets(buffer, view, false);
        DrawFullScreen(buffer, *resources,
                       {.target = (*targets_)[Target::Main],
                        .program = resources->programs.pointInterpolationFS,
                        .textures = {MakePicture(width, height, texels)}});
        postProcessing_->Render(buffer, view, camera, targets_->GetFrameSize(), seconds, output_);
        buffer.Commit();
        return Read<uint32_t>(output_);
    }

    std::vector<Texel> ReadLight() {
        return Draw(view.pixels.width, view.pixels.height, resources->programs.pointInterpolationFS,
                    {(*targets_)[Target::Main]});
    }

    // Gives red, green and blue in this order. Bgra8 keeps blue in the lowest byte of the integer,
    // so 0xFF102030 becomes {16, 32, 48}.
    static std::array<int, 3> GetColor(uint32_t pixel) {
        return {static_cast<int>(pixel >> 16 & 255), static_cast<int>(pixel >> 8 & 255),
                static_cast<int>(pixel & 255)};
    }

    /// The light of a lamp or a grey card. 1 becomes 1.0 after exposure.
    static Texel MakeLight(float x, float y, float luminance) {
        // Luminance comes in units of 100 cd/m2, hence the factor.
        const auto light = Core::Types::ConvertXyzToAp1(Core::Types::XyyColor(x, y, luminance * 100).ToXyz());
        return {light.x, light.y, light.z, 1};
    }
    static Texel MakeGrey(float luminance) { return MakeLight(0.31271f, 0.32902f, luminance); }

    const DefaultConfiguration configuration;
    ViewState view{configuration, {0, 0, 1280, 720}};
    CameraViewParameters camera;

private:
    std::unique_ptr<RenderTargets> targets_;
    // Declared after the targets that it was made with, so it is destroyed before them.
    std::unique_ptr<PostProcessing> postProcessing_;
    Ref<TextureHandle> output_;
};

} // namespace

TEST_F(GxPostProcessing, ColoursKeepTheirHue) {
    const struct {
        Texel light;
        std::array<int, 3> color;
    } cases[] = {
        {MakeLight(0.14f, 0.045f, 2), {120, 120, 255}}, // a blue LED
        {MakeGrey(0.18f), {77, 77, 77}},
        {MakeGrey(1), {174, 174, 174}},
        {{}, {0, 0, 0}},
    };
    // The four cases stand side by side as stripes of 320 pixels. Each is read in its middle, at
    // half the height: case 1 at column 320 + 160 = 480.
    const Picture picture = Develop([&](uint32_t x, uint32_t) { return cases[x / 320].light; });
    for (size_t i = 0; i < std::size(cases); ++i) {
        const std::array<int, 3> color = GetColor(picture[1280 * 360 + 320 * i + 160]);
        for (size_t j = 0; j < 3; ++j)
            EXPECT_NEAR(color[j], cases[i].color[j], 2) << i << ", " << j;
    }
}

TEST_F(GxPostProcessing, DarkGradientsHaveNoBands) {
    constexpr uint32_t Width = 1920;
    constexpr uint32_t Height = 720;
    SetSize(Width, Height);
    const ToneScale plain(100, 0);
    const ToneScale curve(100, std::log2(InverseToneScale(7.5f, plain) / 0.18f));
    // Runs from 4 to 12 in steps of the 8-bit output, so one step is 1920 / 8 = 240 pixels wide.
    // Plain rounding would be wrong by up to half a step, also on average over a small area, which
    // is more than the 0.25 allowed below.
    const auto getStep = [](uint32_t x) { return 4 + 8 * (static_cast<float>(x) + 0.5f) / Width; };
    std::vector<Texel> row;
    for (uint32_t x = 0; x < Width; ++x) {
        const float srgb = getStep(x) / 255;
        // Works backwards from the wanted sRGB value through linear light and the inverse curve,
        // so that developing this light should lead to the wanted value again.
        row.push_back(
            MakeGrey(InverseToneScale(100 * Core::Types::ConvertSrgbToLinear({srgb, srgb, srgb}).x, curve)));
    }
    const Light light = [&](uint32_t x, uint32_t) { return row[x]; };
    const Picture picture = Develop(light);
    double worst = 0;
    for (uint32_t top = 0; top + 17 <= Height; top += 13)
        for (uint32_t left = 0; left + 17 <= Width; left += 5) {
            double sum = 0;
            for (uint32_t i = 0; i < 17 * 17; ++i)
                sum += GetColor(picture[(top + i / 17) * Width + left + i % 17])[1];
            // The mean of a square of 17 x 17 pixels is compared with the step at its middle
            // column, left + 8.
            worst = std::max(worst, std::abs(sum / (17 * 17) - getStep(left + 8)));
        }
    EXPECT_LT(worst, 0.25);
    EXPECT_EQ(Develop(light), picture) << "nothing flickers that stands still";
}

/// An area of 100 cd/m2 in a dark picture.
TEST_F(GxPostProcessing, ExposeForWhatIsLit) {
    camera.automaticExposure = true;
    constexpr uint32_t Pixels = 1280 * 720;
    const struct {
        double part;
        uint32_t lens; ///< pixels of a lens that looks at the camera
        int grey;
    } cases[] = {{1, 0, 120}, {0.5, 0, 131}, {0.1, 0, 154}, {0.02, 0, 174}, {0.1, 460, 148}};
    for (const auto& [part, lens, grey] : cases) {
        SetSize(1280, 720); // nothing was seen before
        const Picture picture = Develop([&, end = part * Pixels](uint32_t x, uint32_t y) {
            // Pixels are lit in reading order from the top, and the lens takes the last ones of
            // the picture. With a lens of 0 the first condition is never true, as Pixels - i is at
            // least 1.
            const uint32_t i = y * 1280 + x;
            return Pixels - i <= lens ? MakeGrey(300) : i < end ? MakeGrey(1) : Texel{};
        });
        // This is pixel 7000, which is lit in all cases: even 2 % of the picture are 18432 pixels.
        EXPECT_NEAR(GetColor(picture[1280 * 5 + 600])[1], grey, 3) << part;
    }
}

TEST_F(GxPostProcessing, TheExposureFollowsTheShow) {
    camera.automaticExposure = true;
    const auto develop = [&](float luminance, float seconds) {
        return GetColor(
            Develop([&](uint32_t, uint32_t) { return MakeGrey(luminance / 100); }, seconds)[1280 * 360])[1];
    };
    // Ten frames of half a second give the exposure five seconds to settle.
    const auto developLater = [&](float luminance) {
        for (int i = 0; i < 9; ++i)
            develop(luminance, 0.5f);
        return develop(luminance, 0.5f);
    };
    const int dark = develop(10, 1);
    // No time passes in this frame, so it is still exposed for the dim light before.
    EXPECT_GT(develop(1000, 0), dark + 100) << "dazzled";
    const int bright = developLater(1000);
    EXPECT_NEAR(developLater(200), bright, 2);
    EXPECT_NEAR(developLater(10), dark, 2);
    EXPECT_LT(dark, bright - 50) << "a dim stage stays dim";
    camera.automaticExposure = false;
    // This bright frame with fixed exposure must leave no trace in the next automatic one.
    develop(1000, 0);
    camera.automaticExposure = true;
    EXPECT_NEAR(develop(10, 0), dark, 1) << "switched on again, it begins anew";
}

TEST_F(GxPostProcessing, BrokenTexelsStayAlone) {
    // Exposure and glare both gather light from many texels, where a single NaN or infinity could
    // spoil the whole sum.
    camera.automaticExposure = true;
    camera.bloom = 0.1f;
    const Picture sound = Develop([](uint32_t, uint32_t) { return MakeGrey(1); });
    // Starts without the exposure of the sound picture, as that one did, so the two can be
    // compared.
    SetSize(1280, 720);
    const Picture picture = Develop([](uint32_t x, uint32_t y) {
        const float broken = x == 300 ? std::nanf("") : INFINITY;
        return y == 300 && (x == 300 || x == 900) ? Texel{broken, broken, broken} : MakeGrey(1);
    });
    int changed = 0;
    for (size_t i = 0; i < picture.size(); ++i)
        changed += std::abs(GetColor(picture[i])[1] - GetColor(sound[i])[1]) > 1;
    // Each of the two broken texels may change a block of 3 x 3 pixels.
    EXPECT_LE(changed, 2 * 9) << "only where they are, and their smoothed edges";
}

TEST_F(GxPostProcessing, GlareDoesNotFlickerWhenALampMoves) {
    camera.bloom = 0.1f;
    double least = INFINITY;
    double most = 0;
    // The lamp of 2 x 2 pixels takes 4 x 4 neighbouring places, and so each offset within a block
    // of four pixels.
    for (uint32_t i = 0; i < 16; ++i) {
        const uint32_t left = 600 + i % 4;
        const uint32_t top = 300 + i / 4;
        // Relies on unsigned wrap-around: left of the lamp, x - left becomes huge and fails the
        // comparison, so no lower bound is needed.
        const auto isLamp = [&](uint32_t x, uint32_t y) { return x - left < 2 && y - top < 2; };
        Develop([&](uint32_t x, uint32_t y) { return isLamp(x, y) ? Texel{60000, 60000, 60000} : Texel{}; });
        const std::vector<Texel> light = ReadLight();
        double sum = 0;
        // Leaves out the lamp itself, whose 4 x 60000 would drown changes of the glare around it.
        for (uint32_t j = 0; j < light.size(); ++j)
            sum += isLamp(j % 1280, j / 1280) ? 0 : light[j][1];
        least = std::min(least, sum);
        most = std::max(most, sum);
    }
    // Without glare the sums would be 0, and the comparison below would tell nothing.
    EXPECT_GT(least, 1000);
    EXPECT_LT(most, least * 1.05);
}
