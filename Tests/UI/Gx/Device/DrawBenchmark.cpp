// What the layer costs over bare OpenGL. Both ways alternate in one process, and their medians are compared.
#include "AsBytes.h"
#include "Packer/Pack.h"
#include "TemporaryFolder.h"
#include "UI/Gx/Device/D3D11Renderer.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/StraightOpenGl.h"

#include <cstring>
#include <random>

using namespace UI::Gx;

namespace {

// Also the length of Scene::matrices, so neither Draw may be asked for more boxes than this.
constexpr uint32_t Draws = 10000;
constexpr uint32_t Side = 256;

// Both sides compile this source, so they do the same work per vertex. With INSTANCED the model
// matrix is a vertex attribute instead of a uniform block. In std140 the View struct takes 4 * 64
// + 3 * 16 = 304 bytes, the size that Straight binds.
const std::string Vertex = R"(
    struct View { mat4 view, projection, a, b; vec4 c, d, e; };
    layout(std140) uniform vcb0 { View view; } v;
    #ifdef INSTANCED
    layout(location = 11) in mat4 model;
    #else
    layout(std140) uniform vcb1 { mat4 model; };
    #endif
    layout(location = 0) in vec3 position;
    layout(location = 0) out vec3 place;
    void main() {
        place = position;
        gl_Position = v.view.projection * (v.view.view * (model * vec4(position, 1)));
    })";
// PLAIN removes the tint, the one fragment input that differs from draw to draw within a material.
const std::string Fragment = R"(
    layout(std140) uniform fcb1 { vec3 diffuse; } material;
    #ifndef PLAIN
    layout(std140) uniform fcb3 { vec4 tint; } draw;
    #endif
    layout(location = 0) in vec3 place;
    layout(location = 0) out vec4 color;
    void main() {
        color = vec4(material.diffuse + place * 0.1, 1);
    #ifndef PLAIN
        color *= draw.tint;
    #endif
    })";

// Makes one triangle from the vertex number alone: (-1, 1), (3, 1) and (-1, -3). It covers the
// whole picture, and its coordinates 0 to 2 are cut to 0 to 1 at the edges of the view.
const std::string FullVertex = R"(
    layout(location = 0) out vec2 texCoord;
    void main() {
        vec2 position = vec2(gl_VertexID == 1 ? 3 : -1, gl_VertexID == 2 ? -3 : 1);
        texCoord = vec2(position.x + 1, 1 - position.y) * 0.5;
        gl_Position = vec4(position, 0, 1);
    })";
const std::string FullFragment = R"(
    uniform sampler2D t6_s0;
    layout(location = 0) in vec2 texCoord;
    layout(location = 0) out vec4 color;
    void main() { color = texture(t6_s0, texCoord); })";

/// A cube from -1 to 1, made of 12 triangles.
std::vector<float> MakeBox() {
    std::vector<float> positions;
    for (int axis = 0; axis < 3; ++axis) {
        for (const float side : {-1.0F, 1.0F}) {
            // Two triangles per side: 3 axes * 2 sides * 6 corners give the 36 vertices that each
            // draw asks for. Both sides of an axis use the same corner order, so they wind
            // opposite ways seen from outside, and culling by face would drop one of them.
            for (const auto& [a, b] : {std::pair{-1, -1}, {1, -1}, {1, 1}, {1, 1}, {-1, 1}, {-1, -1}}) {
                float corner[3];
                corner[axis] = side;
                // The remainder wraps around: for axis 2 the other two coordinates are 0 and 1.
                corner[(axis + 1) % 3] = static_cast<float>(a);
                corner[(axis + 2) % 3] = static_cast<float>(b);
                positions.insert(positions.end(), corner, corner + 3);
            }
        }
    }
    return positions;
}

// A view without a copy; the vector must outlive its use.
std::span<const uint8_t> Bytes(const std::vector<float>& values) {
    return {reinterpret_cast<const uint8_t*>(values.data()), values.size() * sizeof(float)};
}

