#pragma once

namespace Core::Types::Composite {

/// In radians. A step above the nearest float: the keys of stored meshes depend on it.
constexpr float Degree = 0.017453294f;

} // namespace Core::Types::Composite
