#pragma once

#include "Core/Types/Composite/Vector3f.h"

#include <cstdint>
#include <vector>

namespace UI::Gx {

/// A line has six vertices: two triangles, which shaders make as wide as it is to be. Each vertex has its own
/// end first and then the other one:
///
///   a b | b a | b a | b a | a b | a b
///
/// As a list of lines, the same vertices draw the line itself, and two that have no length.
struct LineVertex {
    static constexpr uint32_t PerLine = 6;

    Core::Types::Composite::Vector3f position;
    Core::Types::Composite::Vector3f otherEnd;
};
static_assert(sizeof(LineVertex) == 24);

/// The vertices of a line, or what else its ends have.
template <typename Vertex, typename End>
void AddLine(std::vector<Vertex>& vertices, const End& a, const End& b) {
    for (const bool atStart : {true, false, false, false, true, true})
        vertices.push_back(atStart ? Vertex{a, b} : Vertex{b, a});
}

} // namespace UI::Gx
