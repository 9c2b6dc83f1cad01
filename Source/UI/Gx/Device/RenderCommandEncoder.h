#pragma once

#include "Core/Types/Color.h"
#include "UI/Gx/Device/CommandBuffer.h"

#include <array>
#include <cstdint>
#include <span>

namespace UI::Gx {

/// Records one pass. Callers set the fields of `state` and draw; what doesn't change between draws stays.
/// Nothing runs before the command buffer is committed, and the pass ends when the encoder is dropped.
class RenderCommandEncoder {
public:
    struct View {
        Matrix4f view;
        Matrix4f projection;
        float near = 0;
        float far = 0;
    };

    RenderCommandEncoder(CommandBuffer& buffer, const RenderPassDescriptor& descriptor);
    RenderCommandEncoder(const RenderCommandEncoder&) = delete;
    RenderCommandEncoder& operator=(const RenderCommandEncoder&) = delete;

    /// One view, or the six faces of a cube.
    void SetViews(std::span<const View> views);
    void SetViewport(float x, float y, float width, float height);
    /// For the draws that follow. Sorting brings equal materials together; instancing makes equal neighbours
    /// one draw. Each draw brings along the first `perDrawSize` bytes of `perDrawData`.
    void SetListOptions(bool sort, bool instancing, uint32_t perDrawSize);
    /// For the draws that follow; may be none.
    void SetLights(const Ref<LightListHandle>& lights);
    /// All fields of `state` back to their first values. The saved scissor comes back if there is one; what
    /// is outside `state` stays.
    void ResetDrawState();

    /// Adds on all targets. Other operations, or none, are set in `state.blend`.
    void SetBlendFunction(BlendFactor sourceColor, BlendFactor sourceAlpha, BlendFactor destinationColor,
                          BlendFactor destinationAlpha);

    void Draw(Primitive primitive, uint32_t vertexCount, uint32_t firstVertex);
    /// Triangles, with 32-bit indices.
    void DrawIndexed(const Ref<BufferHandle>& indices, uint32_t indexCount);

    // Each takes effect between the draws before and after it.

    void SetBufferData(const Ref<BufferHandle>& buffer, std::span<const uint8_t> bytes);
    /// Replaces all levels by those of a picture of the same size. Not to be painted on before the buffer has
    /// run.
    void SetTextureData(const Ref<TextureHandle>& texture, Ref<const Core::Imaging::Image> image);
    void GenerateMipmaps(const Ref<TextureHandle>& texture, uint32_t layer);
    /// So that no job keeps a graphics card busy for seconds.
    void Flush();

    /// Copies a parameter block into the command buffer. The caller puts the binding into `state`, once or
    /// more.
    ConstantBinding AddParameters(const void* data, uint32_t size);
    /// Fragment parameters A: the colour in linear light, and two numbers.
    void SetColorParameters(Core::Types::Color color, int32_t a, int32_t b);
    /// Vertex parameters B. Vertex parameters A are gone.
    void SetFloatParameter(float value);
    /// Vertex and fragment parameters A: the matrix from pixels to a unit square, and a number. Without a
    /// size it is the identity. The vertex texture is gone.
    void SetPixelProjection(float width, float height, float value);
    /// Fragment parameters A: the texels that one direction of a blur adds up, of a source of this size.
    void SetGaussianBlurParameters(uint32_t width, uint32_t height, bool vertical, uint32_t radius,
                                   uint32_t sourceLayer = 0);
    /// Fragment parameters A.
    void SetIntParameter(int32_t value);
    /// Fragment parameters A: places of `count` cells in rows of `width`. Returns width + count / width.
    uint32_t SetGridParameters(uint32_t width, uint32_t count);

    DrawRecord state;
    Scissor savedScissor;
    ConstantBinding fragmentGlobalParameters; ///< of every draw, whatever `state` says
    std::array<uint8_t, 16> perDrawData{};

private:
    /// A new list with the old one's views and options. The draws that follow run after everything recorded
    /// so far.
    void StartDrawList();
    DrawRecord& AddRecord();

    CommandBuffer& buffer_;
    DrawListCommand* list_ = nullptr;
    ConstantBlock* block_ = nullptr;
};

} // namespace UI::Gx
