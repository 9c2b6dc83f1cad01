/*
 * Draws tiny scenes through the renderer and compares the texels read back, the draws counted or
 * the log with values worked out by hand. Run acquires a command buffer, lets an encoder record
 * one pass and commits it; Read then fetches the texels. Tests that care about completion, several
 * passes or discarding take these steps themselves. The box and the programs belong to the
 * fixture, so a test that replaces one changes what its later DrawPixel calls use. The last two
 * tests check hashes and need no renderer.
 */
#include "AllocationCounter.h"
#include "LogLines.h"
#include "UI/Gx/RendererFixture.h"
#include "Waiting.h"

#include <numeric>
#include <thread>

using namespace UI::Gx;
using Core::Types::MakeRef;

namespace {

class GxRenderer : public RendererFixture {
protected:
    // The constructor runs before SetUp, so the program is there when the fixture starts. Programs
    // added later need a new start, as in SaysWhyAProgramIsMissing.
    GxRenderer() {
        AddProgram("SlowFS_FSMain_ps_5_0", R"(
            layout(location = 0) out float color;
            void main() {
                color = gl_FragCoord.x;
                for (int i = 0; i < 3000; ++i)
                    color = fract(sin(color) * 43758.5453);
            })");
    }

    /// Records a pass of its own command buffer and runs it.
    template <typename Record>
    void Run(const Ref<TextureHandle>& target, Record record) {
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        {
            // The encoder has to be gone before callers count references, because its state holds
            // some of its own, as KeepsWhatIsRecorded shows.
            RenderCommandEncoder encoder(buffer, MakePass(target));
            const TextureDescriptor& descriptor = target->GetDescriptor();
            ShowPixels(encoder, static_cast<float>(descriptor.width), static_cast<float>(descriptor.height));
            // Neither sorts nor merges, so draws run in the order of their recording unless the
            // record function sets other options.
            encoder.SetListOptions(false, false, 4);
            record(encoder);
        }
        buffer.Commit();
    }

    uint64_t CountDraws() { return Device().GetDraws().CountDraws(); }

    // The red is added to the value drawn: a 2 with red 0.5 reads 2.5.
    Ref<MaterialHandle> MakeMaterial(float red) {
        MaterialDescriptor descriptor;
        descriptor.baseColor.x = red;
        return renderer->CreateMaterial(descriptor);
    }
};

} // namespace

// 27 times 19 makes 513 pixels, one more than the 512 a list takes. The last draw, i = 512, lands
// in column 26 of row 18, the last texel, and writes 513.
TEST_F(GxRenderer, DrawsMoreThanOneListHolds) {
    const auto target = MakeTarget(27, 19);
    CommandBuffer& buffer = renderer->AcquireCommandBuffer();
    RenderCommandEncoder encoder(buffer, MakePass(target));
    ShowPixels(encoder, 27, 19);
    encoder.SetListOptions(false, false, 4);
    for (int i = 0; i < 513; ++i)
        DrawPixel(encoder, static_cast<float>(i % 27), static_cast<float>(i / 27), static_cast<float>(i + 1));
    std::vector<uint32_t> counts;
    for (const auto& command : buffer.GetCommands()) {
        if (const auto* list = std::get_if<DrawListCommand>(command.get()))
            counts.push_back(list->count);
    }
    EXPECT_EQ(counts, (std::vector<uint32_t>{512, 1}));
    buffer.Commit();

    std::vector<float> expected(513);
    std::iota(expected.begin(), expected.end(), 1.0F);
    EXPECT_EQ(Read(target), expected);
}

// The first draw must see the old box, one texel wide, and the second the new one, two texels
// wide. If the update ran ahead of the first draw, texel 1 would read 1 instead of 0.
TEST_F(GxRenderer, UpdatesBuffersBetweenDraws) {
    const auto target = MakeTarget(4, 1);
    const float first[] = {0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 1, 0, 1, 0, 0, 1, 1, 0};
    const float twice[] = {0, 0, 0, 2, 0, 0, 0, 1, 0, 0, 1, 0, 2, 0, 0, 2, 1, 0};
    const auto bytes = [](const float(&values)[18]) {
        return std::span(reinterpret_cast<const uint8_t*>(values), sizeof(values));
    };
    for (const BufferUsage usage : {BufferUsage::Dynamic, BufferUsage::GpuOnly}) {
        box = renderer->CreateBuffer({.size = sizeof(first), .usage = usage}, bytes(first));
        Run(target, [&](RenderCommandEncoder& encoder) {
            DrawPixel(encoder, 0, 0, 1);
            encoder.SetBufferData(box, bytes(twice));
            DrawPixel(encoder, 2, 0, 2);
        });
        EXPECT_EQ(Read(target), (std::vector<float>{1, 0, 2, 2}));
    }
}

