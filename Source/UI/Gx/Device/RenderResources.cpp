/*
 * Builds what the renderers share: shader programs, pictures, fonts, two noise textures, vertex
 * layouts and the vertices of a box and two quads. Create runs the constructor, which makes all
 * but the noise textures, then checks the programs and adds the textures; it gives up with a log
 * entry if one of these is missing. Afterwards GetUiFont and GetFreeTypeFont make further fonts on
 * demand and keep them in maps.
 */
#include "UI/Gx/Device/RenderResources.h"

#include "Core/Log.h"
#include "Core/Resource.h"
#include "UI/Gx/Lighting/VolumetricNoise.h"

namespace UI::Gx {

namespace {

constexpr int32_t LargeFont = 128; ///< pixels

// Positions only, as positionLayout reads them: 6 faces of 2 triangles are 36 vertices, or 432
// bytes. In every triangle the cross product of the first two edges points out of the box. Keep
// that order, since culling goes by it.
constexpr float Box[] = {
    -1, 1,  -1, 1,  1,  -1, 1,  -1, -1, 1,  -1, -1, -1, -1, -1, -1, 1,  -1, // -z
    -1, -1, 1,  1,  -1, 1,  1,  1,  1,  1,  1,  1,  -1, 1,  1,  -1, -1, 1,  // +z
    1,  1,  -1, 1,  1,  1,  1,  -1, 1,  1,  -1, 1,  1,  -1, -1, 1,  1,  -1, // +x
    -1, -1, -1, -1, -1, 1,  -1, 1,  1,  -1, 1,  1,  -1, 1,  -1, -1, -1, -1, // -x
    -1, 1,  1,  1,  1,  1,  1,  1,  -1, 1,  1,  -1, -1, 1,  -1, -1, 1,  1,  // +y
    -1, -1, -1, 1,  -1, -1, 1,  -1, 1,  1,  -1, 1,  -1, -1, 1,  -1, -1, -1, // -y
};

// position | normal | texture coordinates
constexpr float XyQuad[] = {
    0, 0, 0, 0, 0, 1, 0, 1, //
    1, 0, 0, 0, 0, 1, 1, 1, //
    0, 1, 0, 0, 0, 1, 0, 0, //
    1, 1, 0, 0, 0, 1, 1, 0,
};
// Built like XyQuad with z in the place of y: z = 0 has the texture coordinate v = 1, and z = 1
// has v = 0.
constexpr float XzQuad[] = {
    0, 0, 0, 0, 1, 0, 0, 1, //
    1, 0, 0, 0, 1, 0, 1, 1, //
    0, 0, 1, 0, 1, 0, 0, 0, //
    1, 0, 1, 0, 1, 0, 1, 0,
};

Ref<VertexLayoutHandle> CreateLayout(Renderer& renderer, const VertexLayoutDescriptor::Stream& stream) {
    VertexLayoutDescriptor layout;
    layout.streams[0] = stream;
    layout.ComputeHash();
    return renderer.CreateVertexLayout(layout);
}

} // namespace

std::unique_ptr<RenderResources> RenderResources::Create(Renderer& renderer, const Fonts& fonts) {
    const Core::Types::String source = U"UI::Gx::RenderResources::Create";
    std::unique_ptr<RenderResources> resources(new RenderResources(renderer, fonts));
    if (!resources->programs.IsComplete()) {
        Core::Log(Core::LogLevel::Information, source, U"Failed to load shaders");
        return nullptr;
    }
    // A missing item leaves the texture null, which the check below catches together with a failed
    // creation.
    if (const Core::Resource::Item* const noise = Core::Resource::Find("Gx/VolumetricNoise.bin"))
        resources->volumetricNoise = renderer.CreateTexture({.kind = TextureKind::Volume,
                                                             .format = TextureFormat::R8,
                                                             .width = VolumetricNoiseSide,
                                                             .height = VolumetricNoiseSide,
                                                             .depth = VolumetricNoiseSide,
                                                             .name = "Volumetric noise"},
                                                            noise->Bytes());
    // The format is Bgra8 and not Bgra8Srgb, so shaders get the numbers as they are stored,
    // without sRGB decoding.
    if (const RenderImages::Image& noise = resources->images.blueNoise)
        resources->blueNoise = renderer.CreateTexture({.format = TextureFormat::Bgra8,
                                                       .width = noise->GetWidth(),
                                                       .height = noise->GetHeight(),
                                                       .name = "BlueNoise"},
                                                      noise->GetBytes());
    if (!resources->volumetricNoise || !resources->blueNoise) {
        Core::Log(Core::LogLevel::Information, source, U"Failed to create textures");
        return nullptr;
    }
    return resources;
}

// The initialisers take the parameter and not renderer_, which is declared after them and
// therefore set last. CreateVertices needs renderer_, so it can be called only from the body.
RenderResources::RenderResources(Renderer& renderer, const Fonts& fonts)
    : programCache(renderer), programs(programCache), fontLists(fonts),
      regularFont(Support::PrimitiveFont::Create(fonts[0], LargeFont)),
      boldFont(Support::PrimitiveFont::Create(fonts[1], LargeFont)), renderer_(renderer) {
    using Semantic = VertexLayoutDescriptor::Semantic;
    positionLayout =
        CreateLayout(renderer, {.elements = {{{.components = 3}}}, .elementCount = 1, .stride = 12});
    // Offsets are in bytes: the position ends at 12, the normal at 24 and the texture coordinates
    // at 32, which is the stride. The rows of XyQuad and XzQuad must keep to this.
    quadLayout = CreateLayout(
        renderer, {.elements = {{{.components = 3},
                                 {.components = 3, .semantic = Semantic::Normal, .offset = 12},
                                 {.components = 2, .semantic = Semantic::TexCoord, .offset = 24}}},
                   .elementCount = 3,
                   .stride = 32});
    standardBox = CreateVertices(Box);
    xyQuad = CreateVertices(XyQuad);
    xzQuad = CreateVertices(XzQuad);
}

RenderResources::Font RenderResources::GetUiFont(int32_t pixelHeight, bool bold) {
    // A new key gets a null entry here. If no font can be made it stays null, and the next call
    // tries again.
    Font& font = uiFonts_[{pixelHeight, bold}];
    // As an index, false is 0 and picks the regular list, true is 1 and picks the bold one.
    if (!font)
        font = Support::PrimitiveFont::Create(fontLists[bold], pixelHeight);
    return font;
}

RenderResources::Font RenderResources::GetFreeTypeFont(const Ref<Core::FreeTypeFace>& face, int32_t pixelSize,
                                                       float opticalSize) {
    // The key has only the address of the face. The stored font keeps the face alive, so that
    // address can't pass to another face while the entry is there.
    Font& font = freeTypeFonts_[{face.Get(), pixelSize, opticalSize}];
    if (!font)
        font = Support::PrimitiveFont::CreateWithFace(face, pixelSize, opticalSize);
    return font;
}

Ref<BufferHandle> RenderResources::CreateVertices(std::span<const float> numbers) {
    const auto size = static_cast<uint32_t>(numbers.size_bytes());
    return renderer_.CreateBuffer({.size = size}, {reinterpret_cast<const uint8_t*>(numbers.data()), size});
}

} // namespace UI::Gx
