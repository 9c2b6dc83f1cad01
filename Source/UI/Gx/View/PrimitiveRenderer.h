#pragma once

#include "UI/Gx/Device/TextureCache.h"
#include "UI/Support/Primitives/PrimitiveBuffer.h"

#include <cstdint>
#include <optional>

namespace UI::Gx {

class RenderResources;
struct ViewState;

/// What a pass that asks for objects wants to know of them.
struct PickParameters {
    bool grid = false;     ///< which of them lie in a rectangle, instead of the one under the mouse
    int32_t gridWidth = 0; ///< objects in each row of the answer
};

/// Draws what lies in a primitive buffer: layer by layer, and in each one first triangles, then lines.
///
/// For the main thread, with the frame lock.
class PrimitiveRenderer : public Core::ReferenceCounted {
public:
    /// What the projections of the buffers make of depth.
    enum class DepthRange {
        Symmetric = 0, ///< -1 to 1
        Positive = 1,  ///< 0 to 1, as the device wants it
    };

    PrimitiveRenderer(RenderResources& resources, DepthRange depthRange);

    /// Empties the buffer, too, and resets the state of the encoder. The output mode is that
    /// of `ViewState`.
    void Draw(RenderCommandEncoder& encoder, Support::PrimitiveBuffer& buffer, int32_t outputMode,
              const PickParameters* pick = nullptr);
    /// As the phase of the view asks for: to be seen, or to be picked.
    void Draw(RenderCommandEncoder& encoder, Support::PrimitiveBuffer& buffer, const ViewState& view);

private:
    using Batch = Support::PrimitiveBuffer::Batch;

    /// What the draws of one buffer have in common.
    struct Pass {
        RenderCommandEncoder& encoder;
        int32_t outputMode;
        const PickParameters* pick;
        bool wideLines;
        const Batch* colored = nullptr;      ///< the last one whose colour was written
        std::optional<float> lineWidth = {}; ///< the last one written
    };

    /// The vertices of one kind, sent anew for each buffer.
    struct Stream {
        Ref<VertexLayoutHandle> layout;
        Ref<BufferHandle> buffer;
        uint32_t capacity = 0; ///< bytes
    };

    void Upload(RenderCommandEncoder& encoder, Stream& stream, std::span<const uint8_t> bytes);
    void DrawTriangles(Pass& pass, const Batch& batch);
    void DrawLines(Pass& pass, const Batch& batch);
    void Apply(Pass& pass, const Batch& batch, const Stream& stream);
    void ApplyColor(Pass& pass, const Batch& batch);
    void ApplyPicking(Pass& pass, const Batch& batch);

    RenderResources& resources_;
    const DepthRange depthRange_;
    TextureCache textures_;
    Stream triangles_;
    Stream lines_;
    Ref<ProgramHandle> wideLineVS_;
    Ref<ProgramHandle> wideLineFS_;
    Ref<ProgramHandle> stippleVS_;
    Ref<ProgramHandle> stippleFS_;
};

/// A part of a window, and what is shown there.
struct WindowViewport {
    int32_t x = 0;
    int32_t y = 0;
    int32_t width = 0;
    int32_t height = 0;
    Matrix4f viewProjection;
};

/// Pixels from the upper left corner of the viewport, and a depth that falls with the distance.
Core::Types::Composite::Vector3f ProjectToWindow(const WindowViewport& viewport,
                                                 const Core::Types::Composite::Vector3f& point);

} // namespace UI::Gx
