/*
 * Draws shadow maps of boxes and compares what the lighting shader reads from them with rays
 * traced on the processor. A test adds boxes, chooses a technique, draws a map with DrawBeam() or
 * DrawCube(), and has Read() or ExpectShadows() sample it over a grid of points. Drawing leaves
 * the light's position, matrices and casters in members that reading relies on, so a map has to be
 * read before a different light is drawn. Further tests check blur radii and the hash of the
 * casters.
 */
#include "UI/Gx/Lighting/ShadowMapRenderer.h"

#include "CompileFragment.h"
#include "Core/Types/Composite/Angles.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "UI/Gx/BodyFixture.h"
#include "UI/Gx/Frame/FullScreenDraw.h"

#include <algorithm>
#include <cmath>
#include <numeric>

using namespace UI::Gx;
using Core::Types::Composite::Cone;
using Core::Types::Composite::Degree;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Sphere;
using Core::Types::Composite::Vector3f;

namespace {

/// Boxes in the light of a lamp. What the shaders make of its shadow map is compared with rays.
class GxShadows : public BodyFixture {
protected:
    /// Points in a rectangle, row after row.
    struct Grid {
        Vector3f corner;
        Vector3f right;
        Vector3f down;
        uint32_t width;
        uint32_t height;

        // Points lie at the centres of the cells: with a width of 200 and 2 m to the right, the
        // first is 0.005 m from the corner. The shader in Read() gets the same points from
        // gl_FragCoord, so both formulas have to change together.
        Vector3f GetPoint(uint32_t x, uint32_t y) const {
            return corner + right * ((static_cast<float>(x) + 0.5f) / static_cast<float>(width)) +
                   down * ((static_cast<float>(y) + 0.5f) / static_cast<float>(height));
        }
    };

    // The body of the lamp casts shadows too, so a lamp that wasn't left out of its own light
    // would darken the whole map.
    GxShadows() { lamp.affectsLight.Set(true, false); }

    /// A box from one corner to the one across.
    TestProp& Add(const Vector3f& from, const Vector3f& to) {
        const Vector3f size = to - from;
        TestProp& box =
            AddProp(MakeBox(size.x, size.y, size.z), Matrix4f::CreateTranslation((from + to) * 0.5f));
        box.affectsLight.Set(true, false);
        return box;
    }
    /// The same, for what the shadows of are looked at.
    void AddObstacle(const Vector3f& from, const Vector3f& to) {
        // IsHidden() knows only the boxes that come in here. Floors and walls go through Add()
        // alone, as the points that are looked at lie on their surfaces.
        Add(from, to);
        obstacles.push_back({from, to});
    }

    // There are three layers, or three cubes, and the tests look at number 1, so a map that landed
    // in the first place by mistake is noticed. The format is asked for on each call, so the
    // technique has to be set before.
    Ref<TextureHandle> CreateMaps(TextureKind kind, uint32_t size) {
        return renderer->CreateTexture({.kind = kind,
                                        .flags = TextureFlags::ShaderReadable | TextureFlags::Target,
                                        .format = shadows->GetFormat(),
                                        .width = size,
                                        .height = size,
                                        .arraySize = 3},
                                       {});
    }

