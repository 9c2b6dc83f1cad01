/*
 * Runs a fragment program over a whole target and returns the pixels, with input pictures made
 * from plain lists of floats, so that a test can check a shader by its numbers.
 */
#pragma once

#include "CompileFragment.h"
#include "ProductFixture.h"
#include "UI/Gx/Frame/FullScreenDraw.h"

/// Feeds programs of the product with made-up pictures.
class PictureFixture : public ProductFixture {
public:
    using Texel = std::array<float, 4>;

protected:
    // A list that isn't empty holds width times height texels, row after row. The picture can be
    // drawn into as well as read by shaders, so Draw() makes its target here too.
    UI::Gx::Ref<UI::Gx::TextureHandle> MakePicture(uint32_t width, uint32_t height,
                                                   const std::vector<Texel>& texels = {}) {
        return renderer->CreateTexture(
            {.flags = UI::Gx::TextureFlags::ShaderReadable | UI::Gx::TextureFlags::Target,
             .format = UI::Gx::TextureFormat::Rgba32F,
             .width = width,
             .height = height},
            {reinterpret_cast<const uint8_t*>(texels.data()), texels.size() * sizeof(Texel)});
    }

    std::vector<Texel> Draw(uint32_t width, uint32_t height,
                            const UI::Gx::Ref<UI::Gx::ProgramHandle>& program,
                            const std::array<UI::Gx::Ref<UI::Gx::TextureHandle>, 8>& textures = {},
                            const std::array<uint32_t, 4>& parameters = {}) {
        const UI::Gx::Ref<UI::Gx::TextureHandle> target = MakePicture(width, height);
        UI::Gx::CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        UI::Gx::DrawFullScreen(buffer, *resources,
                               {.target = target, .program = program, .textures = textures}, parameters);
        buffer.Commit();
        return Read<Texel>(target);
    }
};
