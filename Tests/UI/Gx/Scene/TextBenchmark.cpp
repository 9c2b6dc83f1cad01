// What a text costs over the same triangles in bare OpenGL.
#include "UI/Gx/Device/PixelProjection.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/ProductRenderer.h"
#include "UI/Gx/StraightOpenGl.h"
#include "UI/Gx/View/PrimitiveRenderer.h"

#include <cmath>
#include <numeric>

using namespace UI::Gx;
using UI::Support::PrimitiveBuffer;

namespace {

constexpr uint32_t Width = 1280;
constexpr uint32_t Height = 720;
constexpr uint32_t Lines = 120;

// Link puts the version line in front, so there must be none here. The locations are fixed because
// StraightText sets uniforms and attributes by number.
const std::string Vertex = R"(
    layout(location = 0) in vec3 position;
    layout(location = 1) in vec2 texCoord;
    layout(location = 0) uniform mat4 matrix;
    layout(location = 0) out vec2 outTexCoord;
    void main() {
        gl_Position = matrix * vec4(position, 1);
        outTexCoord = texCoord;
    })";
// The exponent depends on how bright the tint is. White gives 1 and leaves the alpha alone, while
// black gives 0.35 and would lift an alpha of 0.5 to about 0.78. The bias of -0.8 picks a sharper
// mipmap level.
const std::string Fragment = R"(
    layout(location = 0) in vec2 texCoord;
    layout(location = 0) out vec4 color;
    layout(location = 1) uniform vec4 tint;
    layout(binding = 0) uniform sampler2D letters;
    void main() {
        float strength = mix(0.35, 1.0, sqrt(dot(tint.rgb, vec3(0.2126, 0.7152, 0.0722))));
        color = vec4(tint.rgb, tint.a * pow(texture(letters, texCoord, -0.8).a, strength));
    })";

// The layer's side of the comparison. StraightText also takes its triangles and projection from
// here, so that both ways draw the same letters in the same places.
class TextScene : public ProductRenderer {
public:
    TextScene() {
        pass.colors[0].texture =
            renderer->CreateTexture({.flags = TextureFlags::ShaderReadable | TextureFlags::Target,
                                     .format = TextureFormat::Bgra8Srgb,
                                     .width = Width,
                                     .height = Height},
                                    {});
        state.projection = UI::Gx::CreatePixelProjection(Width, Height);
    }

    void Fill() {
        for (uint32_t line = 0; line < Lines; ++line)
            resources->regularFont->DrawText(
                buffer, state, text, {static_cast<float>(line % 4 * 310), static_cast<float>(line / 4 * 24)},
                RenderResources::DefaultTextScale);
    }

    // Lays out the text anew each time, so that layout counts towards the time of the layer.
    // Drawing empties the buffer, so the triangles don't pile up from run to run.
    void Draw() {
        Fill();
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        {
            // The encoder has to be gone before the commands are committed, hence the inner block.
            RenderCommandEncoder encoder(commands, pass);
            primitives->Draw(encoder, buffer, 0);
        }
        commands.Commit();
    }

    // Four bytes a pixel, row by row; empty if the texture can't be read.
    std::vector<uint8_t> Read() {
        std::vector<uint8_t> picture(size_t{Width} * Height * 4);
        if (!renderer->ReadTexture(*pass.colors[0].texture, picture, 0, 0, Width, Height))
            picture.clear();
        return picture;
    }

    const std::unique_ptr<PrimitiveRenderer> primitives =
        std::make_unique<PrimitiveRenderer>(*resources, PrimitiveRenderer::DepthRange::Positive);
    RenderPassDescriptor pass;
    PrimitiveBuffer buffer{false};
    UI::Support::DrawingState state;

private:
    const Core::Types::String text = U"The quick brown fox jumps over the lazy dog while 1234567890 lamps "
                                     U"follow it with a warm and narrow beam";
};

