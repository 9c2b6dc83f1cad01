/*
 * Checks resources that drawing code shares: programs and fonts that are made once and handed out
 * again, the Gaussian blur and its weights, the inverse of the film curve, and the noise for haze.
 * For programs and fonts the tests compare references, to see whether a request is answered with
 * the same object. The blur runs on the device and is read back; the weights, the curve and the
 * noise are tested on the CPU without a renderer.
 */
#include "UI/Gx/Device/RenderResources.h"

#include "UI/Gx/Device/GaussianBlur.h"
#include "UI/Gx/Device/GaussianWeights.h"
#include "UI/Gx/Frame/ToneScale.h"
#include "UI/Gx/Lighting/VolumetricNoise.h"
#include "UI/Gx/ProductFixture.h"

#include <numeric>

using namespace UI::Gx;

namespace {

class GxRenderResources : public ProductFixture {};

} // namespace

TEST_F(GxRenderResources, MakeEachProgramOnce) {
    ShaderProgramCache& cache = resources->programCache;
    const std::vector<const char*> joints{"USE_JOINTS_0", ""};
    const std::vector<const char*> noJoints{"DONT_USE_JOINTS_0"};
    const auto get = [&](const std::vector<const char*>* defines) {
        return cache.GetProgram({.name = "ViewportSelectionVS", .defines = defines});
    };
    // The vector belongs to this test, yet the program is the one that resources already hold: the
    // cache goes by the contents of the defines, not by their address.
    EXPECT_EQ(get(&joints), resources->programs.viewportSelectionJointsVS);
    EXPECT_EQ(get(&noJoints), resources->programs.viewportSelectionVS);
    EXPECT_NE(get(&joints), get(&noJoints));
    EXPECT_FALSE(get(nullptr)) << "only variants are in the pack";
}

TEST_F(GxRenderResources, MakeEachFontOnce) {
    const auto font = resources->GetUiFont(12, false);
    ASSERT_TRUE(font && resources->regularFont && resources->boldFont);
    EXPECT_EQ(resources->GetUiFont(12, false), font);
    EXPECT_NE(resources->GetUiFont(12, true), font);
    const Ref<Core::FreeTypeFace> face(&resources->fontLists[0]->GetItems()[0]->GetFace());
    const auto shaped = resources->GetFreeTypeFont(face, 12, 12);
    ASSERT_TRUE(shaped);
    EXPECT_EQ(resources->GetFreeTypeFont(face, 12, 12), shaped);
    // The last number alone is enough to ask for another font.
    EXPECT_NE(resources->GetFreeTypeFont(face, 12, 14), shaped);
}

TEST_F(GxRenderResources, Blur) {
    constexpr uint32_t Side = 64;
    std::vector<std::array<float, 4>> texels(Side * Side);
    // The first two channels hold the texel's own place, so a shifted or flipped copy shows.
    for (uint32_t i = 0; i < texels.size(); ++i)
        texels[i] = {static_cast<float>(i % Side), static_cast<float>(i / Side), 5, 1};
    const TextureDescriptor descriptor{.flags = TextureFlags::ShaderReadable | TextureFlags::Target,
                                       .format = TextureFormat::Rgba32F,
                                       .width = Side,
                                       .height = Side};
    GaussianBlur blur{.between = renderer->CreateTexture(descriptor, {}),
                      .destination = renderer->CreateTexture(descriptor, {}),
                      .width = Side,
                      .height = Side};
    // Uploads the texels as they are at the time of the call, so changes to them and to blur take
    // effect in the next run. A texel has 16 bytes, four floats.
    const auto run = [&] {
        blur.source = renderer->CreateTexture(
            descriptor, {reinterpret_cast<const uint8_t*>(texels.data()), texels.size() * 16});
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        GaussianBlurPass(buffer, *resources, blur);
        buffer.Commit();
        return Read<std::array<float, 4>>(blur.destination);
    };
    EXPECT_EQ(run(), texels) << "radius 0 copies";

    // A single bright texel spreads in both directions, and nothing of it is lost.
    std::ranges::fill(texels, std::array<float, 4>{});
    // With 31 taps to each side of column 32 the spot reaches from column 1 to 63. Nothing falls
    // off the picture, so the sum can stay 1.
    texels[32 * Side + 32] = {1, 1, 1, 1};
    blur.radius = 40;
    const auto spot = run();
    const auto at = [&](uint32_t x, uint32_t y) { return spot[y * Side + x][0]; };
    EXPECT_NEAR(
        std::accumulate(spot.begin(), spot.end(), 0.0, [](double sum, auto& t) { return sum + t[0]; }), 1,
        1e-4);
    EXPECT_GT(at(32, 32), at(40, 32));
    // Opposite offsets, (-10, -2) and (10, 2), must get the same; so must the same offset along y
    // and along x, which compares the two directions of the blur.
    EXPECT_NEAR(at(22, 30), at(42, 34), 1e-7);
    EXPECT_NEAR(at(32, 22), at(22, 32), 1e-7);
    EXPECT_GT(at(1, 32), 0);
    EXPECT_EQ(at(0, 32), 0) << "63 taps";

    // A part only; and broken texels don't spread.
    blur.radius = 2;
    blur.usedWidth = blur.usedHeight = 32;
    std::ranges::fill(texels, std::array<float, 4>{2, 2, 2, 2});
    texels[10 * Side + 10] = {std::nanf(""), -5, INFINITY, 1};
    const auto part = run();
    // Column 33 lies outside the 32 used ones, so none of the 2s may appear there.
    EXPECT_EQ(part[33], (std::array<float, 4>{0, 0, 0, 1}));
    // Taps beyond the edge must not darken the corners of an even picture.
    EXPECT_NEAR(part[0][0], 2, 1e-5);
    EXPECT_NEAR(part[31 * Side + 31][0], 2, 1e-5) << "at its last corner, too";
    // A NaN fails both comparisons. The upper bound is the largest finite number of a 16-bit
    // float.
    for (const float value : part[10 * Side + 10])
        EXPECT_TRUE(value > 0 && value < 65504) << value;
}

