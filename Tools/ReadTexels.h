/*
 * Reads one layer and level of a texture by drawing it. A generated fragment program fetches the
 * texel that belongs to each pixel into a float target of the level's size, and that target is
 * then copied to memory. Kind and format decide the text of the program, while layer, level and
 * size reach it as parameters. The drawing has to be committed before the target is read.
 */
#pragma once

#include "CompileFragment.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/Renderer.h"

#include <algorithm>
#include <array>
#include <string>
#include <vector>

/// Whoever reads a texture back gets its texels as floats, whatever its kind and format are, row by row. A
/// layer is one of an array, a slice of a volume, or face + 6 x cube. Needs the asset pack.
inline std::vector<std::array<float, 4>> ReadTexels(UI::Gx::Renderer& renderer,
                                                    const UI::Gx::Ref<UI::Gx::TextureHandle>& texture,
                                                    uint32_t layer = 0, uint32_t level = 0) {
    using namespace UI::Gx;
    const TextureDescriptor& descriptor = texture->GetDescriptor();
    // The kind is the index into both tables below, so their order must follow that of its
    // enumerators.
    const auto kind = static_cast<size_t>(descriptor.kind);
    const bool isInteger =
        descriptor.format == TextureFormat::R32UI || descriptor.format == TextureFormat::R8UI;

    // Cubes have no texels to be named: they are asked in the direction where one lies.
    static constexpr const char* samplers[] = {"sampler2D", "sampler2DArray", "sampler3D", "samplerCube",
                                               "samplerCubeArray"};
    // The last entry splits the layer of a cube array: 13 is face 1 (13 % 6) of cube 2 (13 / 6).
    static constexpr const char* fetches[] = {
        "texelFetch(t6_s2, ivec2(gl_FragCoord.xy), place.level)",
        "texelFetch(t6_s2, ivec3(gl_FragCoord.xy, place.layer), place.level)",
        "texelFetch(t6_s2, ivec3(gl_FragCoord.xy, place.layer), place.level)",
        "textureLod(t6_s2, GetDirection(), place.level)",
        "textureLod(t6_s2, vec4(GetDirection(), place.layer / 6), place.level)"};
    // Integer formats need a usampler, whose uvec4 the vec4() around the fetch turns into floats.
    const std::string text = std::string("uniform ") + (isInteger ? "u" : "") + samplers[kind] +
                             R"( t6_s2;
uniform fcb3 { int layer, level; vec2 size; } place;
layout(location = 0) out vec4 color;
vec3 GetDirection() {
    vec2 p = gl_FragCoord.xy / place.size * 2 - 1;
    vec3 directions[] = vec3[](vec3(1, -p.y, -p.x), vec3(-1, -p.y, p.x), vec3(p.x, 1, p.y), vec3(p.x, -1, -p.y),
                               vec3(p.x, -p.y, 1), vec3(-p.x, -p.y, -1));
    return directions[place.layer % 6];
}
void main() { color = vec4()" +
                             fetches[kind] + "); }";

    const Ref<ProgramHandle> program = CompileFragment(renderer, text);
    // Each level halves the size, rounded down but not below 1: a width of 100 is 12 at level 3
    // and 1 at level 7.
    const uint32_t width = std::max(descriptor.width >> level, 1u);
    const uint32_t height = std::max(descriptor.height >> level, 1u);
    RenderPassDescriptor pass;
    pass.colors[0].texture = renderer.CreateTexture(
        {.flags = TextureFlags::Target, .format = TextureFormat::Rgba32F, .width = width, .height = height},
        {});
    CommandBuffer& buffer = renderer.AcquireCommandBuffer();
    {
        // The encoder's life ends with this block, before the buffer is committed.
        RenderCommandEncoder encoder(buffer, pass);
        // Must match the block fcb3 member by member: two integers, then the vec2 at byte 8.
        const struct {
            uint32_t layer, level;
            float width, height;
        } place{layer, level, static_cast<float>(width), static_cast<float>(height)};
        encoder.state.fragmentParametersA = encoder.AddParameters(&place, sizeof(place));
        encoder.state.vertexProgram = renderer.CreateProgram({.name = "ScreenspaceVS"});
        encoder.state.fragmentProgram = program;
        encoder.state.textures[0] = texture;
        encoder.Draw(Primitive::TriangleList, 3, 0);
    }
    buffer.Commit();

    // Four floats are the 16 bytes of an Rgba32F texel, so the target can be read straight into
    // the vector.
    std::vector<std::array<float, 4>> texels(static_cast<size_t>(width) * height);
    const std::span bytes(reinterpret_cast<uint8_t*>(texels.data()), texels.size() * sizeof(texels[0]));
    CORE_ASSERT(renderer.ReadTexture(*pass.colors[0].texture, bytes, 0, 0, width, height));
    return texels;
}