// Owns all that the layer needs to draw the boxes: shaders packed from a temporary folder, the
// renderer, its resources and the targets. FullScreen uses only the renderer and MakeTarget. One
// Scene at a time may exist, since it starts and shuts down the global resource system.
class Scene {
public:
    Scene() {
        std::filesystem::create_directories(folder_ / "Gx/Shaders");
        folder_.Write("Gx/Shaders/BoxVS_VSMain_vs_5_0.cso", Vertex);
        // The define has to stand in front of the source to take effect.
        folder_.Write("Gx/Shaders/BoxInstancedVS_VSMain_vs_5_0.cso", "#define INSTANCED 1\n" + Vertex);
        folder_.Write("Gx/Shaders/BoxFS_FSMain_ps_5_0.cso", Fragment);
        folder_.Write("Gx/Shaders/PlainFS_FSMain_ps_5_0.cso", "#define PLAIN 1\n" + Fragment);
        folder_.Write("Gx/Shaders/FullVS_VSMain_vs_5_0.cso", FullVertex);
        folder_.Write("Gx/Shaders/FullFS_FSMain_ps_5_0.cso", FullFragment);
        // Packed after the last file is written. The string is a member because the resource
        // system gets a view of its bytes.
        pack_ = MakePack({folder_ / "."});
        Core::Resource::Initialize(AsBytes(pack_));
        renderer = std::make_unique<D3D11Renderer>(Core::Windows::Direct3D11::Adapter::Create({}));

        boxProgram = renderer->CreateProgram({.name = "BoxVS", .instancedName = "BoxInstancedVS"});
        colorProgram = renderer->CreateProgram({.kind = ProgramKind::Fragment, .name = "BoxFS"});
        plainProgram = renderer->CreateProgram({.kind = ProgramKind::Fragment, .name = "PlainFS"});
        const std::vector<float> positions = MakeBox();
        box = renderer->CreateBuffer({.size = static_cast<uint32_t>(positions.size() * 4)}, Bytes(positions));
        VertexLayoutDescriptor layout;
        // Three floats of 4 bytes make the stride of 12.
        layout.streams[0] = {.elements = {{{.components = 3}}}, .elementCount = 1, .stride = 12};
        // The hash has to follow the last change to the layout.
        layout.ComputeHash();
        boxLayout = renderer->CreateVertexLayout(layout);
        for (uint32_t i = 0; i < materials.size(); ++i) {
            MaterialDescriptor descriptor;
            // Eight different reds, from 0 to 0.875, keep the materials distinct.
            descriptor.baseColor.x = static_cast<float>(i) / 8;
            materials[i] = renderer->CreateMaterial(descriptor);
        }
        // The fixed seed gives the same boxes each time the benchmark is run.
        std::mt19937 random(1);
        std::uniform_real_distribution<float> place(-0.95F, 0.95F);
        for (Matrix4f& matrix : matrices) {
            // z is mapped from -0.95..0.95 to 0.025..0.975.
            matrix = Matrix4f::CreateTranslation(place(random), place(random), place(random) * 0.5F + 0.5F);
            // Overwriting the diagonal scales the box to a width of 0.04 and leaves the
            // translation alone.
            matrix.m[0] = matrix.m[5] = matrix.m[10] = 0.02F;
        }
        pass.colors[0].texture = MakeTarget(TextureFormat::Rgba8);
        pass.depth.texture = MakeTarget(TextureFormat::Depth32F);
    }
    // The body runs before the members are destroyed, so the pack's bytes are still there during
    // the shutdown.
    ~Scene() { Core::Resource::Shutdown(); }

    Ref<TextureHandle> MakeTarget(TextureFormat format, uint32_t width = Side, uint32_t height = Side) {
        return renderer->CreateTexture({.flags = TextureFlags::ShaderReadable | TextureFlags::Target,
                                        .format = format,
                                        .width = width,
                                        .height = height},
                                       {});
    }