TEST(GaussianWeights, AddUpToOne) {
    // There are 2 * radius + 1 taps up to a radius of 31; larger radii keep the 63 taps.
    for (const auto& [radius, count] : {std::pair{0U, 1U}, {5, 11}, {31, 63}, {40, 63}}) {
        const GaussianWeights weights(radius);
        EXPECT_EQ(weights.count, count);
        EXPECT_NEAR(std::accumulate(weights.taps.begin(), weights.taps.end(), 0.0F,
                                    [](float sum, const GaussianTap& tap) { return sum + tap.weight; }),
                    1, 1e-6);
    }
}

/// Computed with the formulas of the Academy in double precision.
TEST(ToneScale, InvertsTheFilmCurve) {
    const ToneScale scale(100, 0);
    // Luminances with the light that causes them. Beyond the 100 of the scale the light stays at
    // the maximum, so 2000 gives the same as 100.
    const std::pair<float, float> cases[] = {{0.00001F, 0.18F / 32768},
                                             {4.8F, 0.18F},
                                             {7.5F, 0.2434F},
                                             {100, scale.maximum.x},
                                             {2000, scale.maximum.x}};
    // The quotient makes the tolerance relative; the smallest light is 32768 times below 0.18, and
    // a fixed tolerance would let nearly anything pass there.
    for (const auto& [luminance, light] : cases)
        EXPECT_NEAR(InverseToneScale(luminance, scale) / light, 1, 1e-3) << luminance;
    // A quarter of 0.18: the 2 stands for two halvings.
    EXPECT_NEAR(InverseToneScale(4.8F, ToneScale(1000, 2)), 0.045, 1e-5);
    float last = 0;
    // Ends before 100, from where the light no longer grows.
    for (float luminance = 0.0002F; luminance < 100; luminance *= 1.1F) {
        const float light = InverseToneScale(luminance, scale);
        EXPECT_GT(light, last) << luminance;
        last = light;
    }
}

/// As the haze reads it: with the contrast evened out.
TEST(VolumetricNoise, ContinuesWithoutASeam) {
    constexpr uint32_t Side = VolumetricNoiseSide;
    const std::vector<uint8_t> texels = GenerateVolumetricNoise();
    // Mixing two independent samples with weights t and 1 - t lowers their contrast by the root of
    // t * t + (1 - t) * (1 - t), and the division takes that back. Halfway along one axis the
    // factor is 0.5, so the distance from the middle, 127.5, grows 1.41 times.
    const auto get = [&](const std::array<uint32_t, 3>& place) {
        float evenness = 1;
        for (const uint32_t index : place) {
            const float t = static_cast<float>(index) / Side;
            evenness *= t * t + (1 - t) * (1 - t);
        }
        return (static_cast<float>(texels[place[0] + Side * place[1] + Side * Side * place[2]]) - 127.5F) /
               std::sqrt(evenness);
    };
    for (size_t axis = 0; axis < 3; ++axis) {
        std::vector<double> steps; ///< from each layer to the next: the root of the mean square
        for (uint32_t layer = 0; layer < Side; ++layer) {
            double sum = 0;
            for (uint32_t i = 0; i < Side * Side; ++i) {
                // One of the other two axes keeps i % Side and the next gets i / Side, so that i
                // visits the whole layer.
                std::array<uint32_t, 3> place{i % Side, i % Side, i % Side};
                place[(axis + 1) % 3] = i / Side;
                place[axis] = layer;
                const float here = get(place);
                place[axis] = (layer + 1) % Side;
                sum += std::pow(get(place) - here, 2);
            }
            steps.push_back(std::sqrt(sum / (Side * Side)));
        }
        // The last step leads from the last layer back to the first, through the remainder above.
        // It may not exceed the largest step inside the volume, or the seam would be visible where
        // the noise repeats.
        EXPECT_LE(steps.back(), *std::max_element(steps.begin(), steps.end() - 1)) << "axis " << axis;
    }
    // The noise must use the range of a byte up to at least one of its ends.
    EXPECT_TRUE(*std::ranges::max_element(texels) == 255 || *std::ranges::min_element(texels) == 0);
    EXPECT_EQ(SimplexNoise3(0, 0, 0), 0);
}