// Width and format must both match. The pictures of width 1 and 3 and the one in half floats leave
// the bytes of 7 alone; the fitting one comes last because it overwrites them.
TEST_F(GxRenderer, TakesPicturesOfTheRightSizeOnly) {
    const auto texture = renderer->CreateTexture({.format = TextureFormat::Bgra8, .width = 2, .height = 1},
                                                 std::vector<uint8_t>(8, 7));
    const auto set = [&](uint32_t width, Core::Imaging::PixelFormat format) {
        const auto image = Core::Imaging::Image::Create({}, width, 1, Core::Imaging::Alpha::Opaque, format);
        std::ranges::fill(image->GetPixels(), width);
        Run(MakeTarget(1, 1), [&](RenderCommandEncoder& encoder) { encoder.SetTextureData(texture, image); });
        uint32_t first = 0;
        EXPECT_TRUE(renderer->ReadTexture(*texture, {reinterpret_cast<uint8_t*>(&first), 4}, 0, 0, 1, 1));
        return first;
    };
    EXPECT_EQ(set(1, Core::Imaging::PixelFormat::Bgra8), 0x07070707U);
    EXPECT_EQ(set(3, Core::Imaging::PixelFormat::Bgra8), 0x07070707U);
    EXPECT_EQ(set(2, Core::Imaging::PixelFormat::RgbaHalf), 0x07070707U);
    EXPECT_EQ(set(2, Core::Imaging::PixelFormat::Bgra8), 2U);
}

// Three equal draws become one. If the middle one differs there are three, because without sorting
// the first and last are no longer neighbours, though their states are equal.
TEST_F(GxRenderer, MakesOneDrawOfEqualNeighbours) {
    const auto target = MakeTarget(3, 1);
    const auto texture = MakeTarget(1, 1);
    const Ref<MaterialHandle> materials[] = {MakeMaterial(0), MakeMaterial(0.5)};
    const struct {
        const char* what;
        std::function<void(DrawRecord&)> changeMiddle;
        uint64_t draws;
    } cases[] = {
        {"all equal", [](DrawRecord&) {}, 1},
        {"another material", [&](DrawRecord& state) { state.material = materials[1]; }, 3},
        {"another texture", [&](DrawRecord& state) { state.textures[3] = texture; }, 3},
        {"another state", [](DrawRecord& state) { state.cull = Cull::Back; }, 3},
    };
    for (const auto& test : cases) {
        const uint64_t before = CountDraws();
        Run(target, [&](RenderCommandEncoder& encoder) {
            encoder.SetListOptions(false, true, 4);
            for (int i = 0; i < 3; ++i) {
                // Takes back what changeMiddle did, so that the third record has the state of the
                // first again.
                encoder.ResetDrawState();
                encoder.state.material = materials[0];
                if (i == 1)
                    test.changeMiddle(encoder.state);
                DrawPixel(encoder, static_cast<float>(i), 0, static_cast<float>(i + 1));
            }
        });
        EXPECT_EQ(CountDraws() - before, test.draws) << test.what;
        const float middle = test.draws == 3 && test.what == std::string("another material") ? 2.5F : 2;
        EXPECT_EQ(Read(target), (std::vector<float>{1, middle, 3})) << test.what;
    }
}

