/*
 * Finds the lights that reach each tile and depth slice of a view. Spheres are tested against
 * frustums made for the tile, cones against bounding spheres prepared in LightTileBounds, which
 * can be reused while the view stays the same. Both ways fill only their own tile of a LightGrid,
 * so tiles can be worked on in parallel. When all tiles are done, CompactLightGrid joins their
 * lists into one array with ranges.
 */
#include "UI/Gx/Device/LightCulling.h"

#include "Core/Types/Composite/Frustum.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace UI::Gx {

using Core::Types::Composite::Cone;
using Core::Types::Composite::Frustum;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::PlaneTest;
using Core::Types::Composite::Sphere;
using Core::Types::Composite::SphereBlock;
using Core::Types::Composite::Vector3f;

namespace {

constexpr float Nearest = 0.1f;
constexpr float Ratio = 20000;  ///< of the farthest depth to the nearest
constexpr float Margin = 0.01f; ///< by which neighbours overlap, so that no rounding leaves a gap

/// What is seen in one tile, in coordinates of the picture from -1 to 1.
struct Area {
    float left, right, bottom, top;
};

// Each edge is pushed out by 1% of half a tile. Column 0 of 16 spans -1.000625 to -0.874375, and
// column 1 starts at -0.875625, so the two overlap around the exact edge at -0.875.
Area GetArea(uint32_t column, uint32_t row) {
    const auto getEdge = [](uint32_t index, uint32_t count, float side) {
        return (2 * static_cast<float>(index) + 1 + side * (1 + Margin)) / static_cast<float>(count) - 1;
    };
    return {getEdge(column, LightGrid::Columns, -1), getEdge(column, LightGrid::Columns, 1),
            getEdge(row, LightGrid::Rows, -1), getEdge(row, LightGrid::Rows, 1)};
}

struct Depths {
    float near, far;
};

/// Slices are cut into four quarters.
Depths GetDepths(uint32_t firstQuarter, uint32_t quarters) {
    // The 97 borders of 96 quarters grow by a constant factor from 0.1 to 2000, about 1.11 for a
    // quarter and 1.51 for a slice. Slice 0 thus ends near 0.151. Built once, at the first call.
    static const auto depths = [] {
        std::array<float, 4 * LightGrid::Slices + 1> values;
        for (uint32_t i = 0; i < values.size(); ++i)
            values[i] = Nearest * std::pow(Ratio, static_cast<float>(i) / (4 * LightGrid::Slices));
        return values;
    }();
    return {depths[firstQuarter] * (1 - Margin), depths[firstQuarter + quarters] * (1 + Margin)};
}

/// Without perspective there is no depth to count from: each slice is the whole tile.
bool IsPerspective(const Matrix4f& projection) {
    return projection.m[11] != 0;
}

// The projection is a copy, so its depth range can be replaced by that of the slice.
Frustum GetFrustum(const Matrix4f& view, Matrix4f projection, const Area& area, const Depths& depths) {
    if (IsPerspective(projection)) {
        // These two terms map the near depth to 0 and the far depth to 1, for a view along
        // negative z.
        projection.m[10] = depths.far / (depths.near - depths.far);
        projection.m[14] = depths.near * depths.far / (depths.near - depths.far);
    }
    // The tile becomes the whole picture.
    const float width = area.right - area.left;
    const float height = area.top - area.bottom;
    // Works on coordinates after the projection: the translation is multiplied by w and so
    // survives the perspective division. A tile from 0 to 0.125 gets the scale 16 and the shift
    // -1, which puts its edges at -1 and 1.
    Matrix4f zoom =
        Matrix4f::CreateTranslation(-(area.left + area.right) / width, -(area.bottom + area.top) / height, 0);
    zoom.m[0] = 2 / width;
    zoom.m[5] = 2 / height;
    return Frustum::FromMatrix(view * projection * zoom);
}

/// Around a part of a view with perspective, in the world.
Sphere GetBounds(const Matrix4f& toWorld, const Matrix4f& projection, const Area& area,
                 const Depths& depths) {
    // Undoes the projection for the eight corners. Bits 0, 1 and 2 of the index choose the side,
    // the height and the depth. Their mean is the centre, and the farthest corner gives the
    // radius, so the sphere holds the whole part.
    std::array<Vector3f, 8> corners;
    Sphere sphere;
    for (uint32_t i = 0; i < corners.size(); ++i) {
        const float depth = i & 4 ? depths.far : depths.near;
        corners[i] = toWorld.TransformPoint(
            {((i & 1 ? area.left : area.right) + projection.m[8]) / projection.m[0] * depth,
             ((i & 2 ? area.bottom : area.top) + projection.m[9]) / projection.m[5] * depth, -depth});
        sphere.centre += corners[i] * 0.125f;
    }
    float square = 0;
    for (const Vector3f& corner : corners)
        square = std::max(square, (corner - sphere.centre).Dot(corner - sphere.centre));
    sphere.radius = std::sqrt(square);
    return sphere;
}

} // namespace

