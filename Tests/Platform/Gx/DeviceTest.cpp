/*
 * Draws into small textures through the graphics device and compares the texels read back with
 * values worked out by hand. Clear begins a pass on a texture, and that pass stays the target of
 * the draws after it until another one begins. Shaders are compiled from GLSL in the tests, and
 * the numbers in names such as t6_s2 or fcb3 match the slots given to SetTexture, SetSampler and
 * SetConstants. State set for draws also lasts from one draw to the next, so the order of the
 * calls matters.
 */
#include "GxFixture.h"

#include <thread>

using namespace Platform::Gx;

namespace {

// One triangle that covers the whole view from -1 to 1. Its long edge passes exactly through the
// lower right corner at (1, -1). The corners run clockwise, which the culling test relies on.
const std::string Everywhere = "vec2(-1, 1), vec2(3, 1), vec2(-1, -3)";

class GxDevice : public GxFixture {
protected:
    std::shared_ptr<Texture> Make(Format format, uint32_t side = 8, uint32_t samples = 1) {
        return device->CreateTexture({.flags = TextureFlags::ShaderReadable | TextureFlags::Target,
                                      .format = format,
                                      .width = side,
                                      .height = side,
                                      .samples = samples});
    }

    // The clearing is part of beginning the pass, and the target stays bound for the draws that
    // follow.
    void Clear(Texture& target, std::array<float, 4> color) {
        Pass pass;
        pass.colors[0] = {.texture = &target, .clear = true, .clearColor = color};
        device->BeginPass(pass);
    }

    // The corners are picked by gl_VertexID from an array in the shader, so no vertex buffer is
    // needed. They all lie at z 0.5, which gives two triangles drawn in one place equal depth.
    std::shared_ptr<Shader> CompileVertex(const std::string& positions = Everywhere) {
        return Compile(Stage::Vertex, "void main() { vec2 p[] = vec2[](" + positions +
                                          "); gl_Position = vec4(p[gl_VertexID], 0.5, 1); }");
    }

    void DrawTriangle(const std::string& positions, const std::string& color) {
        const auto vertex = CompileVertex(positions);
        const auto fragment = Compile(
            Stage::Fragment, "layout(location = 0) out vec4 color; void main() { color = " + color + "; }");
        DrawContext& draws = device->GetDraws();
        draws.SetVertexFormat(nullptr);
        // A failed assertion leaves only this helper; the test that called it goes on.
        ASSERT_TRUE(draws.SetPrograms(vertex.get(), fragment.get()));
        draws.Draw({.vertexCount = 3});
    }
};

} // namespace

TEST_F(GxDevice, EncodesOnlyTheFormatsOfDisplays) {
    const struct {
        Format format;
        // A linear 0.5 encoded as sRGB is about 0.735, or 188 of 255, while the plain formats
        // store 128. Red, green and blue are equal, so it doesn't matter which of them comes first
        // in memory.
        int value;
    } cases[] = {
        {Format::Bgra8Srgb, 188}, {Format::Rgba8Srgb, 188}, {Format::Rgba8, 128}, {Format::Bgra8, 128}};
    for (const auto& [format, value] : cases) {
        const auto target = Make(format);
        Clear(*target, {0.5, 0.5, 0.5, 1});
        EXPECT_NEAR(Read<uint8_t>(*target)[0], value, 1) << static_cast<int>(format);
    }
}

TEST_F(GxDevice, BeginsAtTheUpperLeftCorner) {
    const auto target = Make(Format::R32F);
    Clear(*target, {0, 0, 0, 1});
    // The short sides are 0.3 of a view 2 wide, or 1.2 of 8 texels. Only the centre of the corner
    // texel, at (0.5, 0.5), lies inside. Its gl_FragCoord.y is 0.5 if rows count from the top and
    // would be 7.5 if they counted from the bottom; the other 63 texels keep their zero.
    DrawTriangle("vec2(-1, 1), vec2(-0.7, 1), vec2(-1, 0.7)", "vec4(gl_FragCoord.y)");
    const auto texels = Read<float>(*target);
    EXPECT_EQ(texels[0], 0.5);
    EXPECT_EQ(std::ranges::count(texels, 0.0F), 63);
}