// Eight draws are recorded and four are made. The first six alternate between two materials and
// are sorted into two runs of three; the last two stay on their own.
TEST_F(GxRenderer, SortsByMaterialAndDrawsInlineDataLast) {
    // Draws write the same pixel, so the last one shows.
    const auto target = MakeTarget(1, 1);
    const Ref<MaterialHandle> materials[] = {MakeMaterial(0), MakeMaterial(0)};
    const uint64_t before = CountDraws();
    Run(target, [&](RenderCommandEncoder& encoder) {
        encoder.SetListOptions(true, true, 4);
        for (int i = 0; i < 6; ++i) {
            encoder.state.material = materials[i % 2];
            DrawPixel(encoder, 0, 0, 1);
        }
        // With the value 1 this makes 1 + 6 = 7. The draw of 2 is recorded later, yet must not
        // cover it, since draws with parameters come last.
        encoder.state.fragmentParametersA = encoder.AddParameters(std::array{6.0F}.data(), 4);
        DrawPixel(encoder, 0, 0, 1);
        encoder.ResetDrawState();
        DrawPixel(encoder, 0, 0, 2);
    });
    EXPECT_EQ(CountDraws() - before, 4); // two runs, the single one, the one with parameters
    EXPECT_EQ(Read(target)[0], 7);
}

// A record holds its texture until it has run, and no longer: the second half counts the
// references that are left afterwards.
TEST_F(GxRenderer, KeepsWhatIsRecorded) {
    const auto target = MakeTarget(1, 1);
    const auto program = renderer->CreateProgram({.kind = ProgramKind::Fragment, .name = "TextureFS"});
    ASSERT_TRUE(program);
    const float value = 5;
    Ref<TextureHandle> texture =
        renderer->CreateTexture({.format = TextureFormat::R32F, .width = 1, .height = 1},
                                {reinterpret_cast<const uint8_t*>(&value), sizeof(value)});
    const TextureHandle* released = texture.Get();
    Run(target, [&](RenderCommandEncoder& encoder) {
        encoder.state.textures[0] = texture;
        valueProgram = program;
        DrawPixel(encoder, 0, 0, 0);
        EXPECT_EQ(released->GetReferenceCount(), 3); // here, in the state, in the record
        // The state's reference ends with the encoder, so at the commit the record's is the only
        // one left.
        texture = nullptr;
    });
    EXPECT_EQ(Read(target)[0], 5);

    // And nothing is kept once it has run.
    texture = MakeTarget(1, 1);
    Run(target, [&](RenderCommandEncoder& encoder) {
        encoder.state.textures[0] = texture;
        DrawPixel(encoder, 0, 0, 0);
        encoder.GenerateMipmaps(texture, 0);
    });
    EXPECT_EQ(texture->GetReferenceCount(), 1);
}

// Each box is shifted by half a texel and covers half of the samples of two texels. The first pass
// resolves its 1 to 0.5, 0.5, 0, 0. The second has no resolve texture; if it were resolved too,
// the result would be 0, 1, 1, 0.
TEST_F(GxRenderer, ResolvesAtTheEndOfThePass) {
    const auto resolved = MakeTarget(4, 1);
    const auto samples = renderer->CreateTexture(
        {.flags = TextureFlags::Target, .format = TextureFormat::R32F, .width = 4, .height = 1, .samples = 4},
        {});
    ASSERT_TRUE(samples);
    CommandBuffer& buffer = renderer->AcquireCommandBuffer();
    RenderPassDescriptor pass = MakePass(samples);
    pass.colors[0].resolveTexture = resolved;
    pass.colors[0].storeAction = StoreAction::Resolve;
    for (const float value : {1.0F, 2.0F}) { // the second pass clears before it draws
        RenderCommandEncoder encoder(buffer, pass);
        ShowPixels(encoder, 4, 1);
        encoder.SetListOptions(false, false, 4);
        DrawPixel(encoder, value - 0.5F, 0, value);
        // Set while the encoder is open, so it counts for the next pass; the current one began
        // with the old value.
        pass.colors[0].resolveTexture = value == 1 ? nullptr : resolved;
    }
    buffer.Commit();
    EXPECT_EQ(Read(resolved), (std::vector<float>{0.5, 0.5, 0, 0}));
}

