#include "UI/Support/View/SelectionBox.h"

#include "UI/Gx/Scene/PrimitiveRenderer.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace UI::Support {

using Core::Types::Composite::Extent;

namespace {

/// Corners in turn.
constexpr std::array<int, 4> FaceCorners[] = {
    {2, 6, 7, 3}, {0, 4, 5, 1}, // above, below
    {2, 3, 1, 0}, {6, 7, 5, 4}, // -x, +x
    {3, 7, 5, 1}, {2, 6, 4, 0}, // +z, -z
};

std::array<Vector3f, 8> GetCorners(const Extent& extent, float margin) {
    std::array<Vector3f, 8> corners;
    for (size_t i = 0; i < corners.size(); ++i)
        corners[i] = {i & 4 ? extent.maximum.x + margin : extent.minimum.x - margin,
                      i & 2 ? extent.maximum.y + margin : extent.minimum.y - margin,
                      i & 1 ? extent.maximum.z + margin : extent.minimum.z - margin};
    return corners;
}

/// Wide enough to be seen around small things, but not wider than they are.
float GetMargin(const Extent& extent) {
    const Vector3f size = extent.maximum - extent.minimum;
    const float least = std::min({size.x, size.y, size.z});
    const float margin = std::max(0.03f * least, 0.2f);
    return std::min(0.3f * least + 0.6f * margin, margin);
}

} // namespace

void SelectionBox::Place(const Extent& extent, const Camera& camera, bool isFlat) {
    isFlat_ = isFlat;
    margin_ = isFlat ? 0 : GetMargin(extent);
    corners_ = GetCorners(extent, margin_);
    toPicture_ = camera.view * camera.projection;
    const auto& [eye, low, high] = std::tie(camera.eye, extent.minimum, extent.maximum);
    visible_ = (eye.y > high.y) | (eye.y < low.y) << 1 | (eye.x < low.x) << 2 | (eye.x > high.x) << 3 |
               (eye.z > high.z) << 4 | (eye.z < low.z) << 5;

    Corners points;
    std::ranges::transform(corners_, points.begin(), [&](const Vector3f& corner) {
        return Gx::ProjectToWindow({0, 0, camera.size.x, camera.size.y, toPicture_}, corner);
    });
    if (isFlat) {
        PlaceFlat(points);
        return;
    }
    const auto [highest, lowest] = std::ranges::minmax(points, {}, &Vector3f::y);
    top_ = {highest.x, highest.y};
    bottom_ = {lowest.x, lowest.y};
}

void SelectionBox::PlaceFlat(const Corners& points) {
    constexpr int32_t Margin = 14;
    const auto getRange = [&points](float Vector3f::*axis) {
        const auto [least, greatest] = std::ranges::minmax(points, {}, axis);
        return std::pair(static_cast<int32_t>(std::lround(least.*axis)) - Margin,
                         static_cast<int32_t>(std::lround(greatest.*axis)) + Margin);
    };
    const auto [left, right] = getRange(&Vector3f::x);
    const auto [top, bottom] = getRange(&Vector3f::y);
    constexpr int32_t Gap = 8; ///< to what stands beside it
    rectangle_ = {left, top, right, bottom, true};
    top_ = {static_cast<float>(right), static_cast<float>(top - Gap)};
    bottom_ = {static_cast<float>(right), static_cast<float>(bottom + Gap)};
}

void SelectionBox::Draw(PrimitiveBuffer& buffer, const DrawingState& state, Faces faces,
                        Core::Types::Color color, bool isOnPaper) const {
    DrawingState drawing = state;
    drawing.color = (color.value & 0xFFFFFF) | (isOnPaper ? 23u : 92u) << 24;
    drawing.blending = isOnPaper ? PrimitiveBlending::Alpha : PrimitiveBlending::Additive;
    if (isFlat_) {
        buffer.AddRectangle(drawing, static_cast<float>(rectangle_.left), static_cast<float>(rectangle_.top),
                            static_cast<float>(rectangle_.GetWidth()),
                            static_cast<float>(rectangle_.GetHeight()));
        return;
    }
    drawing.transform = {};
    drawing.projection = toPicture_;
    for (size_t i = 0; i < std::size(FaceCorners); ++i) {
        if (visible_ >> i & 1)
            AddFace(buffer, drawing, FaceCorners[i], faces);
    }
}

void SelectionBox::AddFace(PrimitiveBuffer& buffer, const DrawingState& state,
                           const std::array<int, 4>& corners, Faces faces) const {
    Vector3f outer[4];
    Vector3f inner[4];
    for (size_t i = 0; i < 4; ++i)
        outer[i] = corners_[static_cast<size_t>(corners[i])];
    if (faces == Faces::Filled) {
        buffer.AddTriangleFan(state, outer);
        return;
    }
    for (size_t i = 0; i < 4; ++i) {
        const Vector3f& next = outer[(i + 1) % 4];
        const Vector3f& previous = outer[(i + 3) % 4];
        inner[i] =
            outer[i] + ((next - outer[i]).GetNormalized() + (previous - outer[i]).GetNormalized()) * margin_;
    }
    for (size_t i = 0; i < 4; ++i) {
        const size_t next = (i + 1) % 4;
        buffer.AddTriangleFan(state, std::array{outer[i], outer[next], inner[next], inner[i]});
    }
}

} // namespace UI::Support
