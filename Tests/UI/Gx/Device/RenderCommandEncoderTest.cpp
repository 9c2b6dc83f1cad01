/*
 * Checks what a render command encoder records by looking at the commands in the buffer, which
 * these tests don't commit. Draws are gathered in lists; a new list takes over the views and
 * options of the one before. Each draw keeps a copy of the state in its record, while parameters
 * are written to larger blocks that the bindings point into. The fixture opens one encoder for
 * each test.
 */
#include "UI/Gx/RendererFixture.h"

using namespace UI::Gx;

namespace {

/// Nothing here runs on the device.
class GxEncoder : public RendererFixture {
protected:
    void SetUp() override {
        RendererFixture::SetUp();
        buffer = &renderer->AcquireCommandBuffer();
        encoder = std::make_unique<RenderCommandEncoder>(*buffer, RenderPassDescriptor());
    }
    void TearDown() override {
        // The encoder works on a buffer of the renderer, so it must go before the base class
        // cleans up.
        encoder = nullptr;
        RendererFixture::TearDown();
    }

    // The lists stay in the buffer's ownership, and the result doesn't follow later commands: ask
    // again after recording more.
    std::vector<const DrawListCommand*> GetLists() const {
        std::vector<const DrawListCommand*> lists;
        for (const auto& command : buffer->GetCommands()) {
            if (const auto* list = std::get_if<DrawListCommand>(command.get()))
                lists.push_back(list);
        }
        return lists;
    }

    // Copies the data of a binding as numbers of type T. The size of a binding is in bytes.
    template <typename T>
    static std::vector<T> GetValues(const ConstantBinding& binding) {
        const auto* first = static_cast<const T*>(binding.data);
        return {first, first + binding.size / sizeof(T)};
    }

    CommandBuffer* buffer = nullptr;
    std::unique_ptr<RenderCommandEncoder> encoder;
};

} // namespace

TEST_F(GxEncoder, StartsListsThatInherit) {
    RenderCommandEncoder::View views[6];
    views[5].view = Matrix4f::CreateTranslation(1, 2, 3);
    views[5].far = 9;
    encoder->SetViews(views);
    encoder->SetListOptions(true, true, 8);
    encoder->perDrawData = {1, 2, 3, 4, 5, 6, 7, 8, 9};
    encoder->Draw(Primitive::TriangleList, 3, 0);
    // Setting the viewport ends the list. The first draw stays alone in its list and the next two
    // share the second, which is why records[1] below is the third draw.
    encoder->SetViewport(0, 0, 1, 1);
    encoder->Draw(Primitive::TriangleList, 3, 0);
    encoder->Draw(Primitive::TriangleList, 3, 0);
    encoder->GenerateMipmaps(nullptr, 0); // records nothing

    const auto lists = GetLists();
    ASSERT_EQ(lists.size(), 2);
    for (const DrawListCommand* list : lists) {
        EXPECT_TRUE(list->sort && list->instancing);
        EXPECT_EQ(list->viewCount, 6);
        EXPECT_EQ(list->views[5].inverseView, Matrix4f::CreateTranslation(-1, -2, -3));
        EXPECT_EQ(list->views[5].far, 9);
        EXPECT_EQ(list->perDrawSize, 8);
    }
    EXPECT_EQ(lists[1]->records[1].perDrawData, encoder->perDrawData);

    encoder->SetViews({views, 1}); // draws recorded before keep their views
    // New views open a list at once, before anything is drawn with them.
    EXPECT_EQ(GetLists().size(), 3);
    EXPECT_EQ(GetLists()[1]->viewCount, 6);
}

TEST_F(GxEncoder, ResetsTheDrawState) {
    encoder->savedScissor = {true, 1, 2, 3, 4};
    // Seven bytes are the six letters and the zero at the end.
    encoder->fragmentGlobalParameters = encoder->AddParameters("global", 7);
    encoder->SetBlendFunction(BlendFactor::One, BlendFactor::Zero, BlendFactor::One, BlendFactor::Zero);
    encoder->state.modelMatrix = Matrix4f::CreateTranslation(1, 2, 3);
    encoder->state.vertexBuffers[0] = box;
    // The scissor comes back from savedScissor and the global parameters stay; the matrix, the
    // blending and the vertex buffers return to their defaults.
    encoder->ResetDrawState();
    encoder->Draw(Primitive::LineList, 2, 5);

    const DrawRecord& record = GetLists()[0]->records[0];
    EXPECT_EQ(record.scissor, (Scissor{true, 1, 2, 3, 4}));
    EXPECT_EQ(record.modelMatrix, Matrix4f());
    EXPECT_EQ(record.blend[7].colorOperation, BlendOperation::None);
    EXPECT_FALSE(record.vertexBuffers[0]);
    EXPECT_EQ(record.fragmentGlobalParameters.size, 7);
    EXPECT_TRUE(record.hasInlineData);
    EXPECT_EQ(record.primitive, Primitive::LineList);
    EXPECT_EQ(record.firstVertex, 5);
}