// The position 1, 2, 3 is the opposite of the view's translation, and 11 and 2 are the size of the
// viewport, not of the target. The twelfth texel lies outside the viewport and stays 0.
TEST_F(GxRenderer, TellsTheShadersAboutTheView) {
    const auto target = MakeTarget(22, 4);
    valueProgram = renderer->CreateProgram({.kind = ProgramKind::Fragment, .name = "ViewFS"});
    Run(target, [&](RenderCommandEncoder& encoder) {
        encoder.SetViewport(0, 0, 11, 2);
        RenderCommandEncoder::View view;
        view.view = Matrix4f::CreateTranslation(-1, -2, -3);
        // With the view's -1 and -2, x becomes 4(x - 1) + 2 = 4x - 2 and y becomes 4(y - 2) + 6 =
        // 4y - 2. A box from 0 to 1 then spans -2 to 2, more than the visible -1 to 1.
        view.projection.m[0] = view.projection.m[5] = 4; // the one box fills the viewport
        view.projection.m[10] = 0;
        view.projection.m[12] = 2;
        view.projection.m[13] = 6;
        view.near = 0.25;
        view.far = 100;
        encoder.SetViews({&view, 1});
        DrawPixel(encoder, 0, 0, 0);
    });
    const std::vector<float> texels = Read(target);
    EXPECT_EQ(std::vector(texels.begin(), texels.begin() + 12),
              (std::vector<float>{1, 2, 3, 1, 0.25, 100, 11, 2, 0.5, 0.5, 0, 0}));
}

// After the error, commands are still accepted but not drawn, so the earlier 1 stays. The commit
// must still call completion once and release the textures, or whoever waits for it would wait for
// ever.
TEST_F(GxRenderer, GoesOnWithoutADevice) {
    const auto target = MakeTarget(1, 1);
    Run(target, [&](RenderCommandEncoder& encoder) { DrawPixel(encoder, 0, 0, 1); });
    renderer->GetAdapter().HandleError(0x887A0005);
    const auto texture = MakeTarget(1, 1);
    int completed = 0;
    CommandBuffer& buffer = renderer->AcquireCommandBuffer();
    buffer.completion = [&] { ++completed; };
    {
        RenderCommandEncoder encoder(buffer, MakePass(target));
        encoder.state.textures[0] = texture;
        DrawPixel(encoder, 0, 0, 2);
    }
    buffer.Commit();
    EXPECT_EQ(completed, 1);
    EXPECT_EQ(texture->GetReferenceCount(), 1);
    EXPECT_EQ(Read(target)[0], 1);

    CommandBuffer& next = renderer->AcquireCommandBuffer();
    // The same buffer is handed out again, so a completion left in it would be called for somebody
    // else's commands.
    EXPECT_EQ(&next, &buffer);
    EXPECT_FALSE(next.completion);
}

TEST_F(GxRenderer, DrawsNothingOnceItIsAbandoned) {
    const auto target = MakeTarget(1, 1);
    bool isOver = false;
    // Captured by reference, so setting isOver in the loop is enough to change the answer for the
    // second draw.
    renderer->isAbandoned = [&isOver] { return isOver; };
    for (const float value : {1.0f, 2.0f}) {
        Run(target, [&](RenderCommandEncoder& encoder) { DrawPixel(encoder, 0, 0, value); });
        isOver = true;
    }
    EXPECT_EQ(Read(target)[0], 1);
    EXPECT_FALSE(renderer->CreateProgram({.kind = ProgramKind::Fragment, .name = "ValueFS"}));
}

// The box in its buffer fills texel 0 and, through the indices, texel 1. Vertex data in the state
// goes before the buffer: eighteen zeros make triangles without area, so the 2 is not seen, and
// the wide box puts 3 into texels 2 and 3.
TEST_F(GxRenderer, TakesVerticesFromBuffersIndicesAndMemory) {
    const auto target = MakeTarget(4, 1);
    const uint32_t numbers[] = {0, 1, 2, 3, 4, 5};
    const auto indices = renderer->CreateBuffer({.size = sizeof(numbers), .bindings = BufferBindings::Index},
                                                {reinterpret_cast<const uint8_t*>(numbers), sizeof(numbers)});
    const float wide[] = {0, 0, 0, 2, 0, 0, 0, 1, 0, 0, 1, 0, 2, 0, 0, 2, 1, 0};
    const float empty[18] = {};
    const auto makeData = [](const float(&values)[18]) {
        const auto data = MakeRef<VertexData>();
        data->bytes.assign(reinterpret_cast<const uint8_t*>(values),
                           reinterpret_cast<const uint8_t*>(values + 18));
        return data;
    };
    Run(target, [&](RenderCommandEncoder& encoder) {
        DrawPixel(encoder, 0, 0, 1);
        encoder.state.modelMatrix = Matrix4f::CreateTranslation(1, 0, 0);
        encoder.DrawIndexed(indices, 6);
        encoder.state.vertexData = makeData(empty);
        DrawPixel(encoder, 0, 0, 2);
        encoder.state.vertexData = makeData(wide);
        DrawPixel(encoder, 2, 0, 3);
    });
    EXPECT_EQ(Read(target), (std::vector<float>{1, 1, 3, 3}));
}

