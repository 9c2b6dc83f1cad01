/*
 * Turns the batches of a primitive buffer into draw calls, either in their colours or as ids for
 * picking. Draw uploads the vertices, sorts the batches, and merges triangles and lines by layer;
 * then each batch sets its programs, the state that both kinds share, and its colour or pick id. A
 * Pass remembers the colour and line width last written, so that equal neighbours don't write them
 * again. The buffer is emptied at the end, as the batches are read until the last draw.
 */
#include "UI/Gx/View/PrimitiveRenderer.h"

#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/View/ViewState.h"

#include <algorithm>
#include <tuple>

namespace UI::Gx {

using Core::Types::Composite::Vector3f;
using Support::PrimitiveBlending;
using Support::PrimitiveBuffer;
using Support::PrimitiveDepth;

namespace {

// Keeps small buffers from being created again and again while the first few pictures grow.
constexpr uint32_t FirstCapacity = 1024; ///< vertices

/// Equal batches stay in the order in which they were added.
template <typename Record>
void Sort(PrimitiveBuffer::List<Record>& list) {
    // The layer must come first, as Draw merges by it. Colour, mode and width bring batches
    // together that can share parameters. The sort itself isn't stable: the first record, at the
    // end of the key, keeps equal batches in order.
    const auto getKey = [](const PrimitiveBuffer::Batch& batch) {
        return std::tuple(batch.layer, batch.color.GetRed(), batch.color.GetGreen(), batch.color.GetBlue(),
                          batch.color.GetAlpha(), batch.colorMode, batch.lineWidth, batch.first);
    };
    std::ranges::sort(list.batches, [getKey](const auto& a, const auto& b) { return getKey(a) < getKey(b); });
}

// A view of the records, not a copy. It holds until the buffer changes or is cleared.
template <typename Record>
std::span<const uint8_t> GetBytes(const PrimitiveBuffer::List<Record>& list) {
    return {reinterpret_cast<const uint8_t*>(list.records.GetData()),
            list.records.GetCount() * sizeof(Record)};
}

DepthTest ToDepthTest(PrimitiveDepth test) {
    switch (test) {
    case PrimitiveDepth::LessOrEqual:
        return DepthTest::LessOrEqual;
    case PrimitiveDepth::Greater:
        return DepthTest::Greater;
    case PrimitiveDepth::Ignored:
        break;
    }
    return DepthTest::None;
}

} // namespace

PrimitiveRenderer::PrimitiveRenderer(RenderResources& resources, DepthRange depthRange)
    : resources_(resources), depthRange_(depthRange),
      textures_(resources.GetRenderer(), "Primitive Renderer Texture Cache") {
    Renderer& renderer = resources.GetRenderer();
    VertexLayoutDescriptor layout;
    // Triangle vertices take 32 bytes: a position of three components at the start, and texture
    // coordinates from byte 24.
    layout.streams[0] = {.elements = {{{.components = 3},
                                       {.components = 2,
                                        .semantic = VertexLayoutDescriptor::Semantic::TexCoord,
                                        .offset = 24}}},
                         .elementCount = 2,
                         .stride = 32};
    layout.ComputeHash();
    triangles_.layout = renderer.CreateVertexLayout(layout);
    // Line vertices are shorter, 24 bytes, with two elements of three components each. The
    // descriptor is used a second time, so its hash must be computed again before the layout is
    // created.
    layout.streams[0] = {
        .elements = {{{.components = 3}, {.components = 3, .semanticIndex = 1, .offset = 12}}},
        .elementCount = 2,
        .stride = 24};
    layout.ComputeHash();
    lines_.layout = renderer.CreateVertexLayout(layout);

    const std::vector<const char*> withoutJoints{"DONT_USE_JOINTS_0"};
    ShaderProgramCache& programs = resources.programCache;
    wideLineVS_ = programs.GetProgram({.name = "ViewportColorLineVS", .defines = &withoutJoints});
    wideLineFS_ = programs.GetProgram({.kind = ProgramKind::Fragment, .name = "ViewportColorLineFS"});
    stippleVS_ = programs.GetProgram({.name = "LineStipplingVS"});
    stippleFS_ = programs.GetProgram({.kind = ProgramKind::Fragment, .name = "LineStipplingFS"});
}

void PrimitiveRenderer::Draw(RenderCommandEncoder& encoder, PrimitiveBuffer& buffer, int32_t outputMode,
                             const PickParameters* pick) {
    textures_.EvictIdle();
    encoder.SetListOptions(false, false, 0);
    // The upload may come before the sort because sorting moves batches, not records: the first
    // index of a batch still points to its vertices.
    Upload(encoder, triangles_, GetBytes(buffer.GetTriangles()));
    Upload(encoder, lines_, GetBytes(buffer.GetLines()));
    Sort(buffer.GetTriangles());
    Sort(buffer.GetLines());

    Pass pass{encoder, outputMode, pick, buffer.HasWideLines()};
    const auto& triangles = buffer.GetTriangles().batches;
    const auto& lines = buffer.GetLines().batches;
    const Batch* line = lines.begin();
    const auto drawLinesBelow = [&](uint64_t layer) {
        for (; line != lines.end() && line->layer < layer; ++line)
            DrawLines(pass, *line);
    };
    for (const Batch& batch : triangles) {
        drawLinesBelow(batch.layer);
        DrawTriangles(pass, batch);
    }
    // What is left are lines in or above the last layer of triangles, or those of a buffer without
    // triangles.
    drawLinesBelow(UINT64_MAX);
    // Not earlier: the pass points to a batch of this buffer, and the walk reads its lists.
    buffer.Clear();
    encoder.ResetDrawState();
}

void PrimitiveRenderer::Draw(RenderCommandEncoder& encoder, PrimitiveBuffer& buffer, const ViewState& view) {
    // A rectangle is answered in a grid and a point with one id. In other phases no parameters are
    // passed on, which means drawing in colour.
    const PickParameters pick{view.phase == DrawPhase::RectanglePick,
                              static_cast<int32_t>(view.pickRowWidth)};
    const bool isPicking = pick.grid || view.phase == DrawPhase::PointPick;
    Draw(encoder, buffer, view.output, isPicking ? &pick : nullptr);
}

void PrimitiveRenderer::Upload(RenderCommandEncoder& encoder, Stream& stream,
                               std::span<const uint8_t> bytes) {
    if (bytes.empty())
        return;
    // The buffer grows when it is too small and doesn't shrink. 300 triangle vertices are 9600
    // bytes, but the first buffer gets 32 * 1024 = 32768; 2000 vertices then need a new one of
    // 64000. Capacity is in bytes, so the stride of the layout turns vertices into bytes.
    if (bytes.size() > stream.capacity) {
        const uint32_t stride = stream.layout->descriptor.streams[0].stride;
        stream.capacity = std::max(static_cast<uint32_t>(bytes.size()), stride * FirstCapacity);
        stream.buffer = resources_.GetRenderer().CreateBuffer(
            {.size = stream.capacity, .usage = BufferUsage::Dynamic}, {});
    }
    encoder.SetBufferData(stream.buffer, bytes);
}

void PrimitiveRenderer::DrawTriangles(Pass& pass, const Batch& batch) {
    DrawRecord& state = pass.encoder.state;
    state.textures[0] = nullptr;
    // Ids need no picture, so picking doesn't load textures. When drawing in colour, a batch whose
    // texture can't be had is left out.
    if (batch.texture && !pass.pick) {
        state.textures[0] =
            textures_.CreateTextureFromImageData(pass.encoder, *batch.texture, true, "Primitive Renderer");
        if (!state.textures[0])
            return;
    }
    const RenderPrograms& programs = resources_.programs;
    state.vertexProgram = batch.texture ? programs.uiTextureVS : programs.uiColorVS;
    state.fragmentProgram = batch.texture ? programs.uiTextureFS : programs.uiColorFS;
    // Comes after the programs are chosen, since picking replaces them. Batches count triangles,
    // the device vertices: 4 triangles from the 10th on are 12 vertices from vertex 30.
    Apply(pass, batch, triangles_);
    pass.encoder.Draw(Primitive::TriangleList, 3 * batch.count, 3 * batch.first);
}

void PrimitiveRenderer::DrawLines(Pass& pass, const Batch& batch) {
    DrawRecord& state = pass.encoder.state;
    const RenderPrograms& programs = resources_.programs;
    state.textures[0] = nullptr;
    // Wide lines are decided for the whole buffer, not for one batch, and go before stippling.
    state.vertexProgram = pass.wideLines ? wideLineVS_ : batch.stipple ? stippleVS_ : programs.uiColorVS;
    state.fragmentProgram = pass.wideLines ? wideLineFS_ : batch.stipple ? stippleFS_ : programs.uiColorFS;
    Apply(pass, batch, lines_);
    // A thin line has two vertices. In a buffer with wide lines each one has six, which make two
    // triangles, so count and first are scaled by 6.
    if (!pass.wideLines) {
        pass.encoder.Draw(Primitive::LineList, 2 * batch.count, 2 * batch.first);
        return;
    }
    // No width is known at the start of a pass, so the first batch writes its own.
    if (pass.lineWidth != batch.lineWidth) {
        pass.lineWidth = batch.lineWidth;
        pass.encoder.SetFloatParameter(batch.lineWidth);
    }
    pass.encoder.Draw(Primitive::TriangleList, 6 * batch.count, 6 * batch.first);
}

void PrimitiveRenderer::Apply(Pass& pass, const Batch& batch, const Stream& stream) {
    DrawRecord& state = pass.encoder.state;
    state.vertexLayout = stream.layout;
    state.vertexBuffers[0] = stream.buffer;
    const Support::PixelArea& scissor = batch.scissor;
    // An area without width or height means that the batch has no scissor of its own; the one
    // saved in the encoder holds then.
    state.scissor = scissor.width > 0 && scissor.height > 0
                        ? Scissor{true, scissor.x, scissor.y, scissor.width, scissor.height}
                        : pass.encoder.savedScissor;
    state.modelMatrix = batch.projection;
    // Halves depth and adds half of w after the projection, so -1 becomes 0, 0 becomes 0.5 and 1
    // stays 1.
    if (depthRange_ == DepthRange::Symmetric) {
        static const Matrix4f toPositive{{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0.5F, 0, 0, 0, 0.5F, 1}};
        state.modelMatrix.Multiply(toPositive);
    }
    state.depthTest = ToDepthTest(batch.depthTest);
    state.depthWrite = batch.depthWrite;
    if (pass.pick)
        ApplyPicking(pass, batch);
    else
        ApplyColor(pass, batch);
}

void PrimitiveRenderer::ApplyColor(Pass& pass, const Batch& batch) {
    constexpr BlendFactor source = BlendFactor::SourceAlpha;
    // Source factors come first, then those of the target, each for colour and alpha. Multiplied
    // drops the source term and scales the target by the source colour: 0.5 over 0.8 gives 0.4,
    // and the target's alpha stays.
    switch (batch.blending) {
    case PrimitiveBlending::None:
        pass.encoder.state.blend = {};
        break;
    case PrimitiveBlending::Alpha:
        pass.encoder.SetBlendFunction(source, source, BlendFactor::InverseSourceAlpha,
                                      BlendFactor::InverseSourceAlpha);
        break;
    case PrimitiveBlending::Additive:
        pass.encoder.SetBlendFunction(source, source, BlendFactor::One, BlendFactor::One);
        break;
    case PrimitiveBlending::Multiplied:
        pass.encoder.SetBlendFunction(BlendFactor::Zero, BlendFactor::Zero, BlendFactor::SourceColor,
                                      BlendFactor::One);
        break;
    }
    // The output mode needs no comparison, as it is the same for the whole pass.
    if (!pass.colored || pass.colored->color != batch.color || pass.colored->colorMode != batch.colorMode)
        pass.encoder.SetColorParameters(batch.color, pass.outputMode, static_cast<int32_t>(batch.colorMode));
    pass.colored = &batch;
}

void PrimitiveRenderer::ApplyPicking(Pass& pass, const Batch& batch) {
    DrawRecord& state = pass.encoder.state;
    const RenderPrograms& programs = resources_.programs;
    // Ids must not be mixed with what is already there, or they would name something else.
    state.blend = {};
    state.vertexProgram = programs.viewportSelectionVS;
    // In a rectangle, objects behind others count as well, so no depth test may drop them. For a
    // point, the depth test of the batch stays, as set by Apply.
    if (pass.pick->grid) {
        state.fragmentProgram = programs.viewportMultiSelectionFS;
        state.depthWrite = true;
        state.depthTest = DepthTest::None;
        pass.encoder.SetGridParameters(pass.pick->gridWidth, batch.pickId);
    } else {
        state.fragmentProgram = programs.viewportSelectionFS;
        pass.encoder.SetIntParameter(static_cast<int32_t>(batch.pickId));
    }
}

// In a viewport of 800 by 600, a point projected to (0, 0, 1) lands at (400, 300, -1); a projected
// depth of -1 would give 0. The x and y of the viewport aren't added.
Vector3f ProjectToWindow(const WindowViewport& viewport, const Vector3f& point) {
    const Vector3f projected = viewport.viewProjection.ProjectPoint(point);
    return {(projected.x + 1) * 0.5F * static_cast<float>(viewport.width),
            (1 - projected.y) * 0.5F * static_cast<float>(viewport.height), -0.5F - 0.5F * projected.z};
}

} // namespace UI::Gx