    /// The boxes through encoder and command buffer.
    void Draw(uint32_t count, bool lists, bool commit = true) {
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        {
            // The encoder's scope closes before the buffer is committed or discarded.
            RenderCommandEncoder encoder(buffer, pass);
            encoder.SetListOptions(lists, lists, 0);
            DrawRecord& state = encoder.state;
            state.vertexProgram = boxProgram;
            state.fragmentProgram = lists ? plainProgram : colorProgram;
            state.vertexLayout = boxLayout;
            state.vertexBuffers[0] = box;
            state.depthTest = DepthTest::Less;
            state.depthWrite = true;
            for (uint32_t i = 0; i < count; ++i) {
                // Neighbours differ in material as submitted. Sorting can bring the 1250 boxes of
                // each material together when 10000 are drawn.
                state.material = materials[i % materials.size()];
                state.modelMatrix = matrices[i];
                // Lists use the plain program, which has no tint to set.
                if (!lists)
                    encoder.SetColorParameters(0xFF000000 | i * 2654435, 0, 0);
                encoder.Draw(Primitive::TriangleList, 36, 0);
            }
        }
        if (commit)
            buffer.Commit();
        else
            buffer.Discard();
    }

    std::unique_ptr<D3D11Renderer> renderer;
    Ref<ProgramHandle> boxProgram;
    Ref<ProgramHandle> colorProgram;
    Ref<ProgramHandle> plainProgram;
    Ref<BufferHandle> box;
    Ref<VertexLayoutHandle> boxLayout;
    std::array<Ref<MaterialHandle>, 8> materials;
    std::array<Matrix4f, Draws> matrices;
    RenderPassDescriptor pass;

private:
    const TemporaryFolder folder_;
    std::string pack_;
};

/// The same picture in bare OpenGL: one mapped buffer, ranges of it, and only calls that change something.
class Straight {
public:
    // Needs the bare context to be current, as do all calls to Draw. The scene is kept by
    // reference and must outlive this object.
    explicit Straight(const Scene& scene) : scene_(scene) {
        program_ = Link(Vertex, Fragment);
        const char* blocks[] = {"vcb0", "vcb1", "fcb1", "fcb3"};
        // The position in the list becomes the binding point: 0 view, 1 model matrix, 2 material,
        // 3 tint. Draw relies on these numbers.
        for (GLuint i = 0; i < 4; ++i)
            glUniformBlockBinding(program_, glGetUniformBlockIndex(program_, blocks[i]), i);

        // Persistent lets the memory stay mapped while draws read from it; coherent makes writes
        // visible without a flush.
        constexpr GLbitfield access = GL_MAP_WRITE_BIT | GL_MAP_PERSISTENT_BIT | GL_MAP_COHERENT_BIT;
        glCreateBuffers(1, &ring_);
        glNamedBufferStorage(ring_, Size, nullptr, access);
        memory_ = static_cast<uint8_t*>(glMapNamedBufferRange(ring_, 0, Size, access));

        const std::vector<float> positions = MakeBox();
        glCreateBuffers(1, &box_);
        glNamedBufferStorage(box_, static_cast<GLsizeiptr>(positions.size() * 4), positions.data(), 0);
        glCreateVertexArrays(1, &array_);
        glVertexArrayAttribFormat(array_, 0, 3, GL_FLOAT, GL_FALSE, 0);
        glEnableVertexArrayAttrib(array_, 0);
        glVertexArrayVertexBuffer(array_, 0, box_, 0, 12);

        GLuint textures[2];
        glCreateTextures(GL_TEXTURE_2D, 2, textures);
        glTextureStorage2D(textures[0], 1, GL_RGBA8, Side, Side);
        glTextureStorage2D(textures[1], 1, GL_DEPTH_COMPONENT32F, Side, Side);
        glCreateFramebuffers(1, &framebuffer_);
        glNamedFramebufferTexture(framebuffer_, GL_COLOR_ATTACHMENT0, textures[0], 0);
        glNamedFramebufferTexture(framebuffer_, GL_DEPTH_ATTACHMENT, textures[1], 0);
    }

