/*
 * Runs shaders on small pictures and compares the texels they return with values worked out on the
 * processor. Draw takes a size, a program, and where needed input pictures and parameters, and
 * hands the result back as a list of texels, row by row. Some tests compile a short shader around
 * the lighting functions, and others use the renderer's own programs, feeding the result of one
 * into the next as the light meter does.
 */
#include "UI/Gx/PictureFixture.h"

#include <cmath>
#include <numbers>

using namespace UI::Gx;
using GxLightPrograms = PictureFixture;
using Texel = PictureFixture::Texel;

/// Under a sky of luminance 1 a surface shows the share of light that it reflects. Summed up from single
/// directions, it must be what the table for panoramas says.
TEST_F(GxLightPrograms, SurfacesReflectEquallyFromLampsAndPanoramas) {
    // Columns run over the cosine between normal and eye, and rows over roughness. The last texel
    // of the first row is a smooth surface seen from straight above, which reflects everything.
    const auto table = Draw(
        256, 256, renderer->CreateProgram({.kind = ProgramKind::Fragment, .name = "IBLPrecalculateBRDFLUT"}));
    EXPECT_NEAR(table[255][0], 1, 0.02);
    EXPECT_NEAR(table[255][1], 0, 0.02);

    // Steps of equal height and equal angle cut the half sphere into 65536 parts of the same solid
    // angle, so each direction has the same weight. The columns have roughness 0.2 to 0.95, and
    // the rows cosines 0.3, 0.6 and 0.9.
    const auto sums = Draw(4, 3, CompileFragment(*renderer, R"(
        #include "Gx/Source/Lighting/SurfaceLight.glsl"
        layout(location = 0) out vec4 color;
        void main() {
            Surface metal = Surface(vec3(0.5, 1, 0), vec3(0, 0, 1), 1, 0.2 + 0.25 * floor(gl_FragCoord.x), 0, 1);
            float nv = 0.3 * gl_FragCoord.y + 0.15;
            vec3 toEye = vec3(sqrt(1 - nv * nv), 0, nv);
            vec3 sum = vec3(0);
            for (int i = 0; i < 256; ++i)
                for (int j = 0; j < 256; ++j) {
                    float z = (float(i) + 0.5) / 256;
                    float angle = (float(j) + 0.5) / 256 * 2 * Pi;
                    vec3 toLight = vec3(vec2(cos(angle), sin(angle)) * sqrt(1 - z * z), z);
                    sum += ReflectLight(metal, toEye, toLight, vec3(2 * Pi / 65536));
                }
            color = vec4(sum, 1);
        })"));
    for (uint32_t y = 0; y < 3; ++y) {
        for (uint32_t x = 0; x < 4; ++x) {
            const double nv = 0.3 * (y + 0.5) + 0.15;
            const double roughness = 0.2 + 0.25 * x;
            // Finds the texel for the same surface: a roughness of 0.2 gives 50.7 and so row 51,
            // and a cosine of 0.3 gives 76.8 and so column 76.
            const Texel& part = table[static_cast<size_t>(std::lround(roughness * 256 - 0.5)) * 256 +
                                      static_cast<size_t>(nv * 256)];
            const Texel& sum = sums[y * 4 + x];
            // The table holds a factor for the surface's color and a part added to it. The colors
            // 0.5, 1 and 0 test both together and the second alone.
            EXPECT_NEAR(sum[0], 0.5 * part[0] + part[1], 0.03) << nv << ", " << roughness;
            EXPECT_NEAR(sum[1], part[0] + part[1], 0.03) << nv << ", " << roughness;
            EXPECT_NEAR(sum[2], part[1], 0.03) << nv << ", " << roughness;
        }
    }
}

/// Wood, and something green, in red, green, blue and white light.
TEST_F(GxLightPrograms, ThingsHaveTheHueOfDeepLight) {
    const auto seen = Draw(4, 2, CompileFragment(*renderer, R"(
        #include "Gx/Source/Lighting/SurfaceLight.glsl"
        layout(location = 0) out vec4 color;
        void main() {
            vec3 thing = ToAcesCg(gl_FragCoord.y < 1 ? vec3(0.5, 0.2, 0.05) : vec3(0, 0.3, 0));
            int light = int(gl_FragCoord.x);
            vec3 parts = light == 3 ? vec3(1) : vec3(light == 0, light == 1, light == 2);
            color = vec4(ToRec709 * Tint(thing, White * ToAcesCg(parts)), 1);
        })"));
    // Leaves out the white column: 5 is the second row under blue light, at index 6. Even a thing
    // without any blue must show some there, and hardly any red or green.
    for (size_t i = 0; i < 6; ++i) {
        const Texel& texel = seen[i / 3 * 4 + i % 3];
        const float own = texel[i % 3];
        EXPECT_GT(own, 0.01f) << i;
        for (size_t j = 1; j < 3; ++j)
            EXPECT_LT(texel[(i + j) % 3], 0.03f * own) << i;
    }
    for (const auto& [texel, white] : {std::pair{seen[3], Texel{0.5f, 0.2f, 0.05f}}, {seen[7], {0, 0.3f, 0}}})
        for (size_t i = 0; i < 3; ++i)
            EXPECT_NEAR(texel[i], white[i], 1e-3f);
}

TEST_F(GxLightPrograms, MeterWhatIsLit) {
    const RenderPrograms& programs = resources->programs;
    constexpr uint32_t Width = 130; // cells of two and three pixels
    constexpr uint32_t Height = 70;
    // Goes through the whole chain, from 512 x 8 cells over 64 parts to a single value. The flag
    // at the end makes it count at once, without an earlier value to adapt from.
    const auto measure = [&](const std::vector<Texel>& light) {
        const auto cells =
            Draw(512, 8, programs.luminanceInitialFS, {MakePicture(Width, Height, light)}, {Width, Height});
        const auto parts = Draw(64, 1, programs.luminanceDownscaleFS, {MakePicture(512, 8, cells)});
        return Draw(1, 1, programs.luminanceFinalFS, {MakePicture(64, 1, parts)}, {0, true})[0][0];
    };
    std::vector<Texel> light(Width * Height);
    EXPECT_EQ(measure(light), 10) << "a blackout stays dark";
    std::ranges::fill(light, Texel{5000, 5000, 5000});
    // However bright the picture, the result ends at 750, as it ends at 10 in the dark.
    EXPECT_NEAR(measure(light), 750, 0.1);

    // The upper tenth is lit. One broken texel doesn't matter, nor does a lens that looks at the camera.
    std::ranges::fill(light, Texel{});
    std::fill_n(light.begin(), Width * Height / 10, Texel{100, 100, 100});
    const float lit = measure(light);
    // The geometric mean of 60 and 31.6. The latter is the root of the mean square: a tenth of the
    // texels at 100 squared gives 1000.
    EXPECT_NEAR(lit, std::sqrt(60 * 31.6), 0.1);
    light.back() = {std::nanf(""), 100, 100};
    EXPECT_NEAR(measure(light), lit, 0.1);
    light.back() = {INFINITY, INFINITY, INFINITY};
    // The infinite texel counts as 1000, so its square adds 1e6 / 9100, about 110, to the 1000.
    // The result rises only from about 43.5 to 44.7.
    EXPECT_NEAR(measure(light), std::sqrt(60 * std::sqrt(1000 + 1e6 / (Width * Height))), 0.1);
}

TEST_F(GxLightPrograms, TheEyeAdaptsEquallyFastBothWays) {
    // The parameters are whole numbers, so the seconds travel as the bits of their float.
    const auto adapt = [&](float now, float before, float seconds) {
        return Draw(1, 1, resources->programs.luminanceFinalFS,
                    {MakePicture(64, 1, std::vector<Texel>(64, {now})), MakePicture(1, 1, {{before}})},
                    {std::bit_cast<uint32_t>(seconds), false})[0][0];
    };
    // After half a second, 1 - 1/e or 63 percent of the way is done, measured in ratios and not in
    // differences. The 1000 is held at 750, which is 75 times 10, so the eye arrives at about 153.
    EXPECT_NEAR(adapt(1000, 10, 0.5f), 10 * std::pow(75, 1 - 1 / std::numbers::e), 0.5);
    EXPECT_NEAR(adapt(60, 1000, 0.5f), 1000 * std::pow(0.06, 1 - 1 / std::numbers::e), 0.1);
    EXPECT_EQ(adapt(10, 1000, 0), 1000);
}

/// Half pictures have depth and normals of the same pixel.
TEST_F(GxLightPrograms, HalfSizesTakeOneTexelOfFour) {
    std::vector<Texel> texels(16 * 8);
    for (size_t i = 0; i < texels.size(); ++i)
        texels[i][0] = static_cast<float>(i);
    const auto half = Draw(8, 4, resources->programs.pointInterpolationFS, {MakePicture(16, 8, texels)});
    // Takes the upper left texel of each four and no average: index 9 is column 1 of row 1, and
    // comes from column 2 of row 2, which holds 2 * 16 + 2 = 34.
    for (size_t i = 0; i < half.size(); ++i)
        EXPECT_EQ(half[i][0], i / 8 * 32 + i % 8 * 2);
    EXPECT_EQ(Draw(16, 8, resources->programs.pointInterpolationFS, {MakePicture(16, 8, texels)}), texels);
}