TEST_F(GxDevice, CopiesDepthIntoFloats) {
    const auto floats = Make(Format::R32F);
    for (const Format format : {Format::Depth32F, Format::Depth32FStencil8}) {
        const auto depth = Make(format);
        Pass pass;
        // A float holds 0.25 exactly, so the copy can be compared without a tolerance.
        pass.depth = {.texture = depth.get(), .clear = true, .clearDepth = 0.25};
        device->BeginPass(pass);
        device->GetTransfers().Copy(*depth, *floats);
        EXPECT_EQ(Read<float>(*floats), std::vector<float>(64, 0.25F));
    }
}

TEST_F(GxDevice, ResolvesSamplesToValuesInBetween) {
    ASSERT_TRUE(device->SupportsSamples(Format::Bgra8Srgb, 4));
    EXPECT_FALSE(device->SupportsSamples(Format::Bgra8Srgb, 64));
    const auto samples = Make(Format::Bgra8Srgb, 8, 4);
    const auto resolved = Make(Format::Bgra8Srgb);
    Clear(*samples, {0, 0, 0, 1});
    // The triangle fills the upper left half, with its long edge from the upper right to the lower
    // left corner. Texel 0 is covered and texel 63 is not, while the edge cuts through texel 7, at
    // the upper right, so only some of its samples are white. Each texel has four bytes, hence the
    // factors of 4 below.
    DrawTriangle("vec2(-1, 1), vec2(1, 1), vec2(-1, -1)", "vec4(1)");
    device->GetTransfers().Resolve(*samples, 0, *resolved, 0);
    const auto texels = Read<uint8_t>(*resolved);
    EXPECT_EQ(texels[0], 255);
    EXPECT_EQ(texels[4 * 63], 0);
    const uint8_t edge = texels[4 * 7];
    EXPECT_TRUE(edge > 0 && edge < 255) << int{edge};
}

TEST_F(GxDevice, ClearsTheWholeViewWhateverTheStateSays) {
    const auto target = Make(Format::R32F);
    const auto depth = Make(Format::Depth32FStencil8);
    PipelineState state;
    // A clear that obeyed this state would reach only four texels and couldn't change the stencil
    // at all.
    state.scissor = {true, 1, 1, 2, 2};
    state.stencilEnabled = true;
    state.stencil.writeMask = 0;
    device->GetDraws().SetState(state);
    Pass pass;
    pass.colors[0] = {.texture = target.get(), .clear = true, .clearColor = {3, 0, 0, 0}};
    pass.stencil = {.texture = depth.get(), .clear = true, .clearValue = 5};
    device->BeginPass(pass);
    EXPECT_EQ(Read<float>(*target), std::vector<float>(64, 3.0F));

    pass.colors[0].clearColor = {4, 0, 0, 0};
    // Three columns by two rows make six texels. Index 8 + 2 is the third texel of the second row,
    // the last one inside.
    pass.cleared = {3, 2}; // from the upper left corner
    device->BeginPass(pass);
    const std::vector<float> texels = Read<float>(*target);
    EXPECT_EQ(std::ranges::count(texels, 4.0F), 6);
    EXPECT_EQ(texels[8 + 2], 4);

    // Without the scissor the draws reach all 64 texels again.
    state.scissor = {};
    state.stencil.front.compare = CompareFunction::Equal;
    state.stencil.back.compare = CompareFunction::Equal;
    // The stencil holds 5 from the clears, so the draw with 4 is rejected and the one with 5
    // passes. The write mask is still zero, so the draws leave the stencil as it is.
    for (const uint32_t reference : {4U, 5U}) {
        state.stencilReference = reference;
        device->GetDraws().SetState(state);
        DrawTriangle(Everywhere, "vec4(" + std::to_string(reference) + ")");
    }
    EXPECT_EQ(Read<float>(*target), std::vector<float>(64, 5.0F));
}