    /// Of a spot with a round beam, into layer 1.
    Ref<TextureHandle> DrawBeam(const Vector3f& apex, const Vector3f& target, float angle, uint32_t size) {
        lamp.transformation.Set(Matrix4f::CreateTranslation(apex), false);
        // The bodies have to follow the lamp to its new place before casters are searched.
        bodies->Update();
        Vector3f up{0, 0, -1};
        const float cotangent = 1 / std::tan(angle / 2 * Degree);
        const float near = 0.3f;
        const float far = 500;
        beam.view = Matrix4f::CreateLookAt(apex, target, up);
        beam.projection.m[0] = beam.projection.m[5] = cotangent;
        // Depth runs from 0 to 1, and w is the distance along the beam: at 0.3 the two terms
        // cancel out to 0, at 500 they give 500 / 500 = 1.
        beam.projection.m[10] = far / (near - far);
        beam.projection.m[11] = -1;
        beam.projection.m[14] = near * far / (near - far);
        beam.projection.m[15] = 0;
        beam.near = near;
        beam.far = far;
        eye = apex;
        const Ref<TextureHandle> maps = CreateMaps(TextureKind::FlatArray, size);
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        // Casters are searched in a round cone, which has to hold the square map. The map's
        // corners are 1.41 * tan(angle / 2) off the axis, so twice the tangent is enough. At 30
        // degrees the slope is 0.536, the cosine 0.881 and the sine 0.472.
        const float slope = 2 / cotangent;
        const float cosine = 1 / std::sqrt(1 + slope * slope);
        bodies->FindShadowCasters(Cone{apex, (target - apex).GetNormalized(), slope * cosine, cosine}, lamp,
                                  casters);
        shadows->RenderShadowMap2D(buffer, casters, beam, ShadowMapRenderer::GetBlurRadius(size, angle, 0, 0),
                                   maps, 1);
        // RenderShadowMap2D() alone isn't enough: the maps are completed here, in the same buffer
        // and before the commit.
        shadows->FinishShadowMaps(buffer);
        buffer.Commit();
        return maps;
    }

    /// Of a light that shines to all sides, into cube 1.
    Ref<TextureHandle> DrawCube(const Vector3f& centre, float range) {
        lamp.transformation.Set(Matrix4f::CreateTranslation(centre), false);
        bodies->Update();
        eye = centre;
        // Read() hands this to the shader as the range of the light. The matrices in beam keep
        // their old values, which the code for cubes doesn't use.
        beam.far = range;
        const Ref<TextureHandle> maps = CreateMaps(TextureKind::CubeArray, 128);
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        bodies->FindShadowCasters(Sphere{centre, range}, lamp, casters);
        shadows->RenderShadowCube(buffer, casters, {centre, range}, maps, 1);
        buffer.Commit();
        return maps;
    }