TEST_F(GxEncoder, WritesParameterBlocks) {
    const DrawRecord& state = encoder->state;
    // The bytes from the top are alpha, red, green and blue. Colours are decoded to light, so 0xBC
    // (188 of 255) becomes about 0.5, while alpha stays a plain 128 / 255.
    encoder->SetColorParameters(0x80FF00BC, 3, -4);
    const auto color = GetValues<float>(state.fragmentParametersA);
    ASSERT_EQ(color.size(), 8);
    EXPECT_EQ(color[0], 1);
    EXPECT_EQ(color[1], 0);
    EXPECT_NEAR(color[2], 0.5, 0.005);
    EXPECT_NEAR(color[3], 128 / 255.0, 1e-6);
    EXPECT_EQ(GetValues<int32_t>(state.fragmentParametersA)[5], -4);

    // The scales are 1 / 200 and -1 / 100; the 7 follows the sixteen numbers of the matrix.
    encoder->SetPixelProjection(200, 100, 7);
    EXPECT_EQ(GetValues<float>(state.vertexParametersA),
              (std::vector<float>{0.005F, 0, 0, 0, 0, -0.01F, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 7, 0, 0, 0}));
    // Both stages are bound to the same block.
    EXPECT_EQ(state.vertexParametersA.serial, state.fragmentParametersA.serial);
    // With a width of zero the vertical scale is 1 instead of -0.01.
    encoder->SetPixelProjection(0, 100, 7);
    EXPECT_EQ(GetValues<float>(state.vertexParametersA)[5], 1);

    encoder->SetFloatParameter(2.5);
    EXPECT_EQ(GetValues<float>(state.vertexParametersB)[0], 2.5);
    EXPECT_FALSE(state.vertexParametersA.data);
    encoder->SetIntParameter(-6);
    EXPECT_EQ(GetValues<int32_t>(state.fragmentParametersA)[0], -6);
    // The result is also the third number of the block.
    EXPECT_EQ(encoder->SetGridParameters(10, 37), 13);
    EXPECT_EQ(GetValues<uint32_t>(state.fragmentParametersA), (std::vector<uint32_t>{7, 3, 13, 37}));
}

TEST_F(GxEncoder, StartsABlockWhenTheLastIsFull) {
    const std::vector<uint8_t> data(10000, 1);
    const ConstantBinding first = encoder->AddParameters(data.data(), 10000);
    const ConstantBinding second = encoder->AddParameters(data.data(), 10000);
    // Two pieces of 10000 bytes don't share a block, but 10000 + 6384 = 16384 fill one to the last
    // byte.
    const ConstantBinding third = encoder->AddParameters(data.data(), 6384);
    EXPECT_NE(first.serial, second.serial);
    EXPECT_EQ(static_cast<const uint8_t*>(third.data), static_cast<const uint8_t*>(second.data) + 10000);
    EXPECT_EQ(
        std::vector(static_cast<const uint8_t*>(first.data), static_cast<const uint8_t*>(first.data) + 10000),
        data);
}

TEST_F(GxEncoder, PassesThatDrawNothingAreTakenBack) {
    const size_t first = buffer->GetCommands().size();
    const auto record = [&](bool draws) {
        RenderCommandEncoder next(*buffer, {});
        next.SetViewport(0, 0, 1, 1);
        if (draws)
            next.Draw(Primitive::TriangleList, 3, 0);
    };
    record(true);
    const size_t second = buffer->GetCommands().size();
    record(false);
    // Takes back the commands from the first index on if nothing is drawn from the second index
    // on. Here the pass that draws comes after it, so both passes stay.
    buffer->DropUndrawn(first, first);
    EXPECT_GT(buffer->GetCommands().size(), second);
    buffer->DropUndrawn(first, second); // the first pass was only for the second
    EXPECT_EQ(buffer->GetCommands().size(), first);
}
