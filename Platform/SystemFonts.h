#pragma once

#include <string>
#include <vector>

namespace Platform {

struct SystemFont {
    std::string path;
    std::string family;
};

/// The fonts that the system draws sans-serif text with: first those that it needs for all its languages, the
/// preferred one ahead, and then those that merely add symbols or ancient letters. Only outlines, in one
/// colour.
std::vector<SystemFont> FindSystemFonts(bool bold);

} // namespace Platform
