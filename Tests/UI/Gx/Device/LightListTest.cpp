/*
 * Checks lists of beam and omni lights by what shaders read from them on the device. One test
 * fills the lists with random lights, culls them for a random view, draws with a search shader
 * over a picture of depths and compares the slots found for each pixel with plain geometry on the
 * CPU. The other writes distinct numbers into a light and draws them into a row of pixels. Both
 * cull a list before an encoder gets it, and commit the command buffer before they read the
 * targets back.
 */
#include "UI/Gx/Device/LightListHandle.h"
#include "UI/Gx/PictureFixture.h"

#include <cmath>
#include <numeric>
#include <random>

using namespace UI::Gx;
using Core::Types::Composite::Vector3f;

namespace {

// Twice the height, which RandomView answers by halving the horizontal zoom. Change the two
// together.
constexpr uint32_t Width = 48;
constexpr uint32_t Height = 24;

class GxLightLists : public PictureFixture {
protected:
    /// Slots of lights as bits of four numbers.
    using Mask = std::array<uint32_t, 4>;

    float Random(float from, float to) { return std::uniform_real_distribution(from, to)(random_); }
    Vector3f RandomPoint(float size) {
        return {Random(-size, size), Random(-size, size), Random(-size, size)};
    }

    // Looks from a random eye at a random target. The projection maps the distance Near to depth 0
    // and Far to 1. As m[11] is -1, the divisor w is the distance in front of the eye, and
    // GetPoint relies on that.
    RenderCommandEncoder::View RandomView() {
        const Vector3f eye = RandomPoint(30);
        const Vector3f target = RandomPoint(10);
        Vector3f up{0, 1, 0}; // It needn't stand upright on the direction.
        RenderCommandEncoder::View view;
        view.view = Matrix4f::CreateLookAt(eye, target, up);
        const float zoom = Random(0.5f, 5);
        constexpr float Near = 0.1f;
        constexpr float Far = 60000;
        view.projection.m[0] = zoom / 2;
        view.projection.m[5] = zoom;
        view.projection.m[10] = Far / (Near - Far);
        view.projection.m[11] = -1;
        view.projection.m[14] = Near * Far / (Near - Far);
        view.projection.m[15] = 0;
        return view;
    }

    /// The lights that the shaders find for a pixel of this depth, in its cluster and in its tile.
    std::vector<std::array<Mask, 2>> FindLights(const Ref<ProgramHandle>& program,
                                                const Ref<LightListHandle>& list,
                                                const RenderCommandEncoder::View& view,
                                                const std::vector<Texel>& depths) {
        list->CullLights(view.view, view.projection);
        RenderPassDescriptor pass;
        // One target for each of the shader's eight mask words: the first four are for the
        // cluster, the others for the tile.
        for (uint32_t i = 0; i < 8; ++i)
            pass.colors[i].texture = MakeTarget(TextureFormat::R32UI, Width, Height);
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        {
            // The block ends the encoder, and with it the pass, before the buffer is committed.
            RenderCommandEncoder encoder(buffer, pass);
            encoder.SetViews({&view, 1});
            encoder.SetLights(list);
            encoder.state.vertexProgram = resources->programs.screenspaceVS;
            encoder.state.fragmentProgram = program;
            encoder.state.textures[0] = MakePicture(Width, Height, depths);
            encoder.Draw(Primitive::TriangleList, 3, 0);
        }
        buffer.Commit();
        std::vector<std::array<Mask, 2>> masks(depths.size());
        // Target 6, for example, holds word 2 of the tile's mask, since 6 / 4 = 1 and 6 % 4 = 2.
        for (uint32_t i = 0; i < 8; ++i) {
            const std::vector<uint32_t> bits = Read<uint32_t>(pass.colors[i].texture);
            for (size_t pixel = 0; pixel < bits.size(); ++pixel)
                masks[pixel][i / 4][i % 4] = bits[pixel];
        }
        return masks;
    }