TEST_F(GxDevice, BlendsWithEverySettingInUse) {
    using enum BlendFactor;
    const float source[] = {0.5, 0.25}; // colour, alpha
    const float target[] = {0.75, 0.5};
    // Works out a factor apart from the device. The index is 0 for the colour and 1 for alpha, so
    // SourceColor in an alpha equation means the source's alpha.
    const auto factor = [&](BlendFactor code, int i) -> float {
        switch (code) {
        case Zero:
            return 0;
        case One:
            return 1;
        case SourceColor:
            return source[i];
        case SourceAlpha:
            return source[1];
        case InverseSourceAlpha:
            return 1 - source[1];
        case DestinationAlpha:
            return target[1];
        case DestinationColor:
            return target[i];
        default:
            // A factor added to the cases but not to this switch fails the test instead of passing
            // for zero.
            ADD_FAILURE();
            return 0;
        }
    };
    // Source colour, destination colour, source alpha, destination alpha
    const BlendFactor cases[][4] = {{SourceAlpha, InverseSourceAlpha, SourceAlpha, InverseSourceAlpha},
                                    {One, One, One, One},
                                    {SourceAlpha, One, SourceAlpha, One},
                                    {DestinationColor, Zero, DestinationAlpha, Zero},
                                    {Zero, SourceColor, Zero, SourceColor},
                                    {One, One, Zero, One},
                                    {One, InverseSourceAlpha, One, InverseSourceAlpha}};
    // Floats keep the fractions that a format of bytes would round. In the first case the colour
    // becomes 0.5 * 0.25 + 0.75 * 0.75 = 0.6875, and alpha 0.25 * 0.25 + 0.5 * 0.75 = 0.4375.
    const auto texture = Make(Format::Rgba32F, 1);
    for (const auto& [sourceColor, targetColor, sourceAlpha, targetAlpha] : cases) {
        Clear(*texture, {target[0], 0, 0, target[1]});
        PipelineState state;
        // Both source factors come before both destination factors here, unlike in the rows of the
        // cases.
        state.blend.fill(
            {BlendOperation::Add, BlendOperation::Add, sourceColor, sourceAlpha, targetColor, targetAlpha});
        device->GetDraws().SetState(state);
        DrawTriangle(Everywhere, "vec4(0.5, 0, 0, 0.25)");
        const auto texel = Read<float>(*texture);
        EXPECT_FLOAT_EQ(texel[0], source[0] * factor(sourceColor, 0) + target[0] * factor(targetColor, 0));
        EXPECT_FLOAT_EQ(texel[3], source[1] * factor(sourceAlpha, 1) + target[1] * factor(targetAlpha, 1));
    }
}