    void Draw(uint32_t count) {
        offset_ = 0;
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
        glViewport(0, 0, Side, Side);
        glEnable(GL_DEPTH_TEST);
        glDepthFunc(GL_LESS);
        // The depth mask also governs clearing, so it has to be on before the depth is cleared.
        glDepthMask(GL_TRUE);
        const float color[] = {0, 0, 0, 1};
        const float depth = 1;
        glClearNamedFramebufferfv(framebuffer_, GL_COLOR, 0, color);
        glClearNamedFramebufferfv(framebuffer_, GL_DEPTH, 0, &depth);
        glUseProgram(program_);
        glBindVertexArray(array_);
        const Matrix4f view[19];
        Bind(0, view, 304);
        // The materials are written once per picture; the loop then only switches between their
        // ranges.
        uint32_t materials[8];
        for (uint32_t i = 0; i < 8; ++i)
            materials[i] = Add(&scene_.materials[i]->block, sizeof(MaterialBlock));
        for (uint32_t i = 0; i < count; ++i) {
            // The red part repeats after 100 boxes: box 250 gets 0.5.
            const float tint[8] = {static_cast<float>(i % 100) / 100, 1, 1, 1};
            // The block holds a single vec3, which std140 pads to 16 bytes.
            glBindBufferRange(GL_UNIFORM_BUFFER, 2, ring_, materials[i % 8], 16);
            Bind(1, &scene_.matrices[i], 64);
            Bind(3, tint, 32);
            glDrawArrays(GL_TRIANGLES, 0, 36);
        }
    }

private:
    // Add does not check this limit. Each box takes 64 bytes for its matrix and 64 for its tint,
    // so 10000 boxes need 1,280,000 bytes, plus the view and the materials.
    static constexpr uint32_t Size = 8 * 1024 * 1024;

    uint32_t Add(const void* data, uint32_t size) {
        const uint32_t offset = offset_;
        std::memcpy(memory_ + offset, data, size);
        // Rounds up to the next multiple of 64: 304 bytes take 320, and 16 take 64. Uniform ranges
        // must start at a multiple of the driver's alignment, so this step suits drivers that ask
        // for 64 or a divisor of it.
        offset_ += (size + 63) / 64 * 64;
        return offset;
    }
    void Bind(GLuint slot, const void* data, uint32_t size) {
        // Writes the data to a fresh range and binds that, so the draws before it keep reading
        // their own values.
        glBindBufferRange(GL_UNIFORM_BUFFER, slot, ring_, Add(data, size), size);
    }

    const Scene& scene_;
    GLuint program_ = 0;
    GLuint ring_ = 0;
    GLuint box_ = 0;
    GLuint array_ = 0;
    GLuint framebuffer_ = 0;
    uint8_t* memory_ = nullptr;
    uint32_t offset_ = 0;
};

void SingleDraws(benchmark::State& state) {
    Scene scene;
    BareContext bare;
    // Built inside the bare context, because its vertex array and framebuffer belong to the
    // context that creates them.
    const auto straight = bare.Run([&] { return std::make_unique<Straight>(scene); });
    for ([[maybe_unused]] auto _ : state) {
        const Times times = Compare([&] { scene.Draw(Draws, false); }, [&] { straight->Draw(Draws); }, bare);
        Report(state, times, Draws, 1.25);
        // Guards against a good time that comes from draws left out. The expected 180000 depends
        // on how often Compare runs the layer, so both must change together.
        if (scene.renderer->GetAdapter().GetDevice().GetDraws().CountDraws() != 18 * Draws)
            state.SkipWithError("draws are missing");
    }
}

/// Equal neighbours after sorting become one draw.
void Lists(benchmark::State& state) {
    Scene scene;
    BareContext bare;
    // The bare side still makes one call per box, with its tint, while the layer is free to merge.
    const auto straight = bare.Run([&] { return std::make_unique<Straight>(scene); });
    for ([[maybe_unused]] auto _ : state) {
        const Times times = Compare([&] { scene.Draw(Draws, true); }, [&] { straight->Draw(Draws); }, bare);
        Report(state, times, Draws, 0.7);
    }
}

