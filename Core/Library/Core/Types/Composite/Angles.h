#pragma once

#include <numbers>

namespace Core::Types::Composite {

/// In radians.
constexpr float Degree = std::numbers::pi_v<float> / 180;

/// A step above, for whatever follows from a project: the keys of stored meshes depend on it, and what stands
/// on them has to fit.
constexpr float StoredDegree = 0.017453294f;

} // namespace Core::Types::Composite
