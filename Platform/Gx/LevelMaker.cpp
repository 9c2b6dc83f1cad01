/*
 * A compute shader fills the smaller levels of one layer, up to four per dispatch. Each invocation
 * owns one texel of the smallest level in the dispatch and averages its way there from the source
 * level, storing what lies between. Make chains dispatches: the last level written is the source
 * of the next, so a barrier stands between them. Texture unit 32 and the image units from 2 up
 * keep their new bindings afterwards.
 */
#include "Platform/Gx/LevelMaker.h"

#include "Platform/Gx/OpenGl.h"

#include <algorithm>

namespace Platform::Gx {

namespace {

/// In one go. Each invocation makes one texel of the last of them, and everything that it is made of.
constexpr uint32_t MostLevels = 4;
// Must equal local_size_x and local_size_y in the shader, or the group count in Make no longer
// covers the level.
constexpr uint32_t GroupSize = 8;

// Beyond those that draws use
constexpr GLuint TextureUnit = 32;
// Both units repeat the bindings in the shader text, where four images take units 2 to 5.
constexpr GLuint FirstImageUnit = 2;

// With count 4 the loop runs 64 times, once for each texel of levels[0] under one texel of
// levels[3]. Step i = 6, binary 110, gives x = 2 and y = 1; steps 4 to 7 fill the square whose
// parent is (1, 0), so at i = 7 sums[0] is complete. Three running sums are therefore enough.
// Invocations beyond the edge, which exist because groups are whole, return at once.
constexpr const char* Source = R"(#version 450
layout(local_size_x = 8, local_size_y = 8) in;
layout(binding = 32) uniform sampler2DArray picture;
layout(binding = 2) writeonly uniform image2D levels[4];
layout(location = 0) uniform ivec3 source; // layer, level, and how many levels come from it

vec4 GetMean(ivec3 texel) {
    return (texelFetch(picture, texel, source.y) + texelFetch(picture, texel + ivec3(1, 0, 0), source.y) +
            texelFetch(picture, texel + ivec3(0, 1, 0), source.y) +
            texelFetch(picture, texel + ivec3(1, 1, 0), source.y)) / 4;
}

void main() {
    int count = source.z;
    ivec2 last = ivec2(gl_GlobalInvocationID.xy);
    if (any(greaterThanEqual(last, max(textureSize(picture, source.y).xy >> count, 1))))
        return;
    // Four neighbours make a texel of the next level. They come one after the other, and so do those that they make.
    vec4 sums[3] = vec4[3](vec4(0), vec4(0), vec4(0));
    for (int i = 0; i < 1 << 2 * (count - 1); ++i) {
        // The bits of i belong to x and y in turns.
        ivec2 inside = ivec2(i & 1 | i >> 1 & 2 | i >> 2 & 4, i >> 1 & 1 | i >> 2 & 2 | i >> 3 & 4);
        ivec2 place = (last << (count - 1)) + inside;
        vec4 color = GetMean(ivec3(place * 2, source.x));
        imageStore(levels[0], place, color);
        sums[0] += color / 4;
        if (count > 1 && (i & 3) == 3) {
            imageStore(levels[1], place >> 1, sums[0]);
            sums[1] += sums[0] / 4;
            sums[0] = vec4(0);
        }
        if (count > 2 && (i & 15) == 15) {
            imageStore(levels[2], place >> 2, sums[1]);
            sums[2] += sums[1] / 4;
            sums[1] = vec4(0);
        }
        if (i == 63)
            imageStore(levels[3], last, sums[2]);
    }
})";

} // namespace

LevelMaker::LevelMaker() : program_(glCreateShaderProgramv(GL_COMPUTE_SHADER, 1, &Source)) {}

LevelMaker::~LevelMaker() {
    glDeleteProgram(program_);
}

void LevelMaker::Make(Texture& texture, uint32_t layer) {
    const TextureDescriptor& descriptor = texture.GetDescriptor();
    GLint previous = 0;
    // It is 0 when no program was in use; then the test at the end fails and program_ stays
    // current.
    glGetIntegerv(GL_CURRENT_PROGRAM, &previous);
    glUseProgram(program_);
    glBindTextureUnit(TextureUnit, texture.name_);
    glMemoryBarrier(GL_SHADER_IMAGE_ACCESS_BARRIER_BIT); // Earlier draws may still read the old levels.
    // With 11 levels the rounds start at 0, 4 and 8 and make levels 1 to 4, 5 to 8, and 9 to 10. A
    // texture with one level gets no dispatch.
    for (uint32_t level = 0; level + 1 < descriptor.levels; level += MostLevels) {
        const uint32_t count = std::min(descriptor.levels - 1 - level, MostLevels);
        for (uint32_t i = 0; i < count; ++i)
            glBindImageTexture(FirstImageUnit + i, texture.name_, static_cast<GLint>(level + 1 + i), GL_FALSE,
                               static_cast<GLint>(layer), GL_WRITE_ONLY, ToGl(descriptor.format).internal);
        glUniform3i(0, static_cast<GLint>(layer), static_cast<GLint>(level), static_cast<GLint>(count));
        const auto countGroups = [&](uint32_t size) {
            // Sized by the smallest level of the round: a width of 1024 with level 0 and count 4
            // gives 64 texels, so 8 groups.
            return ((std::max(size >> (level + count), 1u)) + GroupSize - 1) / GroupSize;
        };
        glDispatchCompute(countGroups(descriptor.width), countGroups(descriptor.height), 1);
        glMemoryBarrier(GL_TEXTURE_FETCH_BARRIER_BIT | GL_FRAMEBUFFER_BARRIER_BIT |
                        GL_TEXTURE_UPDATE_BARRIER_BIT);
    }
    // One that was deleted while it was in use is gone now, and nobody will draw with it.
    if (glIsProgram(static_cast<GLuint>(previous)))
        glUseProgram(static_cast<GLuint>(previous));
}

} // namespace Platform::Gx
