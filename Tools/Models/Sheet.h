#pragma once

#include "Models/Surface.h"

#include <utility>
#include <vector>

/// A piece of surface that is drawn point by point: a grid of rows, each with the same number of points. It
/// lies on a solid, so nobody sees where it ends.
struct Sheet {
    struct Point {
        Vector place;
        Vector normal;
    };
    std::vector<std::vector<Point>> rows;
    bool isRing = false; ///< The last point of a row has the first one as its neighbour.

    /// With a cone from its edges to a point inside of the solid, so that it is a solid itself.
    Surface Close(const Vector& inside) const;
};

/// The first point of a solid that somebody meets who goes along a direction.
Sheet::Point Meet(const Solid& solid, Vector start, const Vector& direction);

/// A value between those of a table, on a smooth curve. Before the first entry and after the last one it
/// stays.
float Look(const std::vector<std::pair<float, float>>& table, float place);
