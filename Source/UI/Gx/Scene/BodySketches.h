#pragma once

#include "UI/Gx/Scene/BodyVertices.h"

#include <cstdint>
#include <span>
#include <vector>

/// Meshes for the distance: a figure that is thirty pixels high needs no ten thousand triangles.
namespace UI::Gx {

struct BodySketch {
    std::vector<uint32_t> indices; ///< of the mesh's own vertices
    float deviation = 0;           ///< how far surfaces have moved, in units of the mesh
};

/// From fine to coarse, each with about a quarter of the triangles of the one before. None for simple meshes.
std::vector<BodySketch> MakeBodySketches(std::span<const BodyVertex> vertices,
                                         std::span<const uint32_t> indices);

} // namespace UI::Gx
