#pragma once

#include <string>
#include <vector>

namespace Gallery {

/// What is wrong with the windows that are shown: texts that don't fit their controls, children that lie over
/// each other or beyond the edge.
std::vector<std::string> FindFaults();

} // namespace Gallery