// Tests every light against the whole tile first, and then only those that passed against each
// slice. The lists hold at most 128 lights and Add doesn't check, so no more may be passed in.
void CullSpheresForTile(LightGrid& grid, std::span<const Sphere> lights, const Matrix4f& view,
                        const Matrix4f& projection, uint32_t column, uint32_t row) {
    LightGrid::Tile& tile = grid.tiles[row][column];
    const auto touches = [&](const Frustum& frustum, uint32_t light) {
        return TestSphereAgainstPlanes(frustum.planes, lights[light].centre, lights[light].radius) !=
               PlaneTest::Outside;
    };
    const Area area = GetArea(column, row);
    const Frustum whole = GetFrustum(view, projection, area, GetDepths(0, 4 * LightGrid::Slices));
    tile.all.count = 0;
    for (uint32_t light = 0; light < lights.size(); ++light) {
        if (touches(whole, light))
            tile.all.Add(light);
    }
    for (uint32_t slice = 0; slice < LightGrid::Slices; ++slice) {
        LightGrid::List& list = tile.slices[slice];
        list.count = 0;
        // The count is already 0 here, so skipping leaves an empty list and not one from an
        // earlier view.
        if (tile.all.count == 0)
            continue;
        const Frustum frustum = GetFrustum(view, projection, area, GetDepths(4 * slice, 4));
        for (uint32_t i = 0; i < tile.all.count; ++i) {
            if (touches(frustum, tile.all.lights[i]))
                list.Add(tile.all.lights[i]);
        }
    }
}

LightTileBounds::LightTileBounds(const Matrix4f& view, const Matrix4f& projection, uint32_t column,
                                 uint32_t row)
    : areKnown(IsPerspective(projection)) {
    if (!areKnown)
        return;
    Matrix4f toWorld = view;
    toWorld.Invert();
    const Area area = GetArea(column, row);
    // Splits a running index into block and place in the block. Quarter q of slice s has the index
    // 4 * s + q, an order that FindSlices relies on.
    const auto set = [&](auto& blocks, uint32_t index, const Depths& depths) {
        blocks[index / Block::Size].Set(index % Block::Size, GetBounds(toWorld, projection, area, depths));
    };
    for (uint32_t slice = 0; slice < LightGrid::Slices; ++slice) {
        set(slices, slice, GetDepths(4 * slice, 4));
        for (uint32_t quarter = 4 * slice; quarter < 4 * slice + 4; ++quarter)
            set(quarters, quarter, GetDepths(quarter, 1));
    }
}

namespace {

/// A bit for each slice that the light reaches. Spheres stand for the slices, and four small spheres sort out
/// what one large sphere touches beside its slice.
uint32_t FindSlices(const LightTileBounds& bounds, const Cone& light) {
    constexpr uint32_t AllSlices = (1u << LightGrid::Slices) - 1;
    constexpr uint32_t SlicesInBlock = SphereBlock::Size / 4; ///< of quarters
    if (!bounds.areKnown)
        return AllSlices;
    uint32_t slices = 0;
    // Each block answers with one bit per sphere, and the shift puts it at the number of the
    // slice.
    for (uint32_t i = 0; i < bounds.slices.size(); ++i)
        slices |= bounds.slices[i].FindTouching(light) << SphereBlock::Size * i;
    // Goes through the pairs of slices that share a block of quarters, and only those where a
    // large sphere was touched. If slice 2 is set, block 1 is tested, which holds the quarters of
    // slices 2 and 3.
    for (uint32_t rest = slices; rest != 0;) {
        const uint32_t block = static_cast<uint32_t>(std::countr_zero(rest)) / SlicesInBlock;
        const uint32_t quarters = bounds.quarters[block].FindTouching(light);
        // The low four bits belong to the even slice, the high four to the odd one. With quarters
        // 0x30 only the odd slice is touched.
        const uint32_t touched = (quarters & 0x0F ? 1u : 0) | (quarters & 0xF0 ? 2u : 0);
        const uint32_t tested = 3u << SlicesInBlock * block;
        // Keeps the bits of other pairs and combines this pair by AND, so a small sphere can
        // remove a slice but not add one.
        slices &= ~tested | touched << SlicesInBlock * block;
        // Clears both slices of the pair, so no block is tested twice and the loop ends.
        rest &= ~tested;
    }
    return slices;
}

} // namespace

/// A sphere around a whole tile would touch every lamp, so the tile only keeps what one of its slices keeps.
void CullConesForTile(LightGrid& grid, std::span<const Cone> lights, const LightTileBounds& bounds,
                      uint32_t column, uint32_t row) {
    LightGrid::Tile& tile = grid.tiles[row][column];
    for (LightGrid::List& list : tile.slices)
        list.count = 0;
    tile.all.count = 0;
    for (uint32_t light = 0; light < lights.size(); ++light) {
        const uint32_t slices = FindSlices(bounds, lights[light]);
        // Removing the lowest set bit each time visits just the slices that were found. Lights
        // come in ascending order, so the lists stay sorted.
        for (uint32_t rest = slices; rest != 0; rest &= rest - 1)
            tile.slices[static_cast<size_t>(std::countr_zero(rest))].Add(light);
        if (slices != 0)
            tile.all.Add(light);
    }
}

// The order of the loops fixes the index of a range: slice * 128 + row * 16 + column. Slice 5 of
// the tile in column 3 and row 2 is at 675, and the lists of whole tiles start at 3072.
void CompactLightGrid(const LightGrid& grid, CompactedLightGrid& result) {
    result.lights.clear();
    size_t index = 0;
    const auto add = [&](const LightGrid::List& list) {
        // Taken before the insertion, so the current size is where this list begins. An empty list
        // still gets a range, with count 0.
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
