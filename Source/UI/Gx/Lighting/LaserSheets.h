#pragma once

#include "UI/Gx/Device/Commands.h"
#include "UI/Gx/Device/LightRecords.h"

#include <optional>

namespace Communication::Base {
class LaserImage;
}

namespace UI::Gx {

/// What a laser draws into haze: a sheet for each line of its figure, and a ray where the beam stands still.
struct LaserSheets {
    using Vector3f = Core::Types::Composite::Vector3f;

    struct Vertex {
        Vector3f position;            ///< In the world.
        Vector3f partner;             ///< A place on the other edge of the sheet.
        std::array<float, 4> color{}; ///< The last number is a `Kind`.
    };
    static_assert(sizeof(Vertex) == 40);

    enum Kind {
        Ray,
        SmoothSheet, ///< It goes on into the next ones: together they leave no gaps.
        LoneSheet,   ///< It may be seen by itself, and narrower than a pixel.
    };

    /// All that is lit in the frame, or as much as one draw holds. `scale` is how large the figure is in the
    /// laser's picture. With a time, in milliseconds, the figure flickers: the scanner stands at one of its
    /// points, and the others are fading.
    static LaserSheets Build(const Communication::Base::LaserImage& frame, const BeamRecord& laser,
                             const Core::Types::Composite::Vector2f& scale,
                             std::optional<uint32_t> time = std::nullopt);

    Ref<VertexData> vertices; ///< The rays first, as lines; then the triangles. None when it is dark.
    uint32_t rayVertices = 0;
    uint32_t sheetVertices = 0;
};

} // namespace UI::Gx
