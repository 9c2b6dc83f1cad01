#include "UI/Gx/Scene/ContourRenderer.h"

#include "Core/Concurrency/WorkerPool.h"
#include "UI/Gx/Scene/BodyRenderInstance.h"

#include <algorithm>
#include <bit>

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::BodyModel;

namespace {

/// The eye as seen from the mesh.
class MeshEye {
public:
    MeshEye(const ViewState& view, const VisibleBody& body, float lineWidth)
        : isParallel_(view.direction != Model::Base::ViewDirection::Perspective) {
        Matrix4f toMesh = body.matrix;
        toMesh.Invert();
        place_ = toMesh.TransformPoint(view.eye);
        const Vector3f forward = toMesh.TransformDirection(view.forward.GetNormalized());
        forward_ = forward.GetNormalized();
        lineWidth_ = 2 * lineWidth / (view.projection.m[5] * static_cast<float>(view.pixels.height));
        if (isParallel_)
            lineWidth_ *= forward.GetLength();
    }

    /// Any length.
    Vector3f GetDirectionTo(const Vector3f& point) const { return isParallel_ ? forward_ : point - place_; }

    /// In units of the mesh, for a line through there. 0 behind the eye.
    float GetLineWidth(const Vector3f& point) const {
        return isParallel_ ? lineWidth_ : lineWidth_ * std::max((point - place_).Dot(forward_), 0.0f);
    }

private:
    bool isParallel_;
    Vector3f place_;
    Vector3f forward_;
    float lineWidth_; ///< in perspective at a distance of 1
};

/// Whether the eye sees its front. From nearly edge-on that is a matter of rounding, and counts as not.
bool IsSeen(const MeshEye& eye, const Vector3f* corners) {
    constexpr float LeastAngle = 1e-4f;
    const Vector3f normal = (corners[1] - corners[0]).Cross(corners[2] - corners[0]);
    const Vector3f sight = eye.GetDirectionTo(corners[0]);
    const float towards = -normal.Dot(sight);
    return towards > 0 && towards * towards > LeastAngle * LeastAngle * normal.Dot(normal) * sight.Dot(sight);
}

void FindContour(const MeshEye& eye, std::span<const Vector3f> corners, std::span<const SmoothEdge> edges,
                 float step, std::vector<LineVertex>& lines) {
    // All edges of a face have to agree on it, or contours would have gaps.
    std::vector<uint8_t> isSeen(corners.size() / 3);
    for (size_t face = 0; face < isSeen.size(); ++face)
        isSeen[face] = IsSeen(eye, &corners[3 * face]);

    for (const auto& [corner, otherFace] : edges) {
        const uint32_t face = corner / 3;
        if (isSeen[face] == isSeen[otherFace])
            continue;
        const Vector3f& a = corners[corner];
        const Vector3f& b = corners[corner % 3 == 2 ? corner - 2 : corner + 1];
        const Vector3f* const seen = &corners[3 * (isSeen[face] ? face : otherFace)];
        // The face would hide half of the line. So all of it lies beyond the edge.
        Vector3f outwards = (b - a).Cross(eye.GetDirectionTo(a)).GetNormalized();
        if (outwards.Dot(a * 3 - seen[0] - seen[1] - seen[2]) < 0)
            outwards.Negate();
        // And behind it, so that it shows only where there is a step in depth.
        const auto place = [&](const Vector3f& end) {
            const float width = eye.GetLineWidth(end);
            return end + outwards * (width / 2) + eye.GetDirectionTo(end).GetNormalized() * (step * width);
        };
        AddLine(lines, place(a), place(b));
    }
}

/// Where an animation has moved the corners of the mesh.
std::vector<Vector3f> Bend(const BodyModel& mesh, const Model::Base::BodyRigPose& pose) {
    std::vector<Vector3f> corners(mesh.positions.GetCount());
    for (uint32_t i = 0; i < corners.size(); ++i)
        corners[i] = pose.TransformPoint(mesh.skinWeights[i], mesh.positions[i]);
    return corners;
}

} // namespace

void ContourRenderer::Update(RenderCommandEncoder& encoder, const ViewState& view,
                             std::span<const VisibleBody> bodies) {
    CollectRoundBodies(view, bodies);
    const auto findContour = [&](uint32_t i) {
        auto& [body, edges, lines] = contours_[i];
        const BodyRenderInstance& instance = *bodies[body].instance;
        const BodyModel& mesh = *instance.GetBody()->mesh;
        const float width = view.GetLineWidth(view.GetLabelStyle(instance.GetAppearance()));
        const MeshEye eye(view, bodies[body], width);
        const float step = instance.GetContourStep();
        if (instance.HasJoints())
            FindContour(eye, Bend(mesh, instance.GetAnimator()->GetPose()), edges, step, lines);
        else
            FindContour(eye, {mesh.positions.begin(), mesh.positions.end()}, edges, step, lines);
    };
    // A few people are no work. To wait for a thread would take longer, for others paint meanwhile.
    constexpr size_t EdgesPerThread = 200'000;
    size_t edgeCount = 0;
    for (const Contour& contour : contours_)
        edgeCount += contour.edges.size();
    Core::Concurrency::ParallelFor(static_cast<uint32_t>(contours_.size()), findContour,
                                   static_cast<uint32_t>(1 + edgeCount / EdgesPerThread));
    ranges_.assign(bodies.size(), {});
    vertices_.clear();
    for (const auto& [body, edges, lines] : contours_) {
        ranges_[body] = {static_cast<uint32_t>(vertices_.size()), static_cast<uint32_t>(lines.size())};
        vertices_.insert(vertices_.end(), lines.begin(), lines.end());
    }
    Upload(encoder);
}

void ContourRenderer::CollectRoundBodies(const ViewState& view, std::span<const VisibleBody> bodies) {
    std::vector<SmoothEdges*> missing;
    for (const VisibleBody& body : bodies) {
        SmoothEdges& edges = *body.instance->GetBody()->smoothEdges;
        if (!edges.AreFound())
            missing.push_back(&edges);
    }
    if (view.phase == DrawPhase::Overlay) { // Light doesn't wait for them.
        for (SmoothEdges* const edges : missing)
            edges->FindSoon();
    } else {
        Core::Concurrency::ParallelFor(static_cast<uint32_t>(missing.size()),
                                       [&missing](uint32_t i) { missing[i]->Find(); });
    }
    contours_.clear();
    for (uint32_t i = 0; i < bodies.size(); ++i) {
        const auto edges = bodies[i].instance->GetBody()->smoothEdges->Get();
        if (!edges.empty())
            contours_.push_back({i, edges});
    }
}

void ContourRenderer::Upload(RenderCommandEncoder& encoder) {
    if (vertices_.empty())
        return;
    const std::span bytes(reinterpret_cast<const uint8_t*>(vertices_.data()),
                          vertices_.size() * sizeof(LineVertex));
    if (bytes.size() > capacity_) {
        capacity_ = static_cast<uint32_t>(std::bit_ceil(bytes.size()));
        buffer_ = renderer_.CreateBuffer({.size = capacity_, .usage = BufferUsage::Dynamic}, {});
    }
    encoder.SetBufferData(buffer_, bytes);
}

void ContourRenderer::Draw(RenderCommandEncoder& encoder, uint32_t body, Primitive primitive) const {
    const auto [first, count] = ranges_[body];
    if (count == 0)
        return;
    encoder.state.vertexBuffers = {buffer_};
    encoder.Draw(primitive, count, first);
}

} // namespace UI::Gx