    // Builds a fragment shader that walks the light ranges of the pixel's cluster and tile and
    // sets a bit for each light. The second argument names the block with the records. The ranges
    // lead to places in that block, so the slot is read from the record: slot 37 sets bit 5 of
    // masks[1] for the cluster and bit 5 of masks[5] for the tile.
    Ref<ProgramHandle> CompileSearch(const std::string& kind, const std::string& lights) {
        return CompileFragment(
            *renderer, "#include \"Gx/Source/Device/View.glsl\"\n#include \"Gx/Source/Device/" + kind +
                           R"(Lights.glsl"
            uniform fcb0 { View view; } fragment;
            uniform sampler2D t6_depth;
            layout(location = 0) out uint masks[8];
            void main() {
                vec2 place = gl_FragCoord.xy / fragment.view.viewport;
                float depth = texelFetch(t6_depth, ivec2(gl_FragCoord.xy), 0).r;
                for (int i = 0; i < 8; ++i)
                    masks[i] = 0;
                for (LightRange range = GetClusterLights(place, depth); range.first < range.end; ++range.first) {
                    uint slot = )" +
                           lights + R"(.lights[GetLight(range.first)].slot;
                    masks[slot / 32] |= 1u << slot % 32;
                }
                for (LightRange range = GetTileLights(place); range.first < range.end; ++range.first) {
                    uint slot = )" +
                           lights + R"(.lights[GetLight(range.first)].slot;
                    masks[4 + slot / 32] |= 1u << slot % 32;
                }
            })");
    }

    // GoogleTest's seed is 0 unless the tests are shuffled, so a plain run repeats the same sets.
    // The numbers also depend on the order of the calls: an additional draw changes all that
    // follow.
    std::mt19937 random_{static_cast<uint32_t>(testing::UnitTest::GetInstance()->random_seed())};
};

/// Where the pixel's point lies, at this distance from the plane through the eye.
Vector3f GetPoint(const RenderCommandEncoder::View& view, size_t pixel, float depth) {
    // Takes the centre of the pixel to the range from -1 to 1, with y upwards because row 0 is at
    // the top. Pixel 0 gets x = 0.5 / 48 * 2 - 1 = -0.979 and y = 1 - 0.5 / 24 * 2 = 0.958.
    const float x = (static_cast<float>(pixel % Width) + 0.5f) / Width * 2 - 1;
    const float y = 1 - (static_cast<float>(pixel / Width) + 0.5f) / Height * 2;
    Matrix4f toWorld = view.view;
    toWorld.Invert();
    // Undoes the projection, which scales by m[0] and m[5] and divides by the distance. The view
    // looks along the negative z axis, hence -depth.
    return toWorld.TransformPoint(
        {x * depth / view.projection.m[0], y * depth / view.projection.m[5], -depth});
}

} // namespace