// A target of 0 by 0 is an empty reference. Copies from it, copies to it and its mipmaps must be
// passed over, leaving the 1 and 0 as they are.
TEST_F(GxRenderer, SkipsTexturesThatCouldNotBeMade) {
    const auto target = MakeTarget(2, 1);
    Run(target, [&](RenderCommandEncoder& encoder) { DrawPixel(encoder, 0, 0, 1); });
    const Ref<TextureHandle> none = MakeTarget(0, 0);
    ASSERT_FALSE(none);
    CommandBuffer& buffer = renderer->AcquireCommandBuffer();
    buffer.Add(CopyTextureCommand{none, target});
    buffer.Add(CopyTextureCommand{target, none});
    buffer.Add(GenerateMipmapsCommand{none});
    buffer.Commit();
    renderer->CopyTextureRegionAndWait(none, target, 1, 1);
    renderer->CopyTextureRegionAndWait(target, none, 1, 1);
    EXPECT_EQ(Read(target), (std::vector<float>{1, 0}));
}

// The even 4 goes into layer 0, the odd 5 and 7 into layer 1. Read returns the first layer; if the
// shader's choice were ignored, it would show 5 and 7.
TEST_F(GxRenderer, DrawsIntoTheLayerThatTheShaderChooses) {
    if (!renderer->GetAdapter().renderTargetArrayIndexFromAnyShader)
        GTEST_SKIP() << "not with this device";
    const auto target = renderer->CreateTexture({.kind = TextureKind::FlatArray,
                                                 .flags = TextureFlags::ShaderReadable | TextureFlags::Target,
                                                 .format = TextureFormat::R32F,
                                                 .width = 2,
                                                 .height = 1,
                                                 .arraySize = 2},
                                                {});
    boxProgram = renderer->CreateProgram({.name = "LayerVS"});
    ASSERT_TRUE(target && boxProgram);
    CommandBuffer& buffer = renderer->AcquireCommandBuffer();
    {
        RenderPassDescriptor pass = MakePass(target);
        pass.layerCount = 2;
        RenderCommandEncoder encoder(buffer, pass);
        ShowPixels(encoder, 2, 1);
        encoder.SetListOptions(false, false, 4);
        DrawPixel(encoder, 0, 0, 4); // an even number goes into the first layer
        DrawPixel(encoder, 0, 0, 5);
        DrawPixel(encoder, 1, 0, 7);
    }
    buffer.Commit();
    EXPECT_EQ(Read(target), (std::vector<float>{4, 0}));
}

// A matrix has 64 bytes and an Rgba32F texel 16, so two joints make eight texels. The box is drawn
// at texel 0; without the joints the result would be 4, 0.
TEST_F(GxRenderer, BendsVerticesByJoints) {
    // Four texels a matrix; the second joint moves the box by one pixel.
    const auto target = MakeTarget(2, 1);
    const Matrix4f joints[] = {Matrix4f(), Matrix4f::CreateTranslation(1, 0, 0)};
    const auto texels = renderer->CreateBuffer({.size = sizeof(joints),
                                                .bindings = BufferBindings::ShaderReadable,
                                                .elementFormat = TextureFormat::Rgba32F},
                                               {reinterpret_cast<const uint8_t*>(joints), sizeof(joints)});
    boxProgram = renderer->CreateProgram({.name = "JointVS"});
    ASSERT_TRUE(texels && boxProgram);
    Run(target, [&](RenderCommandEncoder& encoder) {
        encoder.state.vertexTexels = texels;
        DrawPixel(encoder, 0, 0, 4);
    });
    EXPECT_EQ(Read(target), (std::vector<float>{0, 4}));
}

