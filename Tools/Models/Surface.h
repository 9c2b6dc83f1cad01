#pragma once

#include "Models/Solid.h"

#include <cstdint>
#include <vector>

/// The skin of a solid as triangles, counter-clockwise as seen from outside.
struct Surface {
    struct Options {
        /// A box around the solid. It may cut the bottom off, which then is flat.
        Vector minimum;
        Vector maximum;
        float cellSize; ///< Details must be larger.
        uint32_t maximumTriangleCount;
        /// Left and right are alike, and so are their triangles. The box begins at x = 0.
        bool symmetric = false;
        /// Where the vertices seem to be when triangles are given out: what looks larger gets more. May be
        /// empty.
        std::function<Vector(const Vector&)> magnify = {};
    };
    Surface() = default;
    Surface(const Solid& solid, const Options& options);

    /// Another surface beside this one.
    void Add(const Surface& other);
    void Scale(float factor);

    uint32_t GetTriangleCount() const { return static_cast<uint32_t>(corners.size() / 3); }

    std::vector<Vector> vertices;
    std::vector<uint32_t> corners;          ///< Three for each triangle: indices of vertices.
    std::vector<Vector> normals;            ///< One for each corner, so that edges can be sharp.
    std::vector<std::vector<Vector>> lines; ///< Plans show these.
};
