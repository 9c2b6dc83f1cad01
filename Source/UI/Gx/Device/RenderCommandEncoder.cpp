/*
 * Turns the calls for one render pass into commands and draw lists in a CommandBuffer. Draw and
 * DrawIndexed copy `state` into a record of the current list, so what a draw needs must be set
 * before it. A list has one set of views, lights and options; changing them once it has draws
 * begins another. It also keeps its place among the commands, so a command recorded in mid-pass is
 * followed by a new list.
 */
#include "UI/Gx/Device/RenderCommandEncoder.h"

#include "Core/FailAssertion.h"
#include "Platform/Gx/Serial.h"
#include "UI/Gx/Device/GaussianWeights.h"

#include <algorithm>
#include <cstring>

namespace UI::Gx {

namespace {

// What the blocks of a draw may hold.
constexpr uint32_t MaximumVertexParameters = 1024;
constexpr uint32_t MaximumFragmentParameters = 2176;
constexpr uint32_t MaximumGlobalParameters = 1024;

bool IsWithinLimits(const DrawRecord& record) {
    return record.vertexParametersA.size <= MaximumVertexParameters &&
           record.vertexParametersB.size <= MaximumVertexParameters &&
           record.fragmentParametersA.size <= MaximumFragmentParameters &&
           record.fragmentParametersB.size <= MaximumFragmentParameters &&
           record.fragmentGlobalParameters.size <= MaximumGlobalParameters &&
           (!record.vertexData || record.vertexData->bytes.size() <= VertexData::MaximumSize);
}

// A serial of 0 counts as a binding that was never filled; AddParameters takes a new serial for
// each block.
bool HasInlineData(const DrawRecord& record) {
    return record.vertexTexture || record.vertexTexels || record.vertexData ||
           record.vertexParametersA.serial != 0 || record.vertexParametersB.serial != 0 ||
           record.fragmentParametersA.serial != 0 || record.fragmentParametersB.serial != 0 ||
           record.fragmentGlobalParameters.serial != 0;
}

} // namespace

RenderCommandEncoder::RenderCommandEncoder(CommandBuffer& buffer, const RenderPassDescriptor& descriptor)
    : buffer_(buffer) {
    buffer_.Add(SetOutputCommand{descriptor});
    list_ = &buffer_.NewDrawList();
}

void RenderCommandEncoder::ResetDrawState() {
    state = {};
    if (savedScissor.enabled)
        state.scissor = savedScissor;
}

void RenderCommandEncoder::SetViews(std::span<const View> views) {
    CORE_ASSERT(!views.empty() && views.size() <= list_->views.size());
    // Draws already in the list keep their views; an empty list is changed in place.
    if (list_->count != 0)
        StartDrawList();
    list_->viewCount = static_cast<uint32_t>(views.size());
    for (size_t i = 0; i < views.size(); ++i) {
        DrawListCommand::View& view = list_->views[i];
        view.view = views[i].view;
        view.projection = views[i].projection;
        // Invert works in place, so each inverse begins as a copy.
        view.inverseView = view.view;
        view.inverseView.Invert();
        view.inverseProjection = view.projection;
        view.inverseProjection.Invert();
        view.inverseViewProjection = view.view * view.projection;
        view.inverseViewProjection.Invert();
        view.near = views[i].near;
        view.far = views[i].far;
    }
}

void RenderCommandEncoder::SetViewport(float x, float y, float width, float height) {
    buffer_.Add(SetViewportCommand{x, y, width, height});
    // Needed even when the list is empty: it stands before the viewport command, and draws added
    // to it would still run with the old viewport.
    StartDrawList();
}

void RenderCommandEncoder::SetListOptions(bool sort, bool instancing, uint32_t perDrawSize) {
    CORE_ASSERT(perDrawSize <= perDrawData.size());
    // Repeated calls with equal options must not split a list, as that would part draws that could
    // be sorted or merged together.
    if (list_->sort == sort && list_->instancing == instancing && list_->perDrawSize == perDrawSize)
        return;
    if (list_->count != 0)
        StartDrawList();
    list_->sort = sort;
    list_->instancing = instancing;
    list_->perDrawSize = perDrawSize;
}

void RenderCommandEncoder::SetLights(const Ref<LightListHandle>& lights) {
    if (list_->lights == lights)
        return;
    if (list_->count != 0)
        StartDrawList();
    list_->lights = lights;
}

void RenderCommandEncoder::SetBlendFunction(BlendFactor sourceColor, BlendFactor sourceAlpha,
                                            BlendFactor destinationColor, BlendFactor destinationAlpha) {
    // Replaces the whole entry of each target, so another operation has to be set after this call.
    state.blend.fill({BlendOperation::Add, BlendOperation::Add, sourceColor, sourceAlpha, destinationColor,
                      destinationAlpha});
}

void RenderCommandEncoder::Draw(Primitive primitive, uint32_t vertexCount, uint32_t firstVertex) {
    DrawRecord& record = AddRecord();
    record.primitive = primitive;
    record.vertexCount = vertexCount;
    record.firstVertex = firstVertex;
    record.indexCount = 0;
    record.firstIndex = 0;
}

void RenderCommandEncoder::DrawIndexed(const Ref<BufferHandle>& indices, uint32_t indexCount) {
    // Has to precede AddRecord, which copies `state`. The buffer stays in `state` after the draw.
    state.indexBuffer = indices;
    DrawRecord& record = AddRecord();
    record.primitive = Primitive::TriangleList;
    record.indexFormat = IndexFormat::UInt32;
    record.vertexCount = 0;
    record.firstVertex = 0;
    record.indexCount = indexCount;
    record.firstIndex = 0;
}

DrawRecord& RenderCommandEncoder::AddRecord() {
    if (list_->count == DrawListCommand::Capacity)
        StartDrawList();
    DrawRecord& record = buffer_.AddRecord(*list_);
    // Overwrites the whole record, so fields from elsewhere must follow. HasInlineData looks at
    // the global parameters too and therefore comes after them.
    record = state;
    record.fragmentGlobalParameters = fragmentGlobalParameters;
    record.hasInlineData = HasInlineData(record);
    CORE_ASSERT(IsWithinLimits(record));
    record.perDrawData = perDrawData;
    return record;
}

void RenderCommandEncoder::StartDrawList() {
    // Still read after NewDrawList, so the buffer must not move its lists when it adds one.
    const DrawListCommand& old = *list_;
    list_ = &buffer_.NewDrawList();
    list_->lights = old.lights;
    list_->sort = old.sort;
    list_->instancing = old.instancing;
    list_->perDrawSize = old.perDrawSize;
    list_->viewCount = old.viewCount;
    std::copy_n(old.views.begin(), old.viewCount, list_->views.begin());
}

void RenderCommandEncoder::SetBufferData(const Ref<BufferHandle>& buffer, std::span<const uint8_t> bytes) {
    buffer_.SetBufferData(buffer, bytes);
    StartDrawList();
}

void RenderCommandEncoder::SetTextureData(const Ref<TextureHandle>& texture,
                                          Ref<const Core::Imaging::Image> image) {
    buffer_.Add(SetTextureDataCommand{texture, std::move(image)});
    StartDrawList();
}

void RenderCommandEncoder::GenerateMipmaps(const Ref<TextureHandle>& texture, uint32_t layer) {
    if (!texture)
        return;
    buffer_.Add(GenerateMipmapsCommand{texture, layer});
    StartDrawList();
}

void RenderCommandEncoder::Flush() {
    buffer_.Add(FlushCommand{});
    StartDrawList();
}

ConstantBinding RenderCommandEncoder::AddParameters(const void* data, uint32_t size) {
    CORE_ASSERT(size <= ConstantBlock::Size);
    // Data is never split over two blocks: with 32 bytes left, 80 bytes open a new block and the
    // rest of the old one stays unused.
    if (!block_ || block_->used + size > ConstantBlock::Size)
        block_ = &buffer_.AllocateConstantBlock();
    uint8_t* bytes = block_->bytes.data() + block_->used;
    std::memcpy(bytes, data, size);
    block_->used += size;
    return {bytes, size, Platform::Gx::NewSerial()};
}

void RenderCommandEncoder::SetColorParameters(Core::Types::Color color, int32_t a, int32_t b) {
    const std::array<float, 256>& linear = Core::Types::GetSrgbToLinearTable();
    const struct {
        float red, green, blue, alpha;
        int32_t a, b;
        int32_t unused[2];
    } block{linear[color.GetRed()],
            linear[color.GetGreen()],
            linear[color.GetBlue()],
            static_cast<float>(color.GetAlpha()) * 0.003921569F,
            a,
            b,
            {}};
    state.fragmentParametersA = AddParameters(&block, sizeof(block));
}

void RenderCommandEncoder::SetFloatParameter(float value) {
    const float block[4] = {value};
    state.vertexParametersA = {};
    state.vertexParametersB = AddParameters(block, sizeof(block));
}

void RenderCommandEncoder::SetPixelProjection(float width, float height, float value) {
    struct {
        Matrix4f matrix;
        float value;
        float unused[3];
    } block{{}, value, {}};
    // If either is 0, neither factor is set, which also avoids dividing by zero. For 200 by 100
    // they are 0.005 and -0.01, so pixel (50, 25) goes to (0.25, -0.25).
    if (width != 0 && height != 0) {
        block.matrix.m[0] = 1 / width;
        block.matrix.m[5] = -1 / height;
    }
    state.vertexParametersA = AddParameters(&block, sizeof(block));
    // One binding serves both stages, so the bytes are stored once.
    state.fragmentParametersA = state.vertexParametersA;
    state.vertexTexture = nullptr;
    state.vertexTexels = nullptr;
}

// Width and height must be at least 1, as lastX and lastY would wrap around at 0. The step is one
// texel along the blur and 0 across it: 1 / 256 = 0.00390625 for a horizontal blur of width 256.
void RenderCommandEncoder::SetGaussianBlurParameters(uint32_t width, uint32_t height, bool vertical,
                                                     uint32_t radius, uint32_t sourceLayer) {
    const GaussianWeights weights(radius);
    const struct {
        uint32_t count;
        uint32_t layer;
        uint32_t lastX, lastY;
        float stepX, stepY;
        alignas(16) std::array<GaussianTap, 63> taps;
    } block{weights.count,
            sourceLayer,
            width - 1,
            height - 1,
            vertical ? 0 : 1 / static_cast<float>(width),
            vertical ? 1 / static_cast<float>(height) : 0,
            weights.taps};
    // 24 bytes of numbers are padded to 32, and 63 taps of 16 bytes add 1008. The sum is within
    // the fragment limit of 2176 but above the vertex limit of 1024.
    static_assert(sizeof(block) == 1040);
    state.fragmentParametersA = AddParameters(&block, sizeof(block));
}

void RenderCommandEncoder::SetIntParameter(int32_t value) {
    const int32_t block[4] = {value};
    state.fragmentParametersA = AddParameters(block, sizeof(block));
}

// For a width of 10 and 37 cells the block holds 7 left over, 3 full rows, 10 + 3 = 13, and 37; 13
// is returned. A width of 0 skips the divisions and returns 0.
uint32_t RenderCommandEncoder::SetGridParameters(uint32_t width, uint32_t count) {
    const uint32_t rows = width == 0 ? 0 : count / width;
    const uint32_t block[4] = {width == 0 ? 0 : count % width, rows, width + rows, count};
    state.fragmentParametersA = AddParameters(block, sizeof(block));
    return width + rows;
}

} // namespace UI::Gx
