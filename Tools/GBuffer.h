/*
 * Provides the textures that bodies are drawn into and turns them back into plain values for each
 * pixel. The caller draws with the public pass and then calls Read, which fetches the four colour
 * textures and decodes them. The order of the textures is shared between the constructor and Read,
 * and has to match what the shader writes. The renderer is kept by reference and must outlive the
 * object.
 */
#pragma once

#include "Core/Types/Composite/Vector3f.h"
#include "ReadTexels.h"

#include <bit>
#include <cmath>

/// What the G-buffer says of a pixel.
struct Surface {
    using Vector3f = Core::Types::Composite::Vector3f;

    // Where this is false, nothing was drawn, and the other fields mean nothing.
    bool isThere = false;
    Vector3f baseColor;
    Vector3f normal;
    std::array<float, 4> factors; ///< metallic, roughness or fluorescence, occlusion, flags
    Vector3f light;               ///< what it emits
};

/// Targets for bodies, to be read afterwards.
class GBuffer {
public:
    GBuffer(UI::Gx::Renderer& renderer, uint32_t width, uint32_t height) : renderer_(renderer) {
        using UI::Gx::TextureFormat;
        const auto create = [&](TextureFormat format) {
            return renderer.CreateTexture(
                {.flags = UI::Gx::TextureFlags::ShaderReadable | UI::Gx::TextureFlags::Target,
                 .format = format,
                 .width = width,
                 .height = height},
                {});
        };
        // In this order: base colour, normal, factors, emitted light.
        const TextureFormat formats[] = {TextureFormat::Rg11B10F, TextureFormat::Rg11B10F,
                                         TextureFormat::Rgba8, TextureFormat::Rg11B10F};
        for (size_t i = 0; i < std::size(formats); ++i)
            pass.colors[i].texture = create(formats[i]);
        // A blue of exactly 0.5 marks a pixel that no body covers. The format can hold 0.5 without
        // rounding, so Read may compare for equality.
        pass.colors[1].clearColor = {0.5f, 0.5f, 0.5f, 1};
        pass.depth.texture = create(TextureFormat::Depth32F);
    }

    /// Row by row. It undoes what Resources/Gx/Source/Lighting/Surface.glsl does.
    std::vector<Surface> Read() const;

    UI::Gx::RenderPassDescriptor pass;

private:
    using Texel = std::array<float, 4>;

    /// The codes that stand in the bits of the floats, from 0 to 1.
    static Surface::Vector3f Unpack(const Texel& texel) {
        // The shift leaves the exponent and the mantissa bits that the small format has: six for
        // red and green, five for blue. Subtracting the code of 2^-14, the smallest normal value,
        // makes the codes start at 0: 113 * 64 = 7232. There are 30 exponents, so the last code is
        // 30 * 64 - 1 = 1919.
        const auto toPart = [](float value, uint32_t shift, uint32_t first, float last) {
            return static_cast<float>((std::bit_cast<uint32_t>(value) >> shift) - first) / last;
        };
        return {toPart(texel[0], 17, 7232, 1919), toPart(texel[1], 17, 7232, 1919),
                toPart(texel[2], 18, 3616, 959)};
    }

    UI::Gx::Renderer& renderer_;
};

inline std::vector<Surface> GBuffer::Read() const {
    using Vector3f = Surface::Vector3f;
    std::array<std::vector<Texel>, 4> texels;
    for (size_t i = 0; i < texels.size(); ++i)
        texels[i] = ReadTexels(renderer_, pass.colors[i].texture);
    std::vector<Surface> surfaces(texels[0].size());
    for (size_t i = 0; i < surfaces.size(); ++i) {
        const Vector3f color = Unpack(texels[0][i]);
        const Vector3f folded = Unpack(texels[1][i]) * 2 - Vector3f{1, 1, 1};
        // The normal is folded onto an octahedron. A negative z means the lower half, whose
        // corners have to be folded back: {0.8, 0.6} gives z = -0.4 and then x = 0.4 and y = 0.2.
        // Both lines read the folded values, as normal.x has changed by the second.
        Vector3f normal{folded.x, folded.y, 1 - std::abs(folded.x) - std::abs(folded.y)};
        if (normal.z < 0) {
            normal.x = std::copysign(1 - std::abs(folded.y), folded.x);
            normal.y = std::copysign(1 - std::abs(folded.x), folded.y);
        }
        surfaces[i] = {.isThere = texels[1][i][2] != 0.5f,
                       .baseColor = Vector3f{color.x * color.x, color.y * color.y, color.z * color.z} * 1.25f,
                       .normal = normal.GetNormalized(),
                       .factors = texels[2][i],
                       .light = {texels[3][i][0], texels[3][i][1], texels[3][i][2]}};
    }
    return surfaces;
}