TEST_F(GxDevice, TestsDepthAndCulls) {
    // A second surface in the place of the first; what it needs to show.
    const auto color = Make(Format::R32F);
    const auto depth = Make(Format::Depth32F);
    const struct {
        const char* what;
        std::function<void(PipelineState&)> change;
        bool shows;
    } cases[] = {
        {"not nearer", [](PipelineState&) {}, false},
        {"nearer by its bias",
         [](PipelineState& state) { state.depthBias = state.slopeScaledDepthBias = -2; }, true},
        {"farther by its bias",
         [](PipelineState& state) { state.depthBias = 1, state.depthTest = DepthTest::LessOrEqual; }, false},
        {"as near", [](PipelineState& state) { state.depthTest = DepthTest::LessOrEqual; }, true},
        {"written without a test", [](PipelineState& state) { state.depthTest = DepthTest::None; }, true},
        {"seen from the front, back faces left out",
         [](PipelineState& state) { state.depthTest = DepthTest::Always, state.cull = Cull::Back; }, true},
        {"counter-clockwise is the front",
         [](PipelineState& state) {
             // The triangle runs clockwise, so this setting turns it into a back face, which is
             // left out.
             state.depthTest = DepthTest::Always, state.cull = Cull::Back,
             state.frontIsCounterClockwise = true;
         },
         false},
    };
    for (const auto& test : cases) {
        Pass pass;
        pass.colors[0] = {.texture = color.get(), .clear = true};
        pass.depth = {.texture = depth.get(), .clear = true};
        device->BeginPass(pass);
        // The state starts anew for each case, so no change carries over into the next one.
        PipelineState state;
        state.depthTest = DepthTest::Less;
        state.depthWrite = true;
        device->GetDraws().SetState(state);
        DrawTriangle(Everywhere, "vec4(1)");
        // The change goes on top of Less and depth writing, so a case names only what differs.
        // Without any change the second triangle has the same depth as the first, fails Less, and
        // the 1 stays.
        test.change(state);
        device->GetDraws().SetState(state);
        DrawTriangle(Everywhere, "vec4(2)"); // clockwise
        EXPECT_EQ(Read<float>(*color)[0], test.shows ? 2 : 1) << test.what;
    }
}

TEST_F(GxDevice, DrawsIntoLayersFacesAndWholeCubes) {
    const auto cubes = device->CreateTexture({.kind = TextureKind::CubeArray,
                                              .flags = TextureFlags::ShaderReadable | TextureFlags::Target,
                                              .format = Format::R32F,
                                              .width = 4,
                                              .height = 4,
                                              .arraySize = 2});
    ASSERT_TRUE(cubes);
    Pass pass;
    // Two cubes have twelve layers. This pass clears the six of the second cube to 2, and the next
    // one only layer 9, its fourth face, to 3. The first cube is never drawn into and is expected
    // to read as zeros.
    pass.colors[0] = {.texture = cubes.get(), .layer = 6, .clear = true, .clearColor = {2, 0, 0, 0}};
    pass.layerCount = 6;
    device->BeginPass(pass);
    pass.colors[0] = {.texture = cubes.get(), .layer = 9, .clear = true, .clearColor = {3, 0, 0, 0}};
    pass.layerCount = 1;
    device->BeginPass(pass);

    // Layers of a texture can't be read apart, so a draw fetches one texel of each.
    const auto target = Make(Format::R32F, 16);
    Clear(*target, {0, 0, 0, 0});
    const auto vertex = CompileVertex();
    // Column i shows face i % 6 of cube i / 6, so the first twelve texels of a row list the layers
    // in order. Column 9, for example, looks along (0, -1, 0) into the second cube and finds the
    // 3.
    const auto fragment = Compile(Stage::Fragment, R"(
        uniform samplerCubeArray t6_s2_faces;
        layout(location = 0) out float color;
        const vec3 faces[] = vec3[](vec3(1, 0, 0), vec3(-1, 0, 0), vec3(0, 1, 0), vec3(0, -1, 0), vec3(0, 0, 1),
                                    vec3(0, 0, -1));
        void main() {
            int i = int(gl_FragCoord.x);
            color = i < 12 ? texture(t6_s2_faces, vec4(faces[i % 6], i / 6)).r : 0;
        })");
    const auto sampler =
        device->CreateSampler({.minification = Filter::Point, .magnification = Filter::Point});
    DrawContext& draws = device->GetDraws();
    draws.SetState({});
    draws.SetSampler(2, sampler.get());
    draws.SetTexture(Stage::Fragment, 6, cubes.get());
    ASSERT_TRUE(draws.SetPrograms(vertex.get(), fragment.get()));
    draws.Draw({.vertexCount = 3});
    const auto texels = Read<float>(*target);
    EXPECT_EQ(std::vector(texels.begin(), texels.begin() + 12),
              (std::vector<float>{0, 0, 0, 0, 0, 0, 2, 2, 2, 3, 2, 2}));
}

