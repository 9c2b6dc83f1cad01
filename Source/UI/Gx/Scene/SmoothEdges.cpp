#include "UI/Gx/Scene/SmoothEdges.h"

#include "Core/Concurrency/WorkerPool.h"

#include <algorithm>
#include <cmath>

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

/// Where two faces meet. On each, the edge goes from this corner to the face's next one.
struct Edge {
    uint32_t corner;
    uint32_t otherCorner;
};

/// Corners in the same place have the same number. In round bodies, the last ones may miss the first by a few
/// bits.
std::vector<uint32_t> NumberPlaces(const BodyModel& mesh) {
    constexpr float StepsPerRadius = 32768;
    const float radius = mesh.boundingSphere.radius;
    const float steps = radius > 0 ? StepsPerRadius / radius : 1;
    std::vector<Vector3f> places(mesh.positions.begin(), mesh.positions.end());
    for (Vector3f& place : places) // Bytes are compared, and -0 is 0.
        place =
            Vector3f{std::round(place.x * steps), std::round(place.y * steps), std::round(place.z * steps)} +
            Vector3f();
    std::vector<uint32_t> numbers(places.size());
    meshopt_generateVertexRemap(numbers.data(), nullptr, numbers.size(), places.data(), places.size(),
                                sizeof(Vector3f));
    return numbers;
}

/// At a pole, say, there are faces without. Their neighbours share the edge that is left of them.
bool HasArea(const std::vector<uint32_t>& places, uint32_t face) {
    const uint32_t* const corners = &places[3 * face];
    return corners[0] != corners[1] && corners[1] != corners[2] && corners[2] != corners[0];
}

uint32_t GetNextCorner(uint32_t corner) {
    return corner % 3 == 2 ? corner - 2 : corner + 1;
}

std::vector<Side> CollectSides(const std::vector<uint32_t>& places) {
    std::vector<Side> sides;
    sides.reserve(places.size());
    for (uint32_t corner = 0; corner < places.size(); ++corner) {
        if (!HasArea(places, corner / 3))
            continue;
        const uint32_t start = places[corner];
        const uint32_t end = places[GetNextCorner(corner)];
        const auto [low, high] = std::minmax(start, end);
        sides.push_back({uint64_t{low} << 32 | high, corner, start < end});
    }
    std::ranges::sort(sides, {}, &Side::ends);
    return sides;
}

Vector3f GetNormal(const BodyModel& mesh, uint32_t face) {
    const Vector3f* const corners = &mesh.positions[3 * face];
    return (corners[1] - corners[0]).Cross(corners[2] - corners[0]).GetNormalized();
}

/// The eye sees both or neither.
bool AreCoplanar(const Vector3f& normal, const Vector3f& otherNormal) {
    constexpr float LeastAngle = 1e-4f;
    return normal.Dot(otherNormal) > 0 && normal.Cross(otherNormal).GetLength() < LeastAngle;
}

/// Whether light sees a curve there, and no fold: at both ends, the surface is tilted out of the face.
bool IsTilted(const BodyModel& mesh, uint32_t corner, const Vector3f& faceNormal) {
    constexpr float LeastAngle = 0.002f;
    const auto isTilted = [&](const Vector3f& normal) {
        return normal.Cross(faceNormal).GetLength() > LeastAngle * normal.GetLength();
    };
    return isTilted(mesh.normals[corner]) && isTilted(mesh.normals[GetNextCorner(corner)]);
}

/// The edges that stand for a curve: they have no outline, whatever their marks say. Some who build meshes
/// mark each edge, and a pipe would be black. But who has left out any has chosen, as for the folds of a
/// curtain.
std::vector<Edge> FindRoundEdges(const BodyModel& mesh, const std::vector<uint32_t>& places) {
    // A column with eight sides has edges. The braces of a truss have as many, and are pipes.
    const float leastCosine = mesh.chordSegments.IsEmpty() ? 0.75f : 0.7f;
    std::vector<Edge> unmarked;
    std::vector<Edge> marked;
    const std::vector<Side> sides = CollectSides(places);
    for (auto first = sides.begin(); first != sides.end();) {
        const auto end =
            std::find_if(first, sides.end(), [first](const Side& s) { return s.ends != first->ends; });
        const Side& side = *first;
        const bool isPair = end - first == 2;
        first = end;
        if (!isPair)
            continue;
        const Side& other = end[-1];
        const Vector3f normal = GetNormal(mesh, side.corner / 3);
        const Vector3f otherNormal = GetNormal(mesh, other.corner / 3);
        if (side.isForward == other.isForward || // One of the faces is turned inside out.
            AreCoplanar(normal, otherNormal))
            continue;
        if (!mesh.edgeFlags[side.corner] && !mesh.edgeFlags[other.corner])
            unmarked.push_back({side.corner, other.corner});
        else if (normal.Dot(otherNormal) > leastCosine && IsTilted(mesh, side.corner, normal) &&
                 IsTilted(mesh, other.corner, otherNormal))
            marked.push_back({side.corner, other.corner});
    }
    return unmarked.empty() ? marked : unmarked;
}

std::vector<SmoothEdge> FindSmoothEdges(const BodyModel& mesh) {
    std::vector<SmoothEdge> edges;
    for (const auto& [corner, otherCorner] : FindRoundEdges(mesh, NumberPlaces(mesh)))
        edges.push_back({corner, otherCorner / 3});
    // Neighbours in the mesh are neighbours in memory.
    std::ranges::sort(edges, {}, &SmoothEdge::corner);
    edges.shrink_to_fit();
    return edges;
}

} // namespace

std::vector<std::pair<uint32_t, uint32_t>> FindOutlines(const BodyModel& mesh) {
    std::vector<std::pair<uint32_t, uint32_t>> outlines;
    if (mesh.edgeIndices.IsEmpty())
        return outlines;
    const std::vector<uint32_t> places = NumberPlaces(mesh);
    std::vector<bool> isRound(places.size());
    for (const auto& [corner, otherCorner] : FindRoundEdges(mesh, places))
        isRound[corner] = isRound[otherCorner] = true;
    for (uint32_t i = 0; i < mesh.edgeIndices.GetCount(); i += 2) {
        const uint32_t corner = mesh.edgeIndices[i];
        if (!isRound[corner] && HasArea(places, corner / 3))
            outlines.emplace_back(corner, mesh.edgeIndices[i + 1]);
    }
    return outlines;
}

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
