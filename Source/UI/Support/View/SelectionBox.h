#pragma once

#include "Core/Types/Composite/Extent.h"
#include "Core/Types/Composite/Plane.h"
#include "UI/Support/Widgets/GxUiSpace.h"

#include <array>
#include <optional>
#include <span>

namespace UI::Support {

/// Shows where the selection lies: as a box in the room, or as a rectangle where the view shows no depth.
/// Who may change the selection takes hold of it there.
class SelectionBox {
public:
    /// From the world to the picture.
    struct Camera {
        Matrix4f view;
        Matrix4f projection;
        Vector3f eye;
        Vector2i size; ///< of the picture

        Vector2f Project(const Vector3f& point) const;
    };
    enum class Faces { Filled, Frames };
    enum class Side : int { Top, Bottom, Left, Right, Front, Back, Whole };
    enum class Corner : int { TopRight, TopLeft, BottomLeft, BottomRight };

    /// For a new selection, and when the camera has moved. The scale is that of the space.
    void Place(const Core::Types::Composite::Extent& extent, const Camera& camera, bool isFlat, float scale);

    struct Look {
        Core::Types::Color color;
        bool isOnPaper = false;
        Faces faces = Faces::Filled;
        bool isMovable = false;
        bool isScalable = false;
        std::optional<Side> held = {}; ///< The others are in the way then.
    };
    void Draw(PrimitiveBuffer& buffer, const DrawingState& state, const Look& look) const;
    /// For areas in the colour of the selection, through which one still sees what they mark.
    static Core::Types::Color GetFill(Core::Types::Color color, bool isOnPaper);

    /// The highest and the lowest point of it in the picture, for what stands beside it.
    Vector2f GetTop() const { return top_; }
    Vector2f GetBottom() const { return bottom_; }

    // Where the pointer takes hold of it

    std::optional<Side> FindSide(Vector2i point) const;
    /// That of the selection itself, without the margin.
    Core::Types::Composite::Plane GetPlane(Side side) const;
    /// None when there is no room for them.
    std::optional<Corner> FindCorner(Vector2i point) const;
    /// When it is flat.
    const Rectangle& GetRectangle() const { return rectangle_; }
    /// Around the selection, in pixels.
    int32_t GetFlatMargin() const { return Scale(14); }

private:
    /// Corner numbers count x as 4, y as 2 and z as 1, each at its greater end.
    using Corners = std::array<Vector3f, 8>;
    using Face = std::array<int, 4>; ///< corners in turn

    int32_t Scale(int32_t length) const;
    void PlaceFlat(std::span<const Vector2f> points);
    bool HasCorners() const;
    bool IsInFace(const Face& face, Vector2f point) const;

    void DrawFlat(PrimitiveBuffer& buffer, DrawingState state, const Look& look) const;
    void AddFace(PrimitiveBuffer& buffer, const DrawingState& state, const Face& face, Faces faces) const;
    void AddBrackets(PrimitiveBuffer& buffer, DrawingState state) const;

    bool isFlat_ = false;
    float scale_ = 1;
    Rectangle rectangle_; ///< when it is flat
    Core::Types::Composite::Extent extent_;
    Corners corners_;  ///< in the world
    float margin_ = 0; ///< around the extent, and the width of frames
    uint32_t visible_ = 0;
    Matrix4f toPicture_;
    Vector2i size_; ///< of the picture
    Vector2f top_;
    Vector2f bottom_;
};

} // namespace UI::Support