TEST_F(GxDevice, ReadsZerosWhereNothingWasGiven) {
    const auto target = Make(Format::Rgba32F);
    // The sevens make sure that zeros in the result come from the draw and not from an untouched
    // target.
    Clear(*target, {7, 7, 7, 7});
    const auto vertex = Compile(
        Stage::Vertex, "layout(location = 2) in vec3 normal; out vec3 n; void main() { vec2 p[] = vec2[](" +
                           Everywhere + "); n = normal; gl_Position = vec4(p[gl_VertexID], 0, 1); }");
    // Adds up one value from each kind of input, none of which this test has set. A single input
    // that isn't zero would show in the sum.
    const auto fragment = Compile(Stage::Fragment, R"(
        uniform sampler2D t6_s0;
        uniform sampler2DArray t7_s0;
        uniform samplerCube t8;
        uniform usampler2D t9;
        uniform usamplerBuffer t10;
        uniform fcb3 { vec4 a; vec4 b; };
        in vec3 n;
        layout(location = 0) out vec4 color;
        void main() {
            vec4 integers = vec4(texelFetch(t9, ivec2(0), 0).r + texelFetch(t10, 0).r);
            color = texture(t6_s0, vec2(0.5)) + texture(t7_s0, vec3(0)) + texture(t8, vec3(1)) + integers + b +
                    a + vec4(n, 0);
        })");
    DrawContext& draws = device->GetDraws();
    ASSERT_TRUE(draws.SetPrograms(vertex.get(), fragment.get()));
    draws.Draw({.vertexCount = 3});
    // There are 64 texels of four floats each, and alpha has to be zero as well.
    EXPECT_EQ(Read<float>(*target), std::vector<float>(256, 0));

    // A block shorter than the program's: the rest is zero.
    const std::array<float, 4> block{1, 2, 3, 4};
    // The 16 bytes fill only the first vector of the block. The second one has to stay zero, so
    // the sum is exactly 1, 2, 3, 4.
    draws.SetConstants(Stage::Fragment, 3, block.data(), sizeof(block), 1);
    draws.Draw({.vertexCount = 3});
    const auto texels = Read<float>(*target);
    EXPECT_EQ(std::vector(texels.begin(), texels.begin() + 4), (std::vector<float>{1, 2, 3, 4}));
}

TEST_F(GxDevice, NoticesATextureThatIsReadWhileItIsDrawnInto) {
    const auto target = Make(Format::R32F);
    Clear(*target, {5, 0, 0, 0});
    device->GetDraws().SetTexture(Stage::Fragment, 6, target.get());
    const auto vertex = CompileVertex();
    const auto fragment =
        Compile(Stage::Fragment, "uniform sampler2D t6; layout(location = 0) out vec4 color; "
                                 "void main() { color = texelFetch(t6, ivec2(0), 0); }");
    ASSERT_TRUE(device->GetDraws().SetPrograms(vertex.get(), fragment.get()));
    device->GetDraws().Draw({.vertexCount = 3});
    // The fetch gives zero rather than the 5 from the clear, and the device notes the fault once.
    EXPECT_EQ(Read<float>(*target), std::vector<float>(64, 0));
    EXPECT_EQ(device->GetFaults(),
              std::vector<std::string>{"a texture is read by the pass that draws into it"});
    device.reset();
}

