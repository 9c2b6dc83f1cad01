#pragma once

#include "Models/Surface.h"

#include <vector>

/// Shows on plans where a surface turns away from somebody who looks along an axis. The lines are simple, for
/// people are small there, and what is short is left out. In metres.
void AddContour(Surface& surface, float Vector::*axis);

/// Without the points that can be left out. The line may leave them by the tolerance.
std::vector<Vector> Simplify(const std::vector<Vector>& line, float tolerance);
