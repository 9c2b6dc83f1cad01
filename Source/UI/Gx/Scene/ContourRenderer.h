#pragma once

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Scene/LineVertex.h"
#include "UI/Gx/Scene/SmoothEdges.h"
#include "UI/Gx/Scene/VisibleBody.h"
#include "UI/Gx/View/ViewState.h"

#include <cstdint>
#include <span>
#include <vector>

namespace UI::Gx {

/// Draws the contours of round bodies: where their surface turns away from the eye. They belong to drawings,
/// as outlines do, and differ from view to view.
class ContourRenderer {
public:
    explicit ContourRenderer(Renderer& renderer) : renderer_(renderer) {}

    /// Finds them for all that is to be drawn in this view, and sends them to the device.
    void Update(RenderCommandEncoder& encoder, const ViewState& view, std::span<const VisibleBody> bodies);
    /// That of one of those bodies, as triangles or lines. The encoder is set up for lines in the space of
    /// the mesh.
    void Draw(RenderCommandEncoder& encoder, uint32_t body, Primitive primitive) const;

private:
    /// The lines of a round body.
    struct Contour {
        uint32_t body;
        std::span<const SmoothEdge> edges;
        std::vector<LineVertex> lines{};
    };

    struct Range {
        uint32_t first = 0;
        uint32_t count = 0;
    };

    void CollectRoundBodies(const ViewState& view, std::span<const VisibleBody> bodies);
    void Upload(RenderCommandEncoder& encoder);

    Renderer& renderer_;
    std::vector<Contour> contours_;
    std::vector<Range> ranges_; ///< of the vertices of each body
    std::vector<LineVertex> vertices_;
    Ref<BufferHandle> buffer_;
    uint32_t capacity_ = 0; ///< in bytes
};

} // namespace UI::Gx