/// More sets: --gtest_shuffle --gtest_repeat=20
TEST_F(GxLightLists, EveryPixelFindsTheLightsThatReachIt) {
    // Fills the four words of a Mask exactly, 4 * 32 = 128. More lights would need a larger Mask,
    // more targets and another shader.
    constexpr uint32_t Lights = 128;
    const Ref<LightListHandle> beams =
        renderer->CreateLightList({.kind = LightListKind::Beams, .capacity = Lights});
    const Ref<LightListHandle> omnis =
        renderer->CreateLightList({.kind = LightListKind::Omni, .capacity = Lights});
    const Ref<ProgramHandle> searchBeams = CompileSearch("Beam", "beams");
    const Ref<ProgramHandle> searchOmnis = CompileSearch("Omni", "omnis");
    std::vector<Texel> depths(size_t{Width} * Height);
    uint64_t reached = 0;
    uint64_t found = 0;
    // The lists live through all sets, and each set writes every slot again, so the test also
    // covers changing lights that are already there.
    for (int set = 0; set < 50; ++set) {
        std::array<LightListHandle::BeamLight, Lights> cones;
        std::array<OmniRecord, Lights> spheres;
        for (uint32_t i = 0; i < Lights; ++i) {
            // Stays below a right angle (1.57), so the cosine is positive and a cone is narrower
            // than half of the space.
            const float angle = Random(0.01f, 1.5f);
            // Slots 3, 19, 35 and so on don't emit, and the spheres of slots 5, 21, 37 and so on
            // are taken out below. They count as reaching nothing, so the shaders may leave them
            // out.
            cones[i] = {
                .isEmitting = i % 16 != 3,
                .isVisible = true,
                .bounds = {RandomPoint(20), RandomPoint(1).GetNormalized(), std::sin(angle), std::cos(angle)},
                .record = {}};
            spheres[i] = {.position = RandomPoint(20), .range = Random(0.1f, 10)};
            beams->SetLightTransforms(i, cones[i]);
            omnis->SetOmniLight(i, i % 16 == 5 ? std::nullopt : std::optional(spheres[i]));
        }
        const RenderCommandEncoder::View view = RandomView();
        // Even in the logarithm, so that near clusters are tried as often as far ones: about half
        // of the depths lie below the root of 0.1 * 200, which is 4.5.
        for (Texel& depth : depths)
            depth[0] = std::exp(Random(std::log(0.1f), std::log(200.0f)));
        const auto beamMasks = FindLights(searchBeams, beams, view, depths);
        const auto omniMasks = FindLights(searchOmnis, omnis, view, depths);
        for (size_t pixel = 0; pixel < depths.size(); ++pixel) {
            const Vector3f point = GetPoint(view, pixel, depths[pixel][0]);
            // Holds two rules: a light that reaches the point must be in the pixel's cluster, and
            // a light in the cluster must be in the tile, too. A light that is found but doesn't
            // reach is no failure here; it only adds to the surplus that is limited after the last
            // set.
            const auto check = [&](const std::array<Mask, 2>& masks, uint32_t i, bool reaches) {
                const bool isInCluster = masks[0][i / 32] >> i % 32 & 1;
                const bool isInTile = masks[1][i / 32] >> i % 32 & 1;
                reached += reaches;
                found += isInCluster;
                return !(reaches && !isInCluster) && !(isInCluster && !isInTile);
            };
            for (uint32_t i = 0; i < Lights; ++i) {
                const Vector3f way = point - cones[i].bounds.apex;
                // Compares angles without an arccosine. The axis has length 1, so the dot product
                // is the length of the way times the cosine of its angle to the axis, and the
                // point is inside if that exceeds the length times the cone's cosine. No range
                // enters, so a cone counts at any distance.
                ASSERT_TRUE(check(beamMasks[pixel], i,
                                  cones[i].isEmitting && way.Dot(cones[i].bounds.axis) >
                                                             way.GetLength() * cones[i].bounds.cosine))
                    << "beam " << i << " of set " << set << ", pixel " << pixel;
                ASSERT_TRUE(
                    check(omniMasks[pixel], i,
                          i % 16 != 5 && (point - spheres[i].position).GetLength() < spheres[i].range))
                    << "sphere " << i << " of set " << set << ", pixel " << pixel;
            }
        }
    }
    // ... and few others.
    EXPECT_LT(found, reached * 2);
}

