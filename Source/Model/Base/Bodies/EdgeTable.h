#pragma once

#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Composite/Vector3f.h"

#include <cstdint>
#include <vector>

namespace Model::Base {

/// The edges of a mesh, each once, with the faces that share it. Two edges are the same when their ends are
/// within a millimetre, in either direction.
///
/// Equal edges have equal middles. So each edge stands in a grid of cells under its middle, whatever plane
/// the mesh lies in and however many edges meet in one point.
class EdgeTable {
public:
    static constexpr uint32_t None = 0xFFFFFFFF;

    struct Edge {
        uint32_t start; ///< Corners.
        uint32_t end;
        uint32_t faces[2] = {None, None}; ///< The first two.
        uint32_t faceCount = 0;
        uint32_t next; ///< In the same bucket.
    };

    explicit EdgeTable(
        const Core::Types::Collections::ValBuffer<Core::Types::Composite::Vector3f>& positions);

    /// Returns the index of the edge. Of several that match, the oldest counts.
    uint32_t Add(uint32_t start, uint32_t end, uint32_t face);

    const Edge& operator[](uint32_t index) const { return edges_[index]; }
    uint32_t GetCount() const { return static_cast<uint32_t>(edges_.size()); }

private:
    struct Middle {
        double x, y, z;
    };

    uint32_t Find(uint32_t start, uint32_t end, const Middle& middle) const;
    uint32_t FindInBucket(uint32_t bucket, uint32_t start, uint32_t end) const;
    bool IsSame(const Edge& edge, uint32_t start, uint32_t end) const;
    uint32_t GetBucket(double x, double y, double z) const;

    const Core::Types::Collections::ValBuffer<Core::Types::Composite::Vector3f>& positions_;
    std::vector<Edge> edges_;
    std::vector<uint32_t> buckets_; ///< The latest edge of each; the count is a power of 2.
};

} // namespace Model::Base