// Sixteen texels of 4 bytes need 64. Refused are a rectangle that ends at column 1 + 4 = 5, one
// whose 0xFFFFFFFF + 2 wraps to 1 in 32 bits and would pass a plain sum, and a span one byte
// short.
TEST_F(GxRenderer, ReadsOnlyWhatIsThere) {
    const auto target = MakeTarget(4, 4);
    std::vector<uint8_t> texels(64);
    EXPECT_TRUE(renderer->ReadTexture(*target, texels, 0, 0, 4, 4));
    EXPECT_FALSE(renderer->ReadTexture(*target, texels, 1, 0, 4, 4));
    EXPECT_FALSE(renderer->ReadTexture(*target, texels, 0, 0xFFFFFFFF, 4, 2));
    EXPECT_FALSE(renderer->ReadTexture(*target, std::span(texels).first(63), 0, 0, 4, 4));
    EXPECT_TRUE(renderer->GetAdapter().IsHealthy());
}

TEST_F(GxRenderer, TakesResourcesFromOtherThreadsWhileItDraws) {
    std::atomic<int> running = 4;
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([&] {
            for (int k = 0; k < 200; ++k) {
                MaterialDescriptor descriptor;
                descriptor.textures[0] = renderer->CreateTexture(
                    {.format = TextureFormat::R8, .width = 4, .height = 4}, std::vector<uint8_t>(16, 1));
                const auto buffer = renderer->CreateBuffer({.size = 64}, std::vector<uint8_t>(64, 1));
                const auto material = renderer->CreateMaterial(descriptor);
                EXPECT_TRUE(buffer && material && descriptor.textures[0]);
            }
            --running;
        });
    }
    const auto target = MakeTarget(1, 1);
    // Draws at least once, so the read at the end finds a 1 even if the threads have finished by
    // now.
    do
        Run(target, [&](RenderCommandEncoder& encoder) { DrawPixel(encoder, 0, 0, 1); });
    while (running > 0);
    // running reaches 0 before the threads have returned, and destroying a std::thread that wasn't
    // joined ends the process.
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(Read(target)[0], 1);
}

// Every failed creation leaves one line that names the culprit, be it the program, its include or
// its instanced variant. A failed link comes out only when something is drawn.
TEST_F(GxRenderer, SaysWhyAProgramIsMissing) {
    // The suffix is the hash of an empty list of defines, see HashOfDefines. An empty list looks
    // for this name, a null list for the one without a suffix.
    AddProgram("BrokenFS_FSMain_ps_5_0_0x5e81c8ed", "void main() { nonsense; }");
    AddProgram("StrayFS_FSMain_ps_5_0", "#include \"Gx/Source/Stray.glsl\"\n");
    // Each stage compiles on its own; the fault shows when this one is linked with BoxVS, which
    // doesn't write location 9.
    AddProgram("AloneFS_FSMain_ps_5_0", "layout(location = 9) in vec4 nobody; layout(location = 0) out vec4 "
                                        "color; void main() { color = nobody; }");
    // SetUp has already run, so the fixture starts again to take in the programs added above. The
    // log begins after that.
    TearDown();
    renderer = nullptr;
    Core::Resource::Shutdown();
    SetUp();
    LogLines log;
    const std::vector<const char*> none;
    const auto create = [&](const char* name, const std::vector<const char*>* defines) {
        return renderer->CreateProgram({.kind = ProgramKind::Fragment, .name = name, .defines = defines});
    };
    EXPECT_FALSE(create("NobodyFS", nullptr));
    EXPECT_FALSE(create("StrayFS", nullptr));
    EXPECT_FALSE(renderer->CreateProgram({.name = "BoxVS", .instancedName = "NobodyVS"}));
    EXPECT_FALSE(renderer->ReloadShaders());
    const std::string missing = "5 UI::Gx::D3D11Renderer::LoadShaderResource: Failed to find resource for ";
    EXPECT_EQ(log.lines,
              (std::vector<std::string>{
                  missing + "'Gx/Shaders/NobodyFS_FSMain_ps_5_0.cso'.", missing + "'Gx/Source/Stray.glsl'.",
                  missing + "'Gx/Shaders/NobodyVS_VSMain_vs_5_0.cso'.",
                  "2 UI::Gx::D3D11Renderer::ReloadShaders: Trelvan was not built with shader "
                  "reload support"}));
    log.lines.clear();
    EXPECT_FALSE(create("BrokenFS", &none));
    ASSERT_EQ(log.lines.size(), 1);
    EXPECT_TRUE(
        log.lines[0].starts_with("5 UI::Gx::D3D11Renderer::CreateShader: Failed to create pixel shader for "
                                 "'BrokenFS' : ") &&
        log.lines[0].find("nonsense") != std::string::npos)
        << log.lines[0];

    // A stage that reads what the other doesn't write: its draws are skipped.
    log.lines.clear();
    valueProgram = create("AloneFS", nullptr);
    const auto target = MakeTarget(2, 1);
    Run(target, [&](RenderCommandEncoder& encoder) {
        DrawPixel(encoder, 0, 0, 1);
        DrawPixel(encoder, 1, 0, 1);
    });
    ASSERT_EQ(log.lines.size(), 1) << "said once";
    EXPECT_NE(log.lines[0].find("Failed to link 'BoxVS' and 'AloneFS' : "), std::string::npos);
    EXPECT_EQ(Read(target), (std::vector<float>{0, 0}));
    renderer = nullptr; // its faults were meant
}