/// Sends the finished triangles and draws them at once.
class StraightText {
public:
    // Has to run while the bare context is current, since all objects made here belong to that
    // context. Draw and Read need the same one.
    explicit StraightText(TextScene& scene) {
        scene.Fill();
        const auto& triangles = scene.buffer.GetTriangles();
        // Copied, because the buffer is cleared at the end and filled again by the scene. The page
        // below is only borrowed from the batch, so it has to be uploaded before that.
        vertices_.assign(triangles.records.begin(), triangles.records.end());
        // Only the texture of the first batch is used, so all letters have to be on one page, and
        // there has to be at least one batch.
        const Core::Imaging::Image& page = *triangles.batches[0].texture;
        const auto width = static_cast<GLsizei>(page.GetWidth());
        const auto height = static_cast<GLsizei>(page.GetHeight());

        program_ = Link(Vertex, Fragment);
        glProgramUniformMatrix4fv(program_, 0, 1, GL_FALSE, scene.state.projection.m);
        glProgramUniform4f(program_, 1, 1, 1, 1, 1);
        GLuint textures[2];
        glCreateTextures(GL_TEXTURE_2D, 2, textures);
        target_ = textures[1];
        // OpenGL refuses more levels than the size can be halved into, so 14 levels need a page of
        // at least 8192 pixels on its longer side.
        glTextureStorage2D(textures[0], 14, GL_SRGB8_ALPHA8, width, height);
        glTextureSubImage2D(textures[0], 0, 0, 0, width, height, GL_BGRA, GL_UNSIGNED_BYTE,
                            page.GetBytes().data());
        glGenerateTextureMipmap(textures[0]);
        glTextureParameteri(textures[0], GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
        glTextureStorage2D(textures[1], 1, GL_SRGB8_ALPHA8, Width, Height);
        glCreateFramebuffers(1, &framebuffer_);
        glNamedFramebufferTexture(framebuffer_, GL_COLOR_ATTACHMENT0, textures[1], 0);
        glBindTextureUnit(0, textures[0]);

        glCreateBuffers(1, &buffer_);
        glCreateVertexArrays(1, &array_);
        glVertexArrayAttribFormat(array_, 0, 3, GL_FLOAT, GL_FALSE, 0);
        // A vertex takes 32 bytes: the position at 0 and the texture coordinates at 24. The bytes
        // from 12 to 23 aren't read by these shaders.
        glVertexArrayAttribFormat(array_, 1, 2, GL_FLOAT, GL_FALSE, 24);
        // Attribute 1 would otherwise read from binding 1, where no buffer is attached.
        glVertexArrayAttribBinding(array_, 1, 0);
        glEnableVertexArrayAttrib(array_, 0);
        glEnableVertexArrayAttrib(array_, 1);
        scene.buffer.Clear();
    }

    void Draw() {
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
        glViewport(0, 0, Width, Height);
        const float black[] = {0, 0, 0, 1};
        glClearNamedFramebufferfv(framebuffer_, GL_COLOR, 0, black);
        // Blending then happens in linear light, and the result is encoded for the sRGB target.
        // Without it the letters would get other edges than in the layer's target, which is sRGB
        // too.
        glEnable(GL_FRAMEBUFFER_SRGB);
        glEnable(GL_BLEND);
        glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
        // Sends all vertices on every run, as the layer has to. New storage each time spares
        // waiting for a draw that still reads the old one.
        glNamedBufferData(buffer_, static_cast<GLsizeiptr>(vertices_.size() * sizeof(vertices_[0])),
                          vertices_.data(), GL_STREAM_DRAW);
        glVertexArrayVertexBuffer(array_, 0, buffer_, 0, 32);
        glBindVertexArray(array_);
        glUseProgram(program_);
        // A record is a whole triangle, hence three vertices for each.
        glDrawArrays(GL_TRIANGLES, 0, static_cast<GLsizei>(vertices_.size() * 3));
    }

    std::vector<uint8_t> Read() const {
        std::vector<uint8_t> picture(size_t{Width} * Height * 4);
        glGetTextureImage(target_, 0, GL_BGRA, GL_UNSIGNED_BYTE, static_cast<GLsizei>(picture.size()),
                          picture.data());
        return picture;
    }

    // Two triangles make up the rectangle of a letter.
    size_t CountLetters() const { return vertices_.size() / 2; }

private:
    std::vector<PrimitiveBuffer::TriangleRecord> vertices_;
    GLuint program_ = 0;
    GLuint target_ = 0;
    GLuint framebuffer_ = 0;
    GLuint buffer_ = 0;
    GLuint array_ = 0;
};

/// Roughly, since both pictures round in their own way.
int64_t GetLight(const std::vector<uint8_t>& picture) {
    const double sum = std::accumulate(picture.begin(), picture.end(), 0.0);
    // The mean byte in steps of a fifth: 12.34 gives 61.7 and so 62, just as 12.4 does. Two means
    // that lie close together can still fall on either side of a step, such as 12.29 (61) and
    // 12.31 (62).
    return std::lround(sum / static_cast<double>(picture.size()) * 5);
}

// The order of the first three matters: the scene comes first, as BareContext remembers the
// context that is current when it's made, and StraightText needs both.
void Text(benchmark::State& state) {
    TextScene scene;
    BareContext bare;
    const auto straight = bare.Run([&] { return std::make_unique<StraightText>(scene); });
    for ([[maybe_unused]] auto _ : state) {
        const Times times = Compare([&] { scene.Draw(); }, [&] { straight->Draw(); }, bare);
        Report(state, times, static_cast<double>(straight->CountLetters()), 1.5);
    }
    // Each picture is read in the context that drew it. The check keeps a fast way that draws
    // something else from passing as a good result.
    if (GetLight(scene.Read()) != GetLight(bare.Run([&] { return straight->Read(); })))
        state.SkipWithError("the pictures differ");
    state.counters["letters"] = static_cast<double>(straight->CountLetters());
}

} // namespace

// One iteration is enough, as Compare repeats both ways itself and takes the median.
BENCHMARK(Text)->Iterations(1)->Unit(benchmark::kMillisecond);