    /// The part of the light that the shaders see at each point.
    std::vector<float> Read(const Ref<TextureHandle>& maps, const Grid& grid) {
        const bool isCube = maps->GetDescriptor().kind == TextureKind::CubeArray;
        // The shader is compiled for the technique of the moment, so a map has to be read before
        // SetTechnique() chooses another.
        const std::string technique =
            shadows->GetTechnique() == ShadowTechnique::Variance ? "USE_VSM" : "USE_MSM32";
        // The slot in the shader is the layer or cube that DrawBeam() and DrawCube() fill.
        const Ref<ProgramHandle> program = CompileFragment(
            *renderer, "#define " + technique + R"(
            #include "Gx/Source/Lighting/Shadow.glsl"
            layout(location = 0) out vec4 color;
            uniform fcb3 { mat4 toMap; vec3 eye; float far; vec4 corner, right, down; } b;
            uniform )" + (isCube ? std::string("samplerCubeArray") : "sampler2DArray") +
                           R"( t6_s0_shadowMaps;
            void main() {
                vec2 p = gl_FragCoord.xy / vec2(b.right.w, b.down.w);
                vec3 place = b.corner.xyz + b.right.xyz * p.x + b.down.xyz * p.y;
                )" +
                           (isCube ? "OmniLight light; light.position = b.eye; light.range = b.far;"
                                   : "BeamLight light; light.apex = b.eye; light.farDistance = b.far; "
                                     "light.toShadowMap = b.toMap;") +
                           R"(
                light.slot = 1;
                color = vec4(GetLitPart(t6_s0_shadowMaps, light, place));
            })");
        Matrix4f toTexels; // y goes down there
        // Clip x from -1 to 1 becomes 0 to 1, while a clip y of 1 becomes 0 and one of -1 becomes
        // 1. The offsets are multiplied by w, so this can come before the division.
        toTexels.m[0] = toTexels.m[12] = toTexels.m[13] = 0.5f;
        toTexels.m[5] = -0.5f;
        // Has the layout of the uniform block fcb3, where a vec3 and the float after it share 16
        // bytes. The size of the grid travels in the w of right and down.
        const struct {
            Matrix4f toMap;
            Vector3f eye;
            float far;
            Vector3f corner;
            // Fills the w of corner. Without it, right would start at byte 92 instead of 96.
            float unused;
            Vector3f right;
            float width;
            Vector3f down;
            float height;
        } block{beam.view * beam.projection * toTexels,
                eye,
                beam.far,
                grid.corner,
                0,
                grid.right,
                static_cast<float>(grid.width),
                grid.down,
                static_cast<float>(grid.height)};
        const Ref<TextureHandle> target = MakeTarget(TextureFormat::R32F, grid.width, grid.height);
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        DrawFullScreen(buffer, *resources, {.target = target, .program = program, .textures = {maps}}, block);
        buffer.Commit();
        // The Read() of this class hides the inherited one, so the base has to be named.
        return ProductFixture::Read<float>(target);
    }

    /// Whether an obstacle hides the point from the lamp, or would if it were larger by so much all round.
    bool IsHidden(const Vector3f& point, float growth) const {
        // The line from the lamp, at 0, to the point, at 1, is cut by the three pairs of planes of
        // a box. What remains between first and last lies inside the box, and if nothing remains,
        // the box isn't in the way.
        const Vector3f ray = point - eye;
        const auto isInTheWay = [&](const std::pair<Vector3f, Vector3f>& box) {
            const auto& [from, to] = box;
            float first = 0;
            float last = 1;
            const auto clip = [&](float start, float step, float low, float high) {
                // A ray along an axis has steps of 0 and gets infinities. They change nothing if
                // it starts between the planes, and empty the range if it starts outside.
                const float a = (low - growth - start) / step;
                const float b = (high + growth - start) / step;
                first = std::max(first, std::min(a, b));
                last = std::min(last, std::max(a, b));
            };
            // With the eye at (-4.24, 4.74, 0), the point (1, 0, 0) and a box from (-0.5, 0, -0.5)
            // to (0.5, 1, 0.5), x leaves 0.71 to 0.90, y raises the start to 0.79 and z changes
            // nothing, so the point is hidden.
            clip(eye.x, ray.x, from.x, to.x);
            clip(eye.y, ray.y, from.y, to.y);
            clip(eye.z, ray.z, from.z, to.z);
            return first < last;
        };
        return std::ranges::any_of(obstacles, isInTheWay);
    }

    /// The grid is lit where nothing is in the way, and dark elsewhere. Near the edges of shadows, where
    /// larger or smaller obstacles would tell another story, it may be anything between.
    void ExpectShadows(const Ref<TextureHandle>& maps, const Grid& grid, float tolerance) {
        const std::vector<float> lit = Read(maps, grid);
        uint32_t lightCount = 0;
        uint32_t darkCount = 0;
        uint32_t wrong = 0;
        for (uint32_t i = 0; i < lit.size(); ++i) {
            const Vector3f point = grid.GetPoint(i % grid.width, i / grid.width);
            // A point counts as lit only if boxes larger by the tolerance miss it, and as dark
            // only if smaller ones still hide it. Between the two neither is true, and no value is
            // wrong.
            const bool isLight = !IsHidden(point, tolerance);
            const bool isDark = IsHidden(point, -tolerance);
            lightCount += isLight;
            darkCount += isDark;
            const bool isWrong = (isLight && lit[i] < 0.97f) || (isDark && lit[i] > 0.01f);
            // Wrong points are all counted, but only the first four are reported one by one.
            if (isWrong && ++wrong < 5)
                ADD_FAILURE() << lit[i] << " at " << point.x << ' ' << point.y << ' ' << point.z;
        }
        EXPECT_EQ(wrong, 0u);
        // A grid that is all light or all dark would prove little, so each has to make up more
        // than a twentieth, which is 2,000 of 200 x 200 points.
        EXPECT_GT(lightCount, lit.size() / 20);
        EXPECT_GT(darkCount, lit.size() / 20);
    }

    static float GetMean(const std::vector<float>& values) {
        // The start has to be a float, as accumulate() sums in its type and an int would cut off
        // the fractions.
        return std::accumulate(values.begin(), values.end(), 0.0f) / static_cast<float>(values.size());
    }

    const std::unique_ptr<ShadowMapRenderer> shadows =
        std::make_unique<ShadowMapRenderer>(*resources, *bodies);
    // Bound before the body of the constructor runs, which already uses it. DrawBeam() and
    // DrawCube() move it to where the light is.
    TestProp& lamp = AddProp(MakeBox(0.2f, 0.2f, 0.2f));
    // Filled by AddObstacle() and not emptied, so a box counts for the rest of the test.
    std::vector<std::pair<Vector3f, Vector3f>> obstacles;
    std::vector<uint32_t> casters;   ///< in the light, when it was last drawn
    RenderCommandEncoder::View beam; ///< of the last map
    // Where the light of the last map is, for beams and cubes alike. The rays of IsHidden() start
    // here.
    Vector3f eye;
};

} // namespace

