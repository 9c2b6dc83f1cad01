#include "UI/Gx/Scene/SmoothEdges.h"

#include "Core/Concurrency/WorkerPool.h"

#include <algorithm>

#include <meshoptimizer.h>

namespace UI::Gx {

using Model::Base::BodyModel;
using Vector3f = BodyModel::Vector3f;

namespace {

/// One side of an edge, as its face has it.
struct Side {
    uint64_t ends; ///< the places of both, the smaller number first
    uint32_t corner;
    bool isForward; ///< from the smaller number to the other one
};

/// Corners in the same place have the same number.
std::vector<uint32_t> NumberPlaces(const BodyModel& mesh) {
    std::vector<Vector3f> places(mesh.positions.begin(), mesh.positions.end());
    for (Vector3f& place : places)
        place += {}; // Bytes are compared, and -0 is 0.
    std::vector<uint32_t> numbers(places.size());
    meshopt_generateVertexRemap(numbers.data(), nullptr, numbers.size(), places.data(), places.size(),
                                sizeof(Vector3f));
    return numbers;
}

std::vector<Side> CollectSides(const BodyModel& mesh) {
    const std::vector<uint32_t> places = NumberPlaces(mesh);
    std::vector<Side> sides;
    sides.reserve(places.size());
    for (uint32_t first = 0; first < places.size(); first += 3) {
        const uint32_t a = places[first];
        const uint32_t b = places[first + 1];
        const uint32_t c = places[first + 2];
        if (a == b || b == c || c == a) // At a pole, say. Its neighbours share the edge that is left of it.
            continue;
        const auto add = [&](uint32_t start, uint32_t end, uint32_t corner) {
            const auto [low, high] = std::minmax(start, end);
            sides.push_back({uint64_t{low} << 32 | high, corner, start < end});
        };
        add(a, b, first);
        add(b, c, first + 1);
        add(c, a, first + 2);
    }
    std::ranges::sort(sides, {}, &Side::ends);
    return sides;
}

Vector3f GetNormal(const BodyModel& mesh, uint32_t face) {
    const Vector3f* const corners = &mesh.positions[3 * face];
    return (corners[1] - corners[0]).Cross(corners[2] - corners[0]).GetNormalized();
}

/// The eye sees both or neither.
bool AreCoplanar(const BodyModel& mesh, uint32_t face, uint32_t other) {
    constexpr float LeastAngle = 1e-4f;
    const Vector3f normal = GetNormal(mesh, face);
    const Vector3f otherNormal = GetNormal(mesh, other);
    return normal.Dot(otherNormal) > 0 && normal.Cross(otherNormal).GetLength() < LeastAngle;
}

std::vector<SmoothEdge> FindSmoothEdges(const BodyModel& mesh) {
    std::vector<SmoothEdge> edges;
    const std::vector<Side> sides = CollectSides(mesh);
    for (auto first = sides.begin(); first != sides.end();) {
        const auto end =
            std::find_if(first, sides.end(), [first](const Side& s) { return s.ends != first->ends; });
        const Side& side = *first;
        const bool isPair = end - first == 2;
        first = end;
        if (!isPair)
            continue;
        const Side& other = end[-1];
        if (side.isForward != other.isForward && // else one of the faces is turned inside out.
            !mesh.edgeFlags[side.corner] && !mesh.edgeFlags[other.corner] &&
            !AreCoplanar(mesh, side.corner / 3, other.corner / 3))
            edges.push_back({side.corner, other.corner / 3});
    }
    // Neighbours in the mesh are neighbours in memory.
    std::ranges::sort(edges, {}, &SmoothEdge::corner);
    edges.shrink_to_fit();
    return edges;
}

} // namespace

void SmoothEdges::Find() {
    std::call_once(search_, [this] {
        edges_ = FindSmoothEdges(*mesh_);
        areFound_ = true;
    });
}

void SmoothEdges::FindSoon() {
    if (!isWorkerAsked_.exchange(true))
        Core::Concurrency::PostJob(nullptr, [self = Core::Types::Ref(this)] { self->Find(); });
}

} // namespace UI::Gx