// Times a single textured triangle over 1920 x 1080, so the layer's cost per pass shows rather
// than its cost per draw.
void FullScreen(benchmark::State& state) {
    constexpr uint32_t Width = 1920;
    constexpr uint32_t Height = 1080;
    Scene scene;
    const auto vertex = scene.renderer->CreateProgram({.name = "FullVS"});
    const auto fragment = scene.renderer->CreateProgram({.kind = ProgramKind::Fragment, .name = "FullFS"});
    const auto source = scene.MakeTarget(TextureFormat::Rgba8, Width, Height);
    RenderPassDescriptor pass;
    pass.colors[0].texture = scene.MakeTarget(TextureFormat::Rgba8, Width, Height);
    // The triangle covers every pixel, so the old contents need no clearing or loading.
    pass.colors[0].loadAction = LoadAction::DontCare;
    const auto layer = [&] {
        CommandBuffer& buffer = scene.renderer->AcquireCommandBuffer();
        {
            RenderCommandEncoder encoder(buffer, pass);
            encoder.state.vertexProgram = vertex;
            encoder.state.fragmentProgram = fragment;
            encoder.state.textures[0] = source;
            // No vertex buffer is set; the shader needs nothing but the numbers 0 to 2.
            encoder.Draw(Primitive::TriangleList, 3, 0);
        }
        buffer.Commit();
    };

    BareContext bare;
    // All setup happens once, ahead of the timing. Framebuffer, viewport, vertex array and texture
    // stay bound in the bare context, which leaves two calls for each picture.
    const GLuint program = bare.Run([&] {
        GLuint textures[2];
        GLuint framebuffer = 0;
        GLuint array = 0;
        glCreateTextures(GL_TEXTURE_2D, 2, textures);
        glTextureStorage2D(textures[0], 1, GL_RGBA8, Width, Height);
        glTextureStorage2D(textures[1], 1, GL_RGBA8, Width, Height);
        // The default filter works with mipmaps, and this texture has a single level.
        glTextureParameteri(textures[0], GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        glCreateFramebuffers(1, &framebuffer);
        glNamedFramebufferTexture(framebuffer, GL_COLOR_ATTACHMENT0, textures[1], 0);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glViewport(0, 0, Width, Height);
        glCreateVertexArrays(1, &array);
        glBindVertexArray(array);
        // A sampler reads unit 0 unless it is told otherwise.
        glBindTextureUnit(0, textures[0]);
        return Link(FullVertex, FullFragment);
    });
    const auto straight = [&] {
        glUseProgram(program);
        glDrawArrays(GL_TRIANGLES, 0, 3);
    };
    for ([[maybe_unused]] auto _ : state)
        Report(state, Compare(layer, straight, bare), 1, 1.1);
}

/// Frames of 100 draws: what the process holds after the first tenth, and at the end.
void Frames(benchmark::State& state, bool commit) {
    Scene scene;
    const auto getResident = [] {
        long pages = 0;
        // The first number in statm is the total size and the second the resident part, so the
        // second read overwrites the first. If the file cannot be read, pages stays 0.
        std::ifstream("/proc/self/statm") >> pages >> pages;
        // Counts pages of 4 KiB: 2560 pages are 10 MiB.
        return static_cast<double>(pages) * 4 / 1024;
    };
    int frame = 0;
    double early = 0;
    for ([[maybe_unused]] auto _ : state) {
        scene.Draw(100, false, commit);
        // Waits for the frame, so that work still queued does not pile up and pass for memory
        // held.
        glFinish();
        // With 10000 iterations this is frame 1000, and with 1000 it is frame 100. Below 10
        // iterations the quotient is 0, no frame matches and the early value stays 0.
        if (++frame == static_cast<int>(state.max_iterations) / 10)
            early = getResident();
    }
    // Both numbers are reported side by side: growth between them means that frames leave
    // something behind.
    state.counters["MiB_after_a_tenth"] = early;
    state.counters["MiB_at_the_end"] = getResident();
}

} // namespace

// One iteration is enough, since Compare does the repeating and takes the medians itself.
BENCHMARK(SingleDraws)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(Lists)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(FullScreen)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Frames, Committed, true)->Iterations(10000)->Unit(benchmark::kMillisecond);
// Discarded buffers take a path of their own through Scene::Draw, so their memory is watched
// separately.
BENCHMARK_CAPTURE(Frames, Discarded, false)->Iterations(1000)->Unit(benchmark::kMillisecond);