TEST_F(GxShadows, LieWhereGeometryHasThem) {
    // A box of one metre on the floor, lit from 45 degrees, six metres away.
    TestProp& stage = Add({-20, -0.1f, -20}, {20, 0, 20});
    AddObstacle({-0.5f, 0, -0.5f}, {0.5f, 1, 0.5f});
    const float away = 6 * std::sqrt(0.5f);
    // The shadow of the box ends near x = 1.77, so this grid, from 0.5 to 2.5, holds both shadow
    // and light.
    const Grid floor{{0.5f, 0, -1}, {2, 0, 0}, {0, 0, 2}, 200, 200};
    // The strip at the foot of the box, where no light may leak in. It stops at 0.45, short of the
    // shadow's sides.
    const Grid atTheBox{{0.5f, 0, -0.45f}, {0.2f, 0, 0}, {0, 0, 0.9f}, 40, 90};
    const Grid behindTheBox{{0.5f, 0, -0.4f}, {2, 0, 0}, {0, 0, 0.8f}, 400, 90};
    for (const ShadowTechnique technique : {ShadowTechnique::Variance, ShadowTechnique::Moments32}) {
        for (const uint32_t samples : {1, 4}) {
            // SetTechnique() tells whether anything has changed, so the second call with the same
            // values returns false.
            EXPECT_TRUE(shadows->SetTechnique(technique, samples));
            EXPECT_FALSE(shadows->SetTechnique(technique, samples));
            const auto maps = DrawBeam({-away, 0.5f + away, 0}, {0, 0.5f, 0}, 30, 128);
            ExpectShadows(maps, floor, 0.05f);
            for (const float lit : Read(maps, atTheBox))
                ASSERT_LT(lit, 0.01f) << "between the box and its shadow";
            stage.affectsLight.Set(false, false); // The lamp looks past the box into the distance.
            const auto open = DrawBeam({-away, 0.5f + away, 0}, {0, 0.5f, 0}, 30, 128);
            ExpectShadows(open, floor, 0.07f);
            const std::vector<float> lit = Read(open, behindTheBox);
            for (uint32_t i = 0; i + 1 < lit.size(); ++i) { // Away from the box it only gets lighter.
                // The last point of a row has no neighbour to the right: number 399 is followed by
                // the first of the next row.
                if ((i + 1) % behindTheBox.width != 0) {
                    ASSERT_GT(lit[i + 1], lit[i] - 0.03f) << i;
                }
            }
            stage.affectsLight.Set(true, false);
        }
    }
}