TEST_F(GxDevice, StoresIntoImages) {
    const auto image =
        device->CreateTexture({.flags = TextureFlags::ShaderReadable | TextureFlags::UnorderedAccess,
                               .format = Format::R8UI,
                               .width = 4,
                               .height = 1});
    const auto copy = device->CreateTexture(
        {.flags = TextureFlags::ReadBack, .format = Format::R8UI, .width = 4, .height = 1});
    const auto target = Make(Format::R32F);
    Pass pass;
    // The shader writes no colour; the target is there to give the triangle 64 texels to run the
    // shader for.
    pass.colors[0] = {.texture = target.get()};
    pass.images[0] = {.texture = image.get(), .clear = true, .clearValues = {9, 9, 9, 9}};
    device->BeginPass(pass);
    const auto vertex = CompileVertex();
    // Each run of the shader stores the same 1 into the same texel, so their order makes no
    // difference. The other three texels keep the 9 from the clear.
    const auto fragment = Compile(Stage::Fragment, R"(
        layout(r8ui) uniform uimage2D u0;
        void main() { imageStore(u0, ivec2(2, 0), uvec4(1)); })");
    ASSERT_TRUE(device->GetDraws().SetPrograms(vertex.get(), fragment.get()));
    device->GetDraws().Draw({.vertexCount = 3});
    device->GetTransfers().Copy(*image, *copy);
    EXPECT_EQ(Read<uint8_t>(*copy), (std::vector<uint8_t>{9, 9, 1, 9}));
}

TEST_F(GxDevice, MakesMipmapsOfOneLayer) {
    for (const TextureKind kind : {TextureKind::Flat, TextureKind::FlatArray}) {
        const auto texture = device->CreateTexture(
            {.kind = kind,
             .flags = TextureFlags::ShaderReadable | TextureFlags::Target | TextureFlags::GeneratedMipmaps,
             .format = Format::R8,
             .width = 4,
             .height = 4,
             .levels = 0,
             .arraySize = kind == TextureKind::Flat ? 1U : 3U},
            std::vector<uint8_t>(48, 80));
        ASSERT_TRUE(texture);
        // Zero levels ask for the full chain, which for a side of 4 is 4, 2 and 1.
        EXPECT_EQ(texture->GetDescriptor().levels, 3);
        // This is layer 0 of the flat texture and layer 2 of the array, the one that the shader
        // fetches at level 2. All texels given are 80, so their average at the smallest level is
        // 80 too, read as 80 / 255 or about 0.314.
        device->GetTransfers().GenerateMipmaps(*texture, texture->GetLayers() - 1);
        const auto target = Make(Format::R32F);
        Clear(*target, {0, 0, 0, 0});
        const std::string declaration =
            kind == TextureKind::Flat ? "uniform sampler2D t6_s0;" : "uniform sampler2DArray t6_s0;";
        const std::string place = kind == TextureKind::Flat ? "ivec2(0)" : "ivec3(0, 0, 2)";
        const auto vertex = CompileVertex();
        const auto fragment =
            Compile(Stage::Fragment, declaration +
                                         "layout(location = 0) out vec4 color; void main() { color = "
                                         "texelFetch(t6_s0, " +
                                         place + ", 2); }");
        device->GetDraws().SetTexture(Stage::Fragment, 6, texture.get());
        ASSERT_TRUE(device->GetDraws().SetPrograms(vertex.get(), fragment.get()));
        device->GetDraws().Draw({.vertexCount = 3});
        EXPECT_NEAR(Read<float>(*target)[0], 80 / 255.0, 0.001);
    }
}

TEST_F(GxDevice, RefusesWhatMakesNoSense) {
    const TextureDescriptor sound{.format = Format::R8, .width = 4, .height = 4};
    ASSERT_TRUE(device->CreateTexture(sound));
    // Changes one member of a descriptor that was just accepted, so a refusal can only be due to
    // that member.
    const auto change = [&](auto member, auto value) {
        TextureDescriptor descriptor = sound;
        descriptor.*member = value;
        return device->CreateTexture(descriptor);
    };
    EXPECT_FALSE(change(&TextureDescriptor::format, Format::None));
    EXPECT_FALSE(change(&TextureDescriptor::width, 0U));
    EXPECT_FALSE(change(&TextureDescriptor::height, 16385U));
    // A side of 4 allows three levels, so four are one too many.
    EXPECT_FALSE(change(&TextureDescriptor::levels, 4U));
    EXPECT_FALSE(change(&TextureDescriptor::kind, static_cast<TextureKind>(5)));
    EXPECT_FALSE(device->CreateTexture({.kind = TextureKind::FlatArray,
                                        .flags = TextureFlags::UnorderedAccess,
                                        .format = Format::R8UI,
                                        .width = 4,
                                        .height = 4}));
    EXPECT_FALSE(device->CreateBuffer({}));
    EXPECT_FALSE(device->CreateBuffer({.size = 4, .usage = static_cast<BufferUsage>(2)}));
}

