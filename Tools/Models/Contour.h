#pragma once

#include "Models/Surface.h"

#include <vector>

using Line = std::vector<Vector>;

/// Where a surface turns away from somebody who looks along an axis: the lines that show it on plans. They
/// are simple, for people are small there, and leave out what is short.
std::vector<Line> TraceContour(const Surface& surface, float Vector::*axis);
