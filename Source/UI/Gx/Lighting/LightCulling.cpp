/*
 * Sorts lights into a grid of screen tiles that depth cuts into slices, and writes down for each
 * cell which light indices may reach it. A Cluster narrows the projection of the view to one cell
 * and yields either its planes or a sphere around it. Spheres are tested against the planes, the
 * whole tile first and then its slices; cones are tested against the spheres, the slices first and
 * the tile from what they keep. Each culling call fills one tile, and CompactLightGrid joins the
 * lists of all tiles, so it must come after them.
 */
#include "UI/Gx/Lighting/LightCulling.h"

#include "Core/Types/Composite/Frustum.h"

#include <algorithm>
#include <cmath>

namespace UI::Gx {

using Core::Types::Composite::Cone;
using Core::Types::Composite::Frustum;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::PlaneTest;
using Core::Types::Composite::Sphere;
using Core::Types::Composite::Vector3f;

namespace {

constexpr float Nearest = 0.1f;
constexpr float Ratio = 20000;  ///< of the farthest depth to the nearest
constexpr float Margin = 0.01f; ///< by which neighbours overlap, so that no rounding leaves a gap

/// Without perspective there is no depth to count from: each slice is the whole tile.
bool IsPerspective(const Matrix4f& projection) {
    return projection.m[11] != 0;
}

// Slices grow by a constant factor, thin near the eye and thick far away. Slice 0 begins at 0.1,
// the last one ends at 0.1 * 20000 = 2000, and half the slices end at about 14.1. Fractions of a
// slice work too.
float GetDepth(float slice) {
    return Nearest * std::pow(Ratio, slice / LightGrid::Slices);
}

/// The part of a view between two depths that is seen in one tile.
class Cluster {
public:
    Cluster(const Matrix4f& projection, uint32_t column, uint32_t row, float firstSlice, float lastSlice)
        : matrix_(projection) {
        if (IsPerspective(projection)) {
            const float near = GetDepth(firstSlice) * (1 - Margin);
            const float far = GetDepth(lastSlice) * (1 + Margin);
            // Only the depth range is replaced, so the field of view stays: looking along -z, the
            // near depth lands on 0 and the far one on 1.
            matrix_.m[10] = far / (near - far);
            matrix_.m[14] = near * far / (near - far);
        }
        // The tile becomes the whole picture.
        constexpr float scale = 1 / (1 + Margin);
        // Twice the centre of the tile, counted in tiles from the middle of the picture. With 4
        // columns, column 0 gives -3: its edges at -1 and -0.5 become (-4 + 3) and (-2 + 3), thus
        // -1 and 1, before the scale draws them in to about 0.99 and lets a little of the
        // neighbours in.
        const float x = 2 * static_cast<float>(column) + 1 - LightGrid::Columns;
        const float y = 2 * static_cast<float>(row) + 1 - LightGrid::Rows;
        Matrix4f zoom = Matrix4f::CreateTranslation(-x * scale, -y * scale, 0);
        zoom.m[0] = LightGrid::Columns * scale;
        zoom.m[5] = LightGrid::Rows * scale;
        matrix_.Multiply(zoom);
    }

    Frustum GetFrustum() const { return Frustum::FromMatrix(matrix_); }

