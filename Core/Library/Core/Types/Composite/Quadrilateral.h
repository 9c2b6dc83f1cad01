#pragma once

#include "Core/Types/Composite/Vector2f.h"

namespace Core::Types::Composite {

/// The corners stand in the order of the outline.
bool IsPointInQuadrilateral(const Vector2f& point, const Vector2f (&corners)[4]);

} // namespace Core::Types::Composite
