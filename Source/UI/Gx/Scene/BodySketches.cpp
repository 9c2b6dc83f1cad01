#include "UI/Gx/Scene/BodySketches.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <utility>

#include <meshoptimizer.h>

namespace UI::Gx {

using Vector3f = Core::Types::Composite::Vector3f;

namespace {

/// As long as twice the triangle's area.
Vector3f GetDirection(std::span<const BodyVertex> vertices, std::span<const uint32_t> triangle) {
    const Vector3f& corner = vertices[triangle[0]].position;
    return (vertices[triangle[1]].position - corner).Cross(vertices[triangle[2]].position - corner);
}

float GetArea(std::span<const BodyVertex> vertices, std::span<const uint32_t> indices) {
    float area = 0;
    for (size_t i = 0; i < indices.size(); i += 3)
        area += GetDirection(vertices, indices.subspan(i, 3)).GetLength() / 2;
    return area;
}

/// Of a body with thin walls, how thick they are. For an open surface it says nothing.
float GetThickness(std::span<const BodyVertex> vertices, std::span<const uint32_t> indices) {
    const Vector3f& middle = vertices[indices[0]].position;
    float volume = 0;
    for (size_t i = 0; i < indices.size(); i += 3)
        volume +=
            GetDirection(vertices, indices.subspan(i, 3)).Dot(vertices[indices[i]].position - middle) / 6;
    return 2 * std::abs(volume) / GetArea(vertices, indices);
}

/// There are two ways to leave out triangles. The careful one keeps surfaces closed. The other also joins
/// small parts, and counts where it deviates less, unless it would push the two sides of a wall through each
/// other. Empty when both spoil the mesh.
BodySketch MakeSketch(std::span<const BodyVertex> vertices, std::span<const uint32_t> finer) {
    constexpr float MostDeviation = 0.2f; // by the size of the mesh
    constexpr float LeastArea = 0.8f;     // When much of it has gone, thin parts have vanished.
    constexpr float MostOfThickness = 0.75f;
    constexpr size_t MostForCare = 3 * 100'000; // It would take seconds.
    constexpr size_t Stride = sizeof(BodyVertex);
    const float* const positions = &vertices[0].position.x;
    const size_t target = finer.size() / 12 * 3;
    const float leastArea = LeastArea * GetArea(vertices, finer);
    const float scale = meshopt_simplifyScale(positions, vertices.size(), Stride);
    BodySketch best;
    const auto replace = [&](float mostDeviation, auto simplify) {
        BodySketch sketch{std::vector<uint32_t>(finer.size())};
        sketch.indices.resize(simplify(sketch.indices.data(), &sketch.deviation));
        if (sketch.indices.size() <= finer.size() / 2 && sketch.deviation < mostDeviation &&
            GetArea(vertices, sketch.indices) >= leastArea)
            best = std::move(sketch);
    };
    if (finer.size() <= MostForCare)
        replace(MostDeviation, [&](uint32_t* indices, float* deviation) {
            return meshopt_simplify(indices, finer.data(), finer.size(), positions, vertices.size(), Stride,
                                    target, MostDeviation, 0, deviation);
        });
    const float limit =
        best.indices.empty()
            ? MostDeviation
            : std::min(best.deviation, MostOfThickness * GetThickness(vertices, finer) / scale);
    replace(limit, [&](uint32_t* indices, float* deviation) {
        return meshopt_simplifySloppy(indices, finer.data(), finer.size(), positions, vertices.size(), Stride,
                                      target, MostDeviation, deviation);
    });
    best.deviation *= scale;
    return best;
}

/// At an edge, vertices of several faces stand in the same place. The simplifier takes any of them; this
/// takes the one whose normal is that of the triangle.
class NormalMender {
public:
    NormalMender(std::span<const BodyVertex> vertices, std::span<const uint32_t> mesh)
        : vertices_(vertices), order_(vertices.size()) {
        std::iota(order_.begin(), order_.end(), 0);
        std::ranges::sort(order_, {}, [this](uint32_t i) { return GetPlace(i); });
        float sum = 0;
        for (size_t i = 0; i < mesh.size(); i += 3)
            sum += GetDirection(vertices, mesh.subspan(i, 3)).Dot(vertices[mesh[i]].normal);
        isInsideOut_ = sum < 0;
    }

    void Mend(std::span<uint32_t> triangle) const {
        const Vector3f normal = GetDirection(vertices_, triangle) * (isInsideOut_ ? -1.0f : 1.0f);
        for (uint32_t& index : triangle)
            index = *std::ranges::max_element(
                std::ranges::equal_range(order_, GetPlace(index), {},
                                         [this](uint32_t i) { return GetPlace(i); }),
                {}, [&](uint32_t i) { return vertices_[i].normal.Dot(normal); });
    }

private:
    std::array<float, 3> GetPlace(uint32_t i) const {
        const auto& [x, y, z] = vertices_[i].position;
        return {x, y, z};
    }

    const std::span<const BodyVertex> vertices_;
    std::vector<uint32_t> order_; ///< those in the same place stand together
    bool isInsideOut_;            ///< Its triangles run the other way round.
};

} // namespace

std::vector<BodySketch> MakeBodySketches(std::span<const BodyVertex> vertices,
                                         std::span<const uint32_t> indices) {
    constexpr size_t LeastIndices = 3 * 100; // Fewer triangles cost next to nothing.
    std::vector<BodySketch> sketches;
    if (indices.size() < LeastIndices)
        return sketches;
    const NormalMender mender(vertices, indices);
    while (indices.size() >= LeastIndices) {
        BodySketch sketch = MakeSketch(vertices, indices);
        if (sketch.indices.empty())
            break;
        for (size_t i = 0; i < sketch.indices.size(); i += 3)
            mender.Mend(std::span(sketch.indices).subspan(i, 3));
        meshopt_optimizeVertexCache(sketch.indices.data(), sketch.indices.data(), sketch.indices.size(),
                                    vertices.size());
        if (!sketches.empty())
            sketch.deviation += sketches.back().deviation;
        sketches.push_back(std::move(sketch));
        indices = sketches.back().indices;
    }
    return sketches;
}

} // namespace UI::Gx