TEST_F(GxShadows, FallToAllSides) {
    // Across the edges of the cube's faces, too. The lamp itself stands in the middle.
    const float wall = 3;
    Add({-wall, -wall - 0.1f, -wall}, {wall, -wall, wall});
    Add({wall, -wall, -wall}, {wall + 0.1f, wall, wall});
    Add({-wall, -wall, -wall - 0.1f}, {wall, wall, -wall});
    AddObstacle({1, -1.5f, -0.8f}, {1.5f, -1, 0.5f});
    AddObstacle({1, 0.4f, -1.5f}, {1.5f, 1, -1});
    AddObstacle({-1, -1.5f, 0}, {-0.5f, -1, 1});
    AddObstacle({-0.8f, 0, -1.5f}, {-0.2f, 1.2f, -1});
    // One grid on the inner face of each slab: y = -3, x = 3 and z = -3.
    const Grid walls[] = {{{-wall, -wall, -wall}, {2 * wall, 0, 0}, {0, 0, 2 * wall}, 120, 120},
                          {{wall, -wall, -wall}, {0, 2 * wall, 0}, {0, 0, 2 * wall}, 120, 120},
                          {{-wall, -wall, -wall}, {2 * wall, 0, 0}, {0, 2 * wall, 0}, 120, 120}};
    const bool canDrawWholeCubes = shadows->canChooseLayers;
    for (const ShadowTechnique technique : {ShadowTechnique::Variance, ShadowTechnique::Moments32}) {
        for (const uint32_t samples : {1, 4}) {
            std::vector<float> faceByFace;
            // Where canChooseLayers is false from the start, both rounds take the same path.
            for (const bool drawsWholeCubes : {false, canDrawWholeCubes}) {
                shadows->canChooseLayers = drawsWholeCubes;
                // To set the same technique again would be no change, so it is switched off in
                // between, now that canChooseLayers may differ.
                shadows->SetTechnique(ShadowTechnique::None, 1);
                shadows->SetTechnique(technique, samples);
                const auto maps = DrawCube({}, 8);
                for (const Grid& grid : walls)
                    ExpectShadows(maps, grid, 0.06f);
                const std::vector<float> lit = Read(maps, walls[0]);
                if (faceByFace.empty())
                    faceByFace = lit;
                // Both ways of drawing have to give equal values, not just similar ones. The first
                // round compares with itself.
                EXPECT_EQ(lit, faceByFace);
            }
        }
    }
}

TEST_F(GxShadows, HaveTheHolesOfAPicture) {
    using AlphaMode = Model::Base::Material::AlphaMode;
    // 0x99 is 153 of 255, or 0.6: that is a hole with a cutoff of 0.8, but not with 0.5. With
    // Blend a 0 makes a hole, and with Opaque it is ignored.
    const struct {
        AlphaMode mode;
        float cutoff;
        uint32_t other; ///< the half that isn't red
        bool isHole;
    } cases[] = {{AlphaMode::Mask, 0.8f, 0x99FF0000, true},
                 {AlphaMode::Mask, 0.5f, 0x99FF0000, false},
                 {AlphaMode::Blend, 0.5f, 0x00FF0000, true},
                 {AlphaMode::Opaque, 0.5f, 0x00FF0000, false}};
    TestProp& card = Add({-0.5f, 1, -0.5f}, {0.5f, 1.01f, 0.5f});
    Add({-0.5f, 1, 0.5f}, {0.5f, 1.01f, 1.5f}); // It is drawn next, and has no picture.
    shadows->SetTechnique(ShadowTechnique::Moments32, 1);
    // The only point of the grid is the middle of its square, (x, 0, z). From a lamp at height 5
    // the ray to x = 0.3 passes the card, at height 1, at x = 0.24.
    const auto isLit = [&](const Ref<TextureHandle>& maps, float x, float z) {
        return Read(maps, {{x - 0.05f, 0, z - 0.05f}, {0.1f, 0, 0}, {0, 0, 0.1f}, 1, 1})[0] > 0.5f;
    };
    const auto draw = [&] { return DrawBeam({0, 5, 0}, {0, 0, 0}, 50, 512); };
    for (const auto& [mode, cutoff, other, isHole] : cases) {
        Model::Base::Material& material = card.GetMaterial();
        LayOn(card.material, MakeHalfRed(other), 1);
        material.alphaMode.Set(mode, false);
        material.alphaCutoff.Set(cutoff, false);
        EXPECT_FALSE(isLit(draw(), 0.3f, 0)) << "the picture isn't there yet";
        const auto getHash = [&] { return bodies->FindShadowCasters(Sphere{{}, 5}, lamp, casters); };
        const uint32_t solid = getHash();
        DrawFrame();
        // For a masked or blended card the arrival of the picture changes the hash, even if no
        // hole comes of it. An opaque card casts the same shadow either way.
        EXPECT_EQ(getHash() != solid, mode != AlphaMode::Opaque);
        const auto maps = draw();
        EXPECT_EQ(isLit(maps, 0.3f, 0), isHole);
        EXPECT_FALSE(isLit(maps, -0.3f, 0));
        EXPECT_FALSE(isLit(maps, 0.3f, 1));
        // In cubes the card is solid whatever its picture. This check comes last, as DrawCube()
        // replaces the eye and the casters that belong to maps.
        EXPECT_FALSE(isLit(DrawCube({0, 5, 0}, 8), 0.3f, 0));
    }
}