// Mark 0 is the start. Marks 1 to 5 are not set, so the one before 6 is 0 and both of its times
// are equal; marks that are not set read NaN. Results are handed out once, so the second read
// gives null.
TEST_F(GxRenderer, MeasuresFrames) {
    const auto timer = renderer->CreateTimer();
    EXPECT_EQ(renderer->ReadTimer(*timer), nullptr);
    const auto target = MakeTarget(64, 64);
    ASSERT_TRUE(renderer->BeginTimer(timer));
    CommandBuffer& buffer = renderer->AcquireCommandBuffer();
    // The encoder is a temporary, so its pass is over before the timestamp is added.
    RenderCommandEncoder(buffer, MakePass(target));
    buffer.Add(InsertTimestampCommand{6});
    buffer.Commit();
    renderer->EndTimer(timer);
    const TimerResults* results = renderer->ReadTimer(*timer);
    ASSERT_TRUE(results);
    EXPECT_GT(results->cpuTime, 0);
    EXPECT_EQ(results->sinceFirst[0], 0);
    EXPECT_GE(results->sinceFirst[6], 0);
    EXPECT_EQ(results->sincePrevious[6], results->sinceFirst[6]);
    for (const uint32_t i : {1, 2, 3, 4, 5, 7})
        EXPECT_TRUE(std::isnan(results->sinceFirst[i]) && std::isnan(results->sincePrevious[i]));
    EXPECT_EQ(renderer->ReadTimer(*timer), nullptr);
}

/// The software renderer draws when it is told to; the first mark must not wait for that.
TEST_F(GxRenderer, MeasuresWhatTheClockSays) {
    const auto slow = renderer->CreateProgram({.kind = ProgramKind::Fragment, .name = "SlowFS"});
    ASSERT_TRUE(slow);
    const auto target = MakeTarget(256, 256);
    const auto timer = renderer->CreateTimer();
    /// The time that the timer reports, in parts of the clock's.
    const auto measure = [&] {
        Device().Finish();
        const uint64_t start = Platform::Nanoseconds();
        EXPECT_TRUE(renderer->BeginTimer(timer));
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        for (int i = 0; i < 3; ++i) {
            RenderCommandEncoder encoder(buffer, MakePass(target));
            encoder.state.vertexLayout = boxLayout;
            encoder.state.vertexBuffers[0] = box;
            encoder.state.vertexProgram = boxProgram;
            encoder.state.fragmentProgram = slow;
            encoder.Draw(Primitive::TriangleList, 6, 0);
        }
        buffer.Add(InsertTimestampCommand{7});
        buffer.Commit();
        renderer->EndTimer(timer);
        // Waits for the drawing, or the clock would stop when the commands are handed over and not
        // when they are done.
        Device().Finish();
        const double time = static_cast<double>(Platform::Nanoseconds() - start) * 1e-9;
        const TimerResults* results = renderer->ReadTimer(*timer);
        // 0.09 s on the timer against 0.1 s on the clock gives 0.9, within the 0.25 allowed.
        // Missing results give 0, which is too far from 1.
        return results ? results->sinceFirst[7] / time : 0;
    };
    measure(); // compiles the program
    // Another process may take the processor between a mark and the clock.
    for (int frame = 0; frame < 2; ++frame)
        EXPECT_TRUE(HappensSoon([&] { return std::abs(measure() - 1) < 0.25; })) << frame;
}

