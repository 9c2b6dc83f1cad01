#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/SphereBlock.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

/// Which lights reach which part of a picture. It has 16 x 8 tiles, counted from the lower left corner, and
/// each of them 24 slices, which get deeper with the distance. LightClusters.glsl finds the part of a pixel.
namespace UI::Gx {

struct LightGrid {
    static constexpr uint32_t Columns = 16;
    static constexpr uint32_t Rows = 8;
    static constexpr uint32_t Slices = 24;
    static constexpr uint32_t MaximumLights = 128;

    /// Lights by their index, in ascending order.
    struct List {
        uint32_t count = 0;
        std::array<uint8_t, MaximumLights> lights;

        void Add(uint32_t light) { lights[count++] = static_cast<uint8_t>(light); }
    };
    struct Tile {
        std::array<List, Slices> slices;
        List all; ///< of its slices
    };

    std::array<std::array<Tile, Columns>, Rows> tiles;
};

/// Spheres around the parts of a tile, in the world. They stay as long as the view.
struct LightTileBounds {
    using Block = Core::Types::Composite::SphereBlock;

    LightTileBounds() = default;
    LightTileBounds(const Core::Types::Composite::Matrix4f& view,
                    const Core::Types::Composite::Matrix4f& projection, uint32_t column, uint32_t row);

    std::array<Block, LightGrid::Slices / Block::Size> slices;
    std::array<Block, 4 * LightGrid::Slices / Block::Size> quarters; ///< four of each slice
    bool areKnown = false;                                           ///< Only with perspective there are any.
};

// Lights are where they are in the world. A tile needs nothing of the others.

void CullSpheresForTile(LightGrid& grid, std::span<const Core::Types::Composite::Sphere> lights,
                        const Core::Types::Composite::Matrix4f& view,
                        const Core::Types::Composite::Matrix4f& projection, uint32_t column, uint32_t row);
void CullConesForTile(LightGrid& grid, std::span<const Core::Types::Composite::Cone> lights,
                      const LightTileBounds& bounds, uint32_t column, uint32_t row);

/// The lists one after another: slice by slice and row by row, then those of whole tiles.
struct CompactedLightGrid {
    static constexpr uint32_t Tiles = LightGrid::Columns * LightGrid::Rows;
    struct Range {
        uint32_t first = 0;
        uint32_t count = 0;
    };

    std::array<Range, (LightGrid::Slices + 1) * Tiles> ranges{};
    std::vector<uint8_t> lights;
};

void CompactLightGrid(const LightGrid& grid, CompactedLightGrid& result);

} // namespace UI::Gx
