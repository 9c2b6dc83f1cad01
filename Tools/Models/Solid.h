#pragma once

#include "Core/Types/Composite/Vector3f.h"

#include <functional>
#include <initializer_list>
#include <vector>

using Vector = Core::Types::Composite::Vector3f;

/// A shape without edges, told by how far a point is from its surface: below 0 inside. The distance is exact
/// only near the surface, which is all that `Surface` asks for.
using Solid = std::function<float(const Vector&)>;

/// Where the distance grows, and how steeply. On the surface this is the normal.
Vector GetGradient(const Solid& solid, const Vector& point, float step);
/// With the length 1, if it has any.
Vector GetDirection(const Vector& vector);
/// A normal that looks out of its triangle, if only just.
Vector TurnOutwards(const Vector& normal, const Vector& face);

Solid Ellipsoid(const Vector& centre, const Vector& radii);

struct Ball {
    Vector centre;
    float radius;
};
/// Balls on a string: between two of them the thickness changes evenly.
Solid Limb(std::vector<Ball> balls);

/// A cross-section of a loft. The exponent shapes it: 2 is an ellipse, and higher ones come closer to the
/// rectangle around it.
struct Ring {
    float position;
    float centre[2];
    float radii[2];
    float exponent = 2;
};
enum class Axis { Y, Z };
/// A smooth skin over rings that stand along an axis, in the order of their positions. The other two
/// coordinates are x and z, or x and y. The ends are flat, with rounded edges.
Solid Loft(Axis axis, float rounding, std::vector<Ring> rings);

// Combinations. Where two surfaces meet, the rounding takes away the edge, about as far as its size.

Solid Join(float rounding, std::vector<Solid> solids);
Solid Cut(float rounding, Solid solid, Solid removed);
/// The right half, which stands at negative x, again on the left.
Solid OnBothSides(Solid solid);
/// Narrower or wider in x, seen from the plane at this place; a factor of -1 mirrors.
Solid Stretch(Solid solid, float x, float factor);
/// Turns about an axis through the centre, in degrees.
Solid Turn(Solid solid, const Vector& centre, const Vector& axis, float angle);