/// More than are finished together, some soft, in two textures.
TEST_F(GxShadows, AreTheSameWhenManyAreDrawn) {
    constexpr uint32_t Size = 512;
    Add({-20, -0.1f, -20}, {20, 0, 20});
    Add({-0.5f, 0, -0.5f}, {0.5f, 1, 0.5f});
    shadows->SetTechnique(ShadowTechnique::Moments32, 1);
    const Grid floor{{-2, 0, -2}, {4, 0, 0}, {0, 0, 4}, 200, 200};
    // This also leaves behind the casters and the beam that the loops below draw with.
    const std::vector<float> alone = Read(DrawBeam({-4, 5, 0}, {0, 0.5f, 0}, 30, Size), floor);
    const bool canChooseLayers = shadows->canChooseLayers;
    for (const bool choosesLayers : {false, canChooseLayers}) {
        shadows->canChooseLayers = choosesLayers;
        const Ref<TextureHandle> textures[] = {CreateMaps(TextureKind::FlatArray, Size),
                                               CreateMaps(TextureKind::FlatArray, Size)};
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        // Layers 0 and 2 are drawn without casters, so a mix-up of layers would show in layer 1.
        for (const uint32_t layer : {1, 0, 2}) {
            for (const bool isSoft : {false, true})
                shadows->RenderShadowMap2D(buffer, layer == 1 ? casters : std::vector<uint32_t>(), beam,
                                           isSoft ? ShadowMapRenderer::GetBlurRadius(Size, 30, 0, 0) : 0,
                                           textures[isSoft], layer);
        }
        shadows->FinishShadowMaps(buffer);
        buffer.Commit();
        EXPECT_EQ(Read(textures[1], floor), alone);
        const std::vector<float> sharp = Read(textures[0], floor);
        // Blurring changes single points, but hardly the amount of light.
        EXPECT_NE(sharp, alone);
        EXPECT_NEAR(GetMean(sharp), GetMean(alone), 0.01f);
    }
}

TEST_F(GxShadows, OfThinBarsHardlyFlickerWhileTheLampTurns) {
    // Bars of 1 cm, and a wall 5 m behind them. The lamp turns by 0.1 degrees from picture to picture.
    Add({10, -10, -10}, {10.1f, 10, 10});
    // The wall is twice as far from the lamp as the bars, so their shadows are 2 cm wide and
    // repeat every 6 cm. The points of the grid are 1.3 cm apart.
    for (float z = -1; z < 1; z += 0.03f)
        Add({5, -2, z}, {5.01f, 2, z + 0.01f});
    const Grid wall{{10, 1, -1}, {0, 0, 2}, {0, -2, 0}, 150, 150};
    shadows->SetTechnique(ShadowTechnique::Moments32, 4);
    for (const float angle : {20, 40}) {
        std::vector<float> last;
        for (int step = 0; step < 6; ++step) {
            const float turn = 0.1f * Degree * static_cast<float>(step);
            const std::vector<float> lit =
                Read(DrawBeam({}, {std::cos(turn), 0, std::sin(turn)}, angle, 512), wall);
            float sum = 0;
            float change = 0;
            // In the first step last is empty, so both sums stay 0 and the check passes. Five
            // comparisons follow.
            for (size_t i = 0; i < last.size(); ++i) {
                sum += lit[i];
                change += std::abs(lit[i] - last[i]);
            }
            EXPECT_LE(change, 0.1f * sum) << angle;
            last = lit;
        }
    }
}

