/*
 * Two tables translate the engine's formats for OpenGL, both indexed by the numeric value of
 * Format, so their entries must keep the order of that enumeration.
 */
#include "Platform/Gx/OpenGl.h"

namespace Platform::Gx {

const GlFormat& ToGl(Format format) {
    static constexpr GlFormat formats[] = {
        {},
        {GL_DEPTH_COMPONENT32F, GL_DEPTH_COMPONENT, GL_FLOAT},
        {GL_DEPTH32F_STENCIL8, 0, 0},
        {GL_RGBA32F, GL_RGBA, GL_FLOAT},
        {GL_RG32F, GL_RG, GL_FLOAT},
        {GL_R32F, GL_RED, GL_FLOAT},
        {GL_R32UI, GL_RED_INTEGER, GL_UNSIGNED_INT},
        {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT},
        {GL_RG16F, GL_RG, GL_HALF_FLOAT},
        {GL_R16F, 0, 0},
        {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE},
        {GL_SRGB8_ALPHA8, GL_RGBA, GL_UNSIGNED_BYTE},
        {GL_RGBA8, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV},
        {GL_SRGB8_ALPHA8, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV},
        {GL_R11F_G11F_B10F, 0, 0},
        {GL_R8, GL_RED, GL_UNSIGNED_BYTE},
        {GL_R8UI, GL_RED_INTEGER, GL_UNSIGNED_BYTE},
    };
    const auto code = static_cast<uint32_t>(format);
    // A value past the end falls back to entry 0, whose fields are all 0, so the reference is
    // valid for any input.
    return formats[code < std::size(formats) ? code : 0];
}

uint32_t GetTexelSize(Format format) {
    // Bytes per texel as uploaded. It is 0 exactly where the table above has transfer 0, so the
    // two change together.
    static constexpr uint32_t sizes[] = {0, 4, 0, 16, 8, 4, 4, 8, 4, 0, 4, 4, 4, 4, 0, 1, 1};
    const auto code = static_cast<uint32_t>(format);
    return code < std::size(sizes) ? sizes[code] : 0;
}

} // namespace Platform::Gx