/// Each field is read where the program has written it, for the third of three lights of which the first is
/// off.
TEST_F(GxLightLists, ShadersReadWhatIsWritten) {
    // Draws a row of as many pixels as there are values, in which each pixel shows the value of
    // its column, and reads the row back. The shader gets the record of slot 2 by way of
    // t25_lightOfSlot, and cell is the second of that light's cells. The count must match the
    // number of expressions in values.
    const auto read = [&](const Ref<LightListHandle>& list, const std::string& kind, const std::string& light,
                          const std::string& values, uint32_t count) {
        list->CullLights({}, {});
        RenderPassDescriptor pass;
        pass.colors[0].texture = MakeTarget(TextureFormat::R32F, count, 1);
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        {
            RenderCommandEncoder encoder(buffer, pass);
            encoder.SetLights(list);
            encoder.state.vertexProgram = resources->programs.screenspaceVS;
            encoder.state.fragmentProgram = CompileFragment(
                *renderer, "#include \"Gx/Source/Device/" + kind + "Lights.glsl\"\n" +
                               "layout(location = 0) out float color;\nvoid main() {\n" + kind +
                               "Light l = " + light + ".lights[texelFetch(t25_lightOfSlot, 2).r];\n" +
                               "int cell = int(l.firstCell) + 1;\nfloat values[] = float[](" + values +
                               ");\ncolor = values[int(gl_FragCoord.x)]; }");
            encoder.Draw(Primitive::TriangleList, 3, 0);
        }
        buffer.Commit();
        return Read<float>(pass.colors[0].texture);
    };
    // The shaders read the last number of the second cell and of its colour, 8 in both cases.
    const std::vector<LightCell> cells = {{{1, 2}, {3, 4}}, {{5, 6}, {7, 8}}};
    const std::vector<LightCellColor> colors = {{{1, 2, 3}, 4}, {{5, 6, 7}, 8}};

    // The numbers from 1 to 25 differ, so a field read from a wrong offset shows the number of
    // another or none of them. They are small whole numbers, which a float holds exactly, so the
    // results can be compared for equality.
    LightListHandle::BeamLight beam{.isEmitting = true, .isVisible = true, .bounds = {}, .record = {}};
    BeamRecord& r = beam.record;
    r.light.z = 1;
    r.apex.z = 2;
    r.range = 3;
    r.lensCentre.z = 4;
    r.extent = 5;
    r.direction.z = 6;
    r.farDistance = 7;
    r.side.z = 8;
    r.up.z = 9;
    r.openingSize.y = 10;
    r.framingTurn = {11, 12};
    r.halfAngle = 13;
    r.halfAngleCosine = 14;
    r.angleFactor = 15;
    r.pictureLevels = 16;
    r.blades[3] = 17;
    r.hasPicture = 18;
    r.hasProfile = 19;
    r.picture = 20;
    r.isCone = 21;
    r.isUneven = 22;
    // The shader addresses matrices by column: element 14 here is toPicture[3].z there, and
    // element 3 of the next matrix is toShadowMap[0].w.
    r.toPicture.m[14] = 23;
    r.toShadowMap.m[3] = 24;
    r.planes[5].d = 25;
    const Ref<LightListHandle> beams = renderer->CreateLightList({.capacity = 3, .cellLimit = 4});
    beams->SetLightTransforms(1, {.isEmitting = false, .isVisible = true, .bounds = {}, .record = {}});
    beams->SetLightTransforms(2, beam);
    // The ring of the second cell has its sweep as third number, which the shader reads as z.
    beams->SetLightListEntry(2, cells, {{}, {.hole = 9, .start = 10, .sweep = 11}});
    beams->SetLightData(2, colors);
    std::vector<float> expected(25);
    std::iota(expected.begin(), expected.end(), 1.0f);
    // Slot 2, its two cells, and 8 as its first cell, because each slot has room for 4 cells and 2
    // * 4 = 8. Then come 8 and 8 from the second cell and its colour, and 11 from the sweep of its
    // ring.
    expected.insert(expected.end(), {2, 2, 8, 8, 8, 11});
    EXPECT_EQ(read(beams, "Beam", "beams",
                   "l.light.z, l.apex.z, l.range, l.lensCentre.z, l.extent, l.direction.z, l.farDistance, "
                   "l.side.z, l.up.z, l.openingSize.y, l.framingTurn.x, l.framingTurn.y, l.halfAngle, "
                   "l.halfAngleCosine, l.angleFactor, float(l.pictureLevels), l.blades.w, "
                   "float(l.hasPicture), float(l.hasProfile), float(l.picture), float(l.isCone), "
                   "float(l.isUneven), l.toPicture[3].z, l.toShadowMap[0].w, l.planes[5].w, "
                   "float(l.slot), float(l.cellCount), float(l.firstCell), "
                   "texelFetch(t3_cells, cell).w, texelFetch(t4_cellColors, cell).w, "
                   "texelFetch(t5_rings, cell).z",
                   31),
              expected);

    const Ref<LightListHandle> omnis =
        renderer->CreateLightList({.kind = LightListKind::Omni, .capacity = 3, .cellLimit = 4});
    OmniRecord omni;
    omni.light.z = 1;
    omni.position.z = 2;
    omni.range = 3;
    omni.axis.z = 4;
    omni.radius = 5;
    omni.front.z = 6;
    omni.arc = 7;
    omni.tubeLength = 8;
    omnis->SetOmniLight(1, OmniRecord());
    omnis->SetOmniLight(2, omni);
    omnis->SetLightListEntry(2, cells);
    omnis->SetLightData(2, colors);
    // Eight fields, then the same five numbers as for the beam; no rings are given for omni
    // lights, so none is read.
    EXPECT_EQ(read(omnis, "Omni", "omnis",
                   "l.light.z, l.position.z, l.range, l.axis.z, l.radius, l.front.z, l.arc, "
                   "l.tubeLength, float(l.slot), float(l.cellCount), float(l.firstCell), "
                   "texelFetch(t3_cells, cell).w, texelFetch(t4_cellColors, cell).w",
                   13),
              (std::vector<float>{1, 2, 3, 4, 5, 6, 7, 8, 2, 2, 8, 8, 8}));
}
