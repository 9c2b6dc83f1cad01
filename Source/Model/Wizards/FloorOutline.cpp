/*
 * Cuts an outline into triangles and adds them to the model, with edges just where a side joins
 * two successive points of the ring.
 */
#include "Model/Wizards/FloorOutline.h"

#include "Core/Types/Composite/Outline.h"

namespace Model::Wizards {

void AddFloorOutline(Base::BodyModelBuilder& builder,
                     std::span<const Core::Types::Composite::Vector2f> points, bool upperSide) {
    // The remainder closes the ring: of five points, 4 and 0 are neighbours too.
    const auto areNeighbours = [&](uint32_t a, uint32_t b) {
        return (a + 1) % points.size() == b || (b + 1) % points.size() == a;
    };
    for (const auto& [a, b, c] : Core::Types::Composite::TriangulateOutline(points)) {
        const int edges = areNeighbours(a, b) | areNeighbours(b, c) << 1 | areNeighbours(c, a) << 2;
        builder.AddPlanarTriangle({points[a], points[b], points[c]},
                                  static_cast<Base::BodyModelBuilder::EdgeBits>(edges), upperSide);
    }
}

} // namespace Model::Wizards
