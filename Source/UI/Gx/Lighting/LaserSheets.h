#pragma once

#include "UI/Gx/Device/Commands.h"
#include "UI/Gx/Lighting/LightRecords.h"

namespace Communication::Base {
class LaserImage;
}

namespace UI::Gx {

/// What a laser draws into haze: a sheet between each two points that follow each other, and a ray where the
/// beam stands still.
struct LaserSheets {
    using Vector3f = Core::Types::Composite::Vector3f;

    struct Vertex {
        Vector3f position;            ///< In the world.
        std::array<float, 4> color{}; ///< The last number is 1 for sheets, 0 for rays.
    };
    static_assert(sizeof(Vertex) == 28);

    /// All that is lit in the frame, up to 2 MiB. `scale` is how large the figure is in the laser's picture.
    static LaserSheets Build(const Communication::Base::LaserImage& frame, const BeamRecord& laser,
                             const Core::Types::Composite::Vector2f& scale);

    Ref<VertexData> vertices; ///< The rays first, as lines; then the triangles. None when it is dark.
    uint32_t rayVertices = 0;
    uint32_t sheetVertices = 0;
};

} // namespace UI::Gx
