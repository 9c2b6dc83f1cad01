/*
 * Gives tests the product's renderer with a debugging device: MakeTarget creates a texture, Run
 * draws one pass into it, and Read fetches its pixels.
 */
#pragma once

#include "ProductRenderer.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

/// Draws as the product does. Whatever the test does wrong with the device fails the test.
class ProductFixture : public testing::Test, protected ProductRenderer {
protected:
    ProductFixture() : ProductRenderer(true) {}
    // Runs after the members of a derived fixture are gone and before ProductRenderer drops the
    // renderer, so faults from releasing those members count too.
    ~ProductFixture() override {
        EXPECT_EQ(renderer->GetAdapter().GetDevice().GetFaults(), std::vector<std::string>());
    }

    // Gets no first content. Run clears it before anything is drawn.
    UI::Gx::Ref<UI::Gx::TextureHandle> MakeTarget(UI::Gx::TextureFormat format, uint32_t width,
                                                  uint32_t height) {
        return renderer->CreateTexture(
            {.flags = UI::Gx::TextureFlags::ShaderReadable | UI::Gx::TextureFlags::Target,
             .format = format,
             .width = width,
             .height = height},
            {});
    }

    /// Records one pass that clears the target to zeros, and runs it.
    template <typename Record>
    void Run(const UI::Gx::Ref<UI::Gx::TextureHandle>& target, Record record) {
        UI::Gx::RenderPassDescriptor pass;
        pass.colors[0].texture = target;
        pass.colors[0].clearColor = {};
        UI::Gx::CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        {
            // The block ends the encoder, and with it the pass, before the buffer is committed.
            UI::Gx::RenderCommandEncoder encoder(buffer, pass);
            record(encoder);
        }
        buffer.Commit();
    }

    // Texel must have the size of one pixel of the format, such as uint32_t for Bgra8Srgb. A
    // failed read fails the test, yet the vector keeps its full size, so callers may still index
    // it.
    template <typename Texel>
    std::vector<Texel> Read(const UI::Gx::Ref<UI::Gx::TextureHandle>& texture) {
        const UI::Gx::TextureDescriptor& descriptor = texture->GetDescriptor();
        std::vector<Texel> texels(descriptor.width * descriptor.height);
        EXPECT_TRUE(renderer->ReadTexture(
            *texture, {reinterpret_cast<uint8_t*>(texels.data()), texels.size() * sizeof(Texel)}, 0, 0,
            descriptor.width, descriptor.height));
        return texels;
    }
};
