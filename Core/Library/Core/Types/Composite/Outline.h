#pragma once

#include "Core/Types/Composite/Vector2f.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace Core::Types::Composite {

using OutlineTriangle = std::array<uint32_t, 3>;

/// The triangles of a ring of points, whose last one joins the first. Their area is positive, whichever way
/// the ring runs. There are none when a coordinate is not finite, or when the ring has more than 10,000
/// points: a spiral of them would take minutes.
std::vector<OutlineTriangle> TriangulateOutline(std::span<const Vector2f> points);

/// Positive when y lies on the left of x: counter-clockwise where x goes to the right and y up.
double GetOutlineArea(std::span<const Vector2f> points);

} // namespace Core::Types::Composite