TEST_F(GxDevice, ReusesTheRingOnlyWhenTheDeviceHasReadIt) {
    // Each draw adds its own 64 KiB block to one texel; all rounds of the ring have to arrive.
    const auto target = Make(Format::R32F, 1);
    Clear(*target, {0, 0, 0, 0});
    const auto vertex = CompileVertex();
    const auto fragment = Compile(Stage::Fragment, R"(
        layout(std140) uniform fcb3 { vec4 values[3500]; };
        layout(location = 0) out vec4 color;
        void main() { color = vec4(values[3499].x); })");
    PipelineState state;
    // Adds each draw to what the texel already holds, so a block that is lost or read twice
    // changes the sum.
    state.blend.fill({BlendOperation::Add, BlendOperation::Add, BlendFactor::One, BlendFactor::One,
                      BlendFactor::One, BlendFactor::One});
    DrawContext& draws = device->GetDraws();
    draws.SetState(state);
    ASSERT_TRUE(draws.SetPrograms(vertex.get(), fragment.get()));
    std::vector<float> block(3500 * 4);
    // The sum is 2000 * 2001 / 2 = 2,001,000. That is below 2^24, up to which a float holds whole
    // numbers exactly, so no step of the adding is rounded.
    constexpr uint32_t Count = 2000;
    for (uint32_t i = 1; i <= Count; ++i) {
        // Only the last vector changes, and it is the one the shader reads, so a block that
        // arrives without its end is noticed.
        block[3499 * 4] = static_cast<float>(i);
        // The pointer and the size are the same in each round; the last argument changes together
        // with the content.
        draws.SetConstants(Stage::Fragment, 3, block.data(), 3500 * 16, i);
        draws.Draw({.vertexCount = 3});
    }
    EXPECT_EQ(Read<float>(*target)[0], Count * (Count + 1) / 2);
}

TEST_F(GxDevice, TakesResourcesFromOtherThreads) {
    std::vector<std::thread> threads;
    std::array<std::shared_ptr<Texture>, 4> kept;
    for (std::shared_ptr<Texture>& last : kept) {
        // Each thread writes only to its own element, and the test reads them after the join, so
        // no lock is needed.
        threads.emplace_back([&] {
            for (uint8_t i = 0; i < 100; ++i) {
                // Each assignment lets go of the thread's previous texture, so textures are
                // released on these threads, too. The one that remains was filled with 99.
                last = device->CreateTexture({.format = Format::R8, .width = 2, .height = 2},
                                             std::vector<uint8_t>(4, i));
                device->CreateBuffer({.size = 16}, std::vector<uint8_t>(16, i));
            }
        });
    }
    const auto target = Make(Format::R8);
    for (int i = 0; i < 50; ++i) {
        device->RunBacklog();
        Clear(*target, {0, 0, 0, 0});
    }
    for (std::thread& thread : threads)
        thread.join();
    // The threads may have gone on after the loop's last call, so the backlog is run again once
    // they have ended.
    device->RunBacklog();
    for (const auto& texture : kept)
        EXPECT_EQ(Read<uint8_t>(*texture), std::vector<uint8_t>(4, 99));
    // Drops the last reference held here on a thread that isn't the test's own, and the backlog
    // then runs on the test's thread.
    std::thread([&] { kept[0].reset(); }).join();
    device->RunBacklog();
    EXPECT_TRUE(device->GetFaults().empty());
    device.reset(); // the other three textures live on a little
}
