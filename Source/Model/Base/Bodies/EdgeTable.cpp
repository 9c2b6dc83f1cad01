#include "Model/Base/Bodies/EdgeTable.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace Model::Base {

using Core::Types::Composite::Vector3f;

namespace {

/// Larger than the tolerance, so that few edges lie near a border and have to be looked for in two cells.
constexpr double CellSize = 0.008;
/// The middles of equal edges are less than 0.001 apart. The rest covers the rounding.
constexpr double Tolerance = 0.00101;

/// The cells of the two ends of a small range around the coordinate; mostly they are one.
struct Cells {
    explicit Cells(double coordinate)
        : first(std::floor((coordinate - Tolerance) / CellSize)),
          last(std::floor((coordinate + Tolerance) / CellSize)) {}

    double first;
    double last;
};

uint64_t Mix(uint64_t hash, double cell) {
    hash = (hash ^ std::bit_cast<uint64_t>(cell + 0.0)) * 0x9E3779B97F4A7C15; // -0 becomes 0.
    return hash ^ hash >> 32;
}

} // namespace

EdgeTable::EdgeTable(const Core::Types::Collections::ValBuffer<Vector3f>& positions)
    : positions_(positions), buckets_(std::bit_ceil(positions.GetCount() / 2 + 16), None) {
    edges_.reserve(positions.GetCount() / 2);
}

uint32_t EdgeTable::Add(uint32_t start, uint32_t end, uint32_t face) {
    const Vector3f& a = positions_[start];
    const Vector3f& b = positions_[end];
    const Middle middle{(double{a.x} + b.x) / 2, (double{a.y} + b.y) / 2, (double{a.z} + b.z) / 2};
    // What is no number equals nothing; it must not fill one bucket either.
    const bool isFinite = std::isfinite(middle.x + middle.y + middle.z);
    uint32_t index = isFinite ? Find(start, end, middle) : None;
    if (index == None) {
        index = GetCount();
        edges_.push_back({.start = start, .end = end, .next = None});
        if (isFinite) {
            const auto getCell = [](double coordinate) { return std::floor(coordinate / CellSize); };
            uint32_t& bucket = buckets_[GetBucket(getCell(middle.x), getCell(middle.y), getCell(middle.z))];
            edges_.back().next = bucket;
            bucket = index;
        }
    }
    Edge& edge = edges_[index];
    if (edge.faceCount < 2)
        edge.faces[edge.faceCount] = face;
    ++edge.faceCount;
    return index;
}

uint32_t EdgeTable::Find(uint32_t start, uint32_t end, const Middle& middle) const {
    const Cells x(middle.x);
    const Cells y(middle.y);
    const Cells z(middle.z);
    uint32_t found = None;
    for (double i = x.first;; i = x.last) {
        for (double j = y.first;; j = y.last) {
            for (double k = z.first;; k = z.last) {
                found = std::min(found, FindInBucket(GetBucket(i, j, k), start, end));
                if (k == z.last)
                    break;
            }
            if (j == y.last)
                break;
        }
        if (i == x.last)
            break;
    }
    return found;
}

uint32_t EdgeTable::FindInBucket(uint32_t bucket, uint32_t start, uint32_t end) const {
    uint32_t found = None;
    for (uint32_t index = buckets_[bucket]; index != None; index = edges_[index].next)
        if (IsSame(edges_[index], start, end))
            found = index; // Older ones follow.
    return found;
}

bool EdgeTable::IsSame(const Edge& edge, uint32_t start, uint32_t end) const {
    const auto isSame = [this](uint32_t a, uint32_t b) {
        return positions_[a].CompareApproximately(positions_[b]) == 0;
    };
    return (isSame(edge.start, start) && isSame(edge.end, end)) ||
           (isSame(edge.start, end) && isSame(edge.end, start));
}

uint32_t EdgeTable::GetBucket(double x, double y, double z) const {
    return static_cast<uint32_t>(Mix(Mix(Mix(0, x), y), z)) & (static_cast<uint32_t>(buckets_.size()) - 1);
}

} // namespace Model::Base