// Discard undoes the recording: textures are released, the completion isn't called and the buffer
// can be acquired again, empty.
TEST_F(GxRenderer, TakesBackWhatIsNotCommitted) {
    const auto target = MakeTarget(1, 1);
    const auto texture = MakeTarget(1, 1);
    bool completed = false;
    CommandBuffer& buffer = renderer->AcquireCommandBuffer();
    // Holds the texture by value, so the count of 1 below also shows that the completion itself is
    // gone.
    buffer.completion = [&, texture] { completed = true; };
    {
        RenderCommandEncoder encoder(buffer, MakePass(target));
        encoder.state.textures[0] = texture;
        DrawPixel(encoder, 0, 0, 2);
    }
    buffer.Discard();
    EXPECT_EQ(target->GetReferenceCount(), 1);
    EXPECT_EQ(texture->GetReferenceCount(), 1);
    EXPECT_FALSE(completed);
    CommandBuffer& next = renderer->AcquireCommandBuffer();
    EXPECT_EQ(&next, &buffer);
    EXPECT_TRUE(next.GetCommands().empty());
    next.Discard();
}

// Three frames let the storage grow to what a frame needs; the fourth has the same 40 passes of 26
// draws and must manage with that.
TEST_F(GxRenderer, AllocatesNothingInASteadyFrame) {
    if (!AllocationCounter::IsAvailable)
        GTEST_SKIP() << "sanitizers allocate in their own way";
    const auto target = MakeTarget(32, 32);
    const std::vector<uint8_t> vertices(72);
    const auto other = renderer->CreateBuffer({.size = 72, .usage = BufferUsage::Dynamic}, {});
    const auto draw = [&] {
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        for (int pass = 0; pass < 40; ++pass) {
            RenderCommandEncoder encoder(buffer, MakePass(target));
            ShowPixels(encoder, 32, 32);
            encoder.SetListOptions(true, pass % 2 == 0, 4);
            encoder.SetBufferData(other, vertices);
            for (int i = 0; i < 25; ++i)
                DrawPixel(encoder, static_cast<float>(i), 0, static_cast<float>(i));
            encoder.SetColorParameters(0xFFFFFFFF, 0, 0);
            DrawPixel(encoder, 0, 1, 1);
        }
        buffer.Commit();
    };
    for (int frame = 0; frame < 3; ++frame)
        draw();
    const AllocationCounter counter;
    draw();
    EXPECT_EQ(counter.GetCount(), 0);
}

// Names of shader files can carry this hash, so its values must stay as they are. An empty define
// adds nothing: the last two lists give the same.
TEST(GxNames, HashOfDefines) {
    const struct {
        std::vector<const char*> defines;
        uint32_t hash;
    } cases[] = {{{}, 0x5E81C8ED},
                 {{"DONT_USE_JOINTS_0"}, 0x64A88A3C},
                 {{"SHADOW_2D", "DONT_USE_JOINTS_0"}, 0xE2CF1913},
                 {{"SHADOW_2D", "", "DONT_USE_JOINTS_0"}, 0xE2CF1913}};
    for (const auto& test : cases)
        EXPECT_EQ(HashDefines(test.defines), test.hash);
}

TEST(GxNames, HashOfVertexLayouts) {
    VertexLayoutDescriptor first;
    first.streams[0].elements[0] = {.components = 3};
    first.streams[0].elementCount = 1;
    first.ComputeHash();
    for (auto member :
         {&VertexLayoutDescriptor::Element::components, &VertexLayoutDescriptor::Element::semanticIndex,
          &VertexLayoutDescriptor::Element::offset}) {
        VertexLayoutDescriptor other = first;
        other.streams[0].elements[0].*member += 1;
        // The copy keeps the hash of first until ComputeHash is called, so the call must follow
        // the change.
        other.ComputeHash();
        EXPECT_NE(other.hash, first.hash);
    }
}