TEST_F(GxShadows, AreSoftBehindWideOpeningsAndFrost) {
    // The radius shrinks as the angle grows, from 10 at 30 degrees to 5 at 137 and 0 at 170.
    // Diffusion raises it from 10 to 31 for type 0, but type 12 gets only 10 with it.
    const struct {
        uint32_t size;
        float angle;
        uint32_t apertureType;
        float diffusion;
        uint32_t radius;
    } cases[] = {
        {512, 30, 0, 0, 10}, {512, 30, 0, 1, 31},  {512, 30, 4, 0, 18},
        {512, 30, 7, 0, 25}, {512, 30, 12, 1, 10}, {128, 60, 0, 0, 2},
        {512, 137, 0, 0, 5}, {512, 170, 0, 0, 0},  {512, 174, 0, 1, 0},
    };
    for (const auto& [size, angle, apertureType, diffusion, radius] : cases)
        EXPECT_EQ(ShadowMapRenderer::GetBlurRadius(size, angle, apertureType, diffusion), radius) << angle;
}

TEST_F(GxShadows, OfWhatHangsOnTheLampDontFallIntoItsLight) {
    using Model::Base::LightingFixture;
    // The fixture borrows the body and the material of lamp, and casts nothing until its
    // affectsLight is set.
    const auto add = [this]() -> LightingFixture& {
        auto& fixture = static_cast<LightingFixture&>(*project->objects.AppendWithoutUndo(
            LightingFixture::Create(project.get(), LightingFixture::FixtureTypes::Conventional)));
        bodies->AddInstance({.object = &fixture, .body = &lamp.body, .material = &lamp.material});
        fixture.affectsLight.Set(false, false);
        return fixture;
    };
    LightingFixture& host = add();
    LightingFixture& accessory = add();
    accessory.affectsLight.Set(true, false);
    lamp.affectsLight.Set(false, false);
    bodies->Update();
    const auto hash = [this](const Model::Base::Object& light) {
        // Sine and cosine belong to one angle: 0.1 squared plus 0.99 is 1.
        return bodies->FindShadowCasters(Cone{{0, 0, 2}, {0, 0, -1}, 0.1f, std::sqrt(0.99f)}, light, casters);
    };
    // The accessory is the only caster, and it is left out of its own light, so this is the hash
    // of an empty list.
    const uint32_t none = hash(accessory);
    EXPECT_NE(hash(host), none);
    accessory.host.Set(&host, false);
    // There is no Update() in between: the host counts as soon as it is set. Only its light passes
    // the accessory, while that of lamp is still blocked.
    EXPECT_EQ(hash(host), none);
    EXPECT_NE(hash(lamp), none);
}

TEST_F(GxShadows, LeaveNoPatternOnLitFloors) {
    Add({-20, -0.1f, -20}, {20, 0, 20});
    const Grid floor{{-0.5f, 0, -0.5f}, {1, 0, 0}, {0, 0, 1}, 200, 200};
    for (const ShadowTechnique technique : {ShadowTechnique::Variance, ShadowTechnique::Moments32}) {
        shadows->SetTechnique(technique, 1);
        for (const uint32_t size : {128, 512}) {
            // From 15 m away and 3 m up the light comes in at about 11 degrees, where a texel
            // spans much depth and a floor most easily shadows itself.
            for (const float away : {1, 8, 15}) {
                const std::vector<float> lit = Read(DrawBeam({-away, 3, 0}, {}, 30, size), floor);
                EXPECT_GT(*std::ranges::min_element(lit), 0.99f) << size << ' ' << away;
            }
        }
    }
}
