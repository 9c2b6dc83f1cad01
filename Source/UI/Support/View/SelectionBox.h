#pragma once

#include "Core/Types/Composite/Extent.h"
#include "UI/Support/Widgets/GxUiSpace.h"

#include <array>

namespace UI::Support {

/// Shows where the selection lies: as a box in the room, or as a rectangle where the view shows no depth.
class SelectionBox {
public:
    /// From the world to the picture.
    struct Camera {
        Matrix4f view;
        Matrix4f projection;
        Vector3f eye;
        Vector2i size; ///< of the picture
    };
    enum class Faces { Filled, Frames };

    /// For a new selection, and when the camera has moved.
    void Place(const Core::Types::Composite::Extent& extent, const Camera& camera, bool isFlat);
    void Draw(PrimitiveBuffer& buffer, const DrawingState& state, Faces faces, Core::Types::Color color,
              bool isOnPaper) const;

    /// The highest and the lowest point of it in the picture, for what stands beside it.
    Vector2f GetTop() const { return top_; }
    Vector2f GetBottom() const { return bottom_; }

private:
    /// Corner numbers count x as 4, y as 2 and z as 1, each at its greater end.
    using Corners = std::array<Vector3f, 8>;

    void PlaceFlat(const Corners& points);
    void AddFace(PrimitiveBuffer& buffer, const DrawingState& state, const std::array<int, 4>& corners,
                 Faces faces) const;

    bool isFlat_ = false;
    Rectangle rectangle_; ///< when it is flat
    Corners corners_;     ///< in the world
    float margin_ = 0;    ///< around the extent, and the width of frames
    uint32_t visible_ = 0;
    Matrix4f toPicture_;
    Vector2f top_;
    Vector2f bottom_;
};

} // namespace UI::Support
