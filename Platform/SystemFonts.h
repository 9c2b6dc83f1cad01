#pragma once

#include <string>
#include <vector>

namespace Platform {

struct SystemFont {
    std::string path;
    std::string family;
};

/// The fonts that the system draws sans-serif text with, the preferred one first and then what others add to
/// its characters. Only outlines, in one colour.
std::vector<SystemFont> FindSystemFonts(bool bold);

} // namespace Platform