    Sphere GetBounds() const {
        Matrix4f toView = matrix_;
        toView.Invert();
        std::array<Vector3f, 8> corners;
        Sphere sphere;
        // The bits of i choose the corner. Depth runs from 0 to 1, unlike x and y, which run from
        // -1 to 1.
        for (uint32_t i = 0; i < corners.size(); ++i) {
            corners[i] =
                toView.ProjectPoint({i & 1 ? 1.0f : -1.0f, i & 2 ? 1.0f : -1.0f, i & 4 ? 1.0f : 0.0f});
            sphere.centre += corners[i] * 0.125f;
        }
        // The centre is the mean of the corners and must be complete before any distance is taken.
        // The sphere holds all corners, though a smaller one might do.
        for (const Vector3f& corner : corners)
            sphere.radius = std::max(sphere.radius, (corner - sphere.centre).GetLength());
        return sphere;
    }

private:
    Matrix4f matrix_;
};

} // namespace

void CullSpheresForTile(LightGrid& grid, std::span<const Sphere> lights, const Matrix4f& projection,
                        uint32_t column, uint32_t row) {
    LightGrid::Tile& tile = grid.tiles[row][column];
    const auto touches = [&](const Frustum& frustum, uint32_t light) {
        return TestSphereAgainstPlanes(frustum.planes, lights[light].centre, lights[light].radius) !=
               PlaneTest::Outside;
    };
    // One test against the full depth spares the slices all lights that miss the tile.
    const Frustum whole = Cluster(projection, column, row, 0, LightGrid::Slices).GetFrustum();
    tile.all.count = 0;
    for (uint32_t light = 0; light < lights.size(); ++light) {
        if (touches(whole, light))
            tile.all.Add(light);
    }
    for (uint32_t slice = 0; slice < LightGrid::Slices; ++slice) {
        LightGrid::List& list = tile.slices[slice];
        // Cleared before the early exit, or an empty tile would keep the lights of the call
        // before.
        list.count = 0;
        if (tile.all.count == 0)
            continue;
        const auto first = static_cast<float>(slice);
        const Frustum frustum = Cluster(projection, column, row, first, first + 1).GetFrustum();
        for (uint32_t i = 0; i < tile.all.count; ++i) {
            if (touches(frustum, tile.all.lights[i]))
                list.Add(tile.all.lights[i]);
        }
    }
}

/// Spheres stand for the clusters. That of a whole tile would touch every lamp, so the tile only keeps what
/// one of its slices keeps, and four small spheres sort out what one large sphere touches beside its slice.
void CullConesForTile(LightGrid& grid, std::span<const Cone> lights, const Matrix4f& projection,
                      uint32_t column, uint32_t row) {
    LightGrid::Tile& tile = grid.tiles[row][column];
    // Indexed by light, so there may be no more than MaximumLights cones.
    std::array<bool, LightGrid::MaximumLights> isInTile{};
    for (uint32_t slice = 0; slice < LightGrid::Slices; ++slice) {
        const auto first = static_cast<float>(slice);
        const Sphere whole = Cluster(projection, column, row, first, first + 1).GetBounds();
        std::array<Sphere, 4> quarters;
        for (uint32_t i = 0; i < quarters.size(); ++i) {
            // Quarters are equal steps of the slice number, not of distance, so each spans the
            // same ratio of depths.
            const float begin = first + 0.25f * static_cast<float>(i);
            quarters[i] = Cluster(projection, column, row, begin, begin + 0.25f).GetBounds();
        }
        LightGrid::List& list = tile.slices[slice];
        list.count = 0;
        for (uint32_t light = 0; light < lights.size(); ++light) {
            const auto touches = [&](const Sphere& sphere) {
                return lights[light].IntersectsSphere(sphere.centre, sphere.radius);
            };
            if (!touches(whole) || std::none_of(quarters.begin(), quarters.end(), touches))
                continue;
            list.Add(light);
            isInTile[light] = true;
        }
    }
    tile.all.count = 0;
    // Going by light rather than by slice enters each light once, in rising order, however many
    // slices it touches.
    for (uint32_t light = 0; light < lights.size(); ++light) {
        if (isInTile[light])
            tile.all.Add(light);
    }
}

// Ranges lie slice by slice, then by row and column, and the lists of whole tiles follow after the
// last slice. A cell is found at (slice * Rows + row) * Columns + column. Each range is an offset
// and a count: lists of 2, 0 and 3 lights give {0, 2}, {2, 0} and {2, 3}.
void CompactLightGrid(const LightGrid& grid, CompactedLightGrid& result) {
    result.lights.clear();
    size_t index = 0;
    const auto add = [&](const LightGrid::List& list) {
        result.ranges[index++] = {static_cast<uint32_t>(result.lights.size()), list.count};
        result.lights.insert(result.lights.end(), list.lights.begin(), list.lights.begin() + list.count);
    };
    for (uint32_t slice = 0; slice < LightGrid::Slices; ++slice) {
        for (const auto& row : grid.tiles) {
            for (const LightGrid::Tile& tile : row)
                add(tile.slices[slice]);
        }
    }
    for (const auto& row : grid.tiles) {
        for (const LightGrid::Tile& tile : row)
            add(tile.all);
    }
}

} // namespace UI::Gx
