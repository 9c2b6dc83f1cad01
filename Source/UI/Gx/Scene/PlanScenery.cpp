/*
 * Finds how far forward a label must lie so that scenery doesn't cut it. Pieces are added, then
 * sorted into a tree of boxes that is stored flat, each node before its parts, and FindDepth walks
 * that tree. Clear comes before a new round, as Sort only appends nodes.
 */
#include "UI/Gx/Scene/PlanScenery.h"

#include "Model/Base/Project/Layer.h"
#include "Model/Base/Scenery/Object.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>

namespace UI::Gx {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Vector3f;

void PlanScenery::Clear() {
    pieces_.clear();
    nodes_.clear();
}

void PlanScenery::Add(const Model::Base::Object& object, const Extent& bounds,
                      std::unique_ptr<Silhouette>& silhouette) {
    // Bounds with NaN or infinity would spoil the order by which Divide splits.
    const bool isSound = std::isfinite((bounds.maximum - bounds.minimum).GetLength());
    if (bounds.valid && isSound)
        pieces_.push_back({&object, bounds, &silhouette});
}

void PlanScenery::Sort() {
    if (!pieces_.empty())
        Divide(0, static_cast<uint32_t>(pieces_.size()));
}

void PlanScenery::Divide(uint32_t first, uint32_t end) {
    constexpr uint32_t Most = 8;
    const auto index = static_cast<uint32_t>(nodes_.size());
    const uint32_t count = end - first;
    Extent bounds;
    for (uint32_t i = first; i < end; ++i)
        bounds.Include(pieces_[i].bounds);
    // For a leaf `next` is right already. For others it is set once the parts are there, by index,
    // since growing may move the nodes.
    nodes_.push_back({bounds, first, count <= Most ? count : 0, index + 1});
    if (count <= Most)
        return;
    const Vector3f size = bounds.maximum - bounds.minimum;
    // Split across the longer side, never along z. Comparing minimum plus maximum orders by the
    // centre without halving it.
    const auto side = size.x > size.y ? &Vector3f::x : &Vector3f::y;
    const uint32_t middle = first + count / 2;
    std::nth_element(pieces_.begin() + first, pieces_.begin() + middle, pieces_.begin() + end,
                     [side](const Piece& a, const Piece& b) {
                         return a.bounds.minimum.*side + a.bounds.maximum.*side <
                                b.bounds.minimum.*side + b.bounds.maximum.*side;
                     });
    // With 20 pieces there are two halves of ten and four leaves of five: nodes 0 to 6, where node
    // 1 has `next` 4.
    Divide(first, middle);
    Divide(middle, end);
    nodes_[index].next = static_cast<uint32_t>(nodes_.size());
}

template <typename Visitor>
bool PlanScenery::VisitPiecesBefore(const Extent& box, float depth, Visitor visit) const {
    const auto isBefore = [&](const Extent& body) {
        return body.maximum.z > depth && body.minimum.x <= box.maximum.x && body.maximum.x >= box.minimum.x &&
               body.minimum.y <= box.maximum.y && body.maximum.y >= box.minimum.y;
    };
    for (uint32_t i = 0; i < nodes_.size();) {
        const Node& node = nodes_[i];
        if (!isBefore(node.bounds)) {
            // Its box holds all its pieces, so the whole branch can be left out.
            i = node.next;
            continue;
        }
        for (uint32_t k = node.first; k < node.first + node.count; ++k) {
            if (isBefore(pieces_[k].bounds) && !visit(pieces_[k]))
                return false;
        }
        // Leads to the first part of a node, or from a leaf to whatever follows it.
        ++i;
    }
    return true;
}

float PlanScenery::FindDepth(const Extent& label, const Model::Base::Layer* layer, const Range& range,
                             const ViewState& view) const {
    constexpr int Most = 24;                   // of the places that a silhouette looks at
    constexpr Vector3f Frame{0.01f, 0.01f, 0}; // Its line is wider than the box.
    const Extent box{label.minimum - Frame, label.maximum + Frame, true};
    const Vector3f layerOffset = view.GetLayerOffset(layer);
    float front = range.least; // of all that would cut the label
    float limit = std::numeric_limits<float>::max();
    uint32_t covered = 0;
    const bool isSeen = VisitPiecesBefore(box, range.least, [&](const Piece& piece) {
        const auto& [object, bounds, silhouette] = piece;
        if (view.GetLayerOffset(object->layer.Get()) != layerOffset)
            return true;
        if (!*silhouette)
            *silhouette = std::make_unique<Silhouette>(*object, view);
        const uint32_t places = (*silhouette)->FindCovered(box, bounds);
        // Covered all over, but reaching back to the label's own depth: it doesn't hide the label,
        // it only caps how far forward that may come.
        if (places == Silhouette::Everywhere && bounds.minimum.z <= range.least) {
            limit = std::min(limit, bounds.maximum.z); // It is around the label, as a room is.
            return true;
        }
        // Counts even when no place is covered, since the boxes overlap.
        front = std::max(front, bounds.maximum.z);
        covered |= places;
        return std::popcount(covered) <= Most;
    });
    // More than 24 places are covered, so the label stays back and hidden.
    if (!isSeen)
        return range.least;
    if (front == range.least)
        return std::min(range.wanted, limit);
    // Labels that come forward keep their order, and stay behind the label of what they lie over.
    constexpr float Reach = 20;
    // The gap shrinks as the label moves forward, but more slowly than `front` grows, which keeps
    // the order. With `least` at 0, a front of 5 gives 5 + 24 / 25 = 5.96, and one of 20 gives
    // 20.6.
    return std::min(front + LabelSpace * Reach / (Reach + front - range.least), limit);
}

} // namespace UI::Gx
