/*
 * Places a box around the selection, finds which part of it lies under the pointer, and draws it
 * into a primitive buffer. Place comes first, and again when the extent or the camera changes,
 * because the queries and Draw only read what it has stored. A box in the room works with its
 * corners in the world, a matrix to the picture and a mask of the faces turned to the eye. A flat
 * one is found and drawn by a rectangle in pixels instead.
 */
#include "UI/Support/View/SelectionBox.h"

#include "Core/Types/PackedColor.h"
#include "UI/Gx/View/PrimitiveRenderer.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace UI::Support {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Plane;

namespace {

/// In the order of `Side`.
constexpr std::array<int, 4> FaceCorners[] = {
    {2, 6, 7, 3}, {0, 4, 5, 1}, // above, below
    {2, 3, 1, 0}, {6, 7, 5, 4}, // -x, +x
    {3, 7, 5, 1}, {2, 6, 4, 0}, // +z, -z
};

// Corner 6 is 4 + 2: greater x, greater y, lesser z. The four odd numbers thus make up the front
// face in FaceCorners, so the bits here and that table can only change together.
std::array<Vector3f, 8> GetCorners(const Extent& extent, float margin) {
    std::array<Vector3f, 8> corners;
    for (size_t i = 0; i < corners.size(); ++i)
        corners[i] = {i & 4 ? extent.maximum.x + margin : extent.minimum.x - margin,
                      i & 2 ? extent.maximum.y + margin : extent.minimum.y - margin,
                      i & 1 ? extent.maximum.z + margin : extent.minimum.z - margin};
    return corners;
}

/// Wide enough to be seen around small things, but not wider than they are. From near, it doesn't cover them.
float GetMargin(const Extent& extent, const SelectionBox::Camera& camera) {
    constexpr float LargestPart = 0.02f; // of the picture's height
    const Vector3f size = extent.maximum - extent.minimum;
    const float least = std::min({size.x, size.y, size.z});
    // A thinnest side of 10 gives 0.3; one of 1 would give 0.03 and gets 0.2.
    const float margin = std::max(0.03f * least, 0.2f);
    const Vector3f middle = (extent.minimum + extent.maximum) * 0.5f;
    // A perspective matrix has 0 here. Without perspective, things look equally large at each
    // distance, so 1 takes the distance out of the last limit.
    const bool isPerspective = camera.projection.m[15] == 0;
    const float distance = isPerspective ? (middle - camera.eye).GetLength() : 1;
    // The first limit narrows the margin of thin things: a side of 0.1 gives 0.03 + 0.12 = 0.15
    // instead of 0.2. The last one rests on the height that the picture shows at that distance,
    // which is 2 * distance / m[5].
    return std::min(
        {0.3f * least + 0.6f * margin, margin, LargestPart * 2 * distance / camera.projection.m[5]});
}

} // namespace

Vector2f SelectionBox::Camera::Project(const Vector3f& point) const {
    const Vector3f place = Gx::ProjectToWindow({0, 0, size.x, size.y, view * projection}, point);
    return {place.x, place.y};
}

// To the nearest pixel: 13 at a scale of 1.5 is 19.5 and becomes 20.
int32_t SelectionBox::Scale(int32_t length) const {
    return static_cast<int32_t>(std::lround(static_cast<float>(length) * scale_));
}

// The order matters: the corners need the new margin, and PlaceFlat needs the new scale for its
// own margin and gap.
void SelectionBox::Place(const Extent& extent, const Camera& camera, bool isFlat, float scale) {
    isFlat_ = isFlat;
    scale_ = scale;
    extent_ = extent;
    size_ = camera.size;
    margin_ = isFlat ? 0 : GetMargin(extent, camera);
    corners_ = GetCorners(extent, margin_);
    toPicture_ = camera.view * camera.projection;
    const auto& [eye, low, high] = std::tie(camera.eye, extent.minimum, extent.maximum);
    // Bit i stands for the face with number i in `Side`, which is also its place in FaceCorners.
    // An eye above and to the right gives 1 + 8 = 9; an eye within the extent gives 0. The extent
    // is compared without its margin.
    visible_ = (eye.y > high.y) | (eye.y < low.y) << 1 | (eye.x < low.x) << 2 | (eye.x > high.x) << 3 |
               (eye.z > high.z) << 4 | (eye.z < low.z) << 5;

    std::array<Vector2f, 8> points;
    std::ranges::transform(corners_, points.begin(),
                           [&camera](const Vector3f& point) { return camera.Project(point); });
    // PlaceFlat sets the top and the bottom itself, beside the rectangle rather than at a corner
    // of the box.
    if (isFlat) {
        PlaceFlat(points);
        return;
    }
    // In the picture y grows downwards, so the least y is the highest point.
    top_ = std::ranges::min(points, {}, &Vector2f::y);
    bottom_ = std::ranges::max(points, {}, &Vector2f::y);
}

void SelectionBox::PlaceFlat(std::span<const Vector2f> points) {
    const auto getRange = [&](float Vector2f::*axis) {
        // Rounds first and then widens: points from 100.4 to 200.6 at a scale of 1 give 100 - 14 =
        // 86 and 201 + 14 = 215.
        const auto [least, greatest] = std::ranges::minmax(points, {}, axis);
        return std::pair(static_cast<int32_t>(std::lround(least.*axis)) - GetFlatMargin(),
                         static_cast<int32_t>(std::lround(greatest.*axis)) + GetFlatMargin());
    };
    const auto [left, right] = getRange(&Vector2f::x);
    const auto [top, bottom] = getRange(&Vector2f::y);
    const int32_t gap = Scale(8); ///< to what stands beside it
    rectangle_ = {left, top, right, bottom, true};
    // Both points lie at the right edge, so that what stands there lines up with it.
    top_ = {static_cast<float>(right), static_cast<float>(top - gap)};
    bottom_ = {static_cast<float>(right), static_cast<float>(bottom + gap)};
}

// Taking hold of it

std::optional<SelectionBox::Side> SelectionBox::FindSide(Vector2i point) const {
    // The margin belongs to the rectangle, so the selection can also be held a little outside of
    // it.
    if (isFlat_)
        return rectangle_.Contains(point) ? std::optional(Side::Whole) : std::nullopt;
    // In the range of the projection, from the middle of the pixel.
    const Vector2f place{(static_cast<float>(point.x) + 0.5f) * 2 / static_cast<float>(size_.x) - 1,
                         1 - (static_cast<float>(point.y) + 0.5f) * 2 / static_cast<float>(size_.y)};
    // Faces turned away are skipped, as a nearer one covers them. Those turned to the eye don't
    // overlap in the picture, so the first hit is enough. With the eye inside, no bit is set and
    // nothing is found.
    for (size_t i = 0; i < std::size(FaceCorners); ++i) {
        if (visible_ >> i & 1 && IsInFace(FaceCorners[i], place))
            return static_cast<Side>(i);
    }
    return std::nullopt;
}

/// Parts of the face may lie behind the eye, where nothing can be divided by w. So the rays to its corners
/// are compared with the one through the point: it meets the face when it lies on the same side of all edges.
bool SelectionBox::IsInFace(const Face& face, Vector2f point) const {
    const auto& m = toPicture_.m;
    Vector3f rays[4]; // x and y from the point, and w
    for (size_t i = 0; i < 4; ++i) {
        const Vector3f& corner = corners_[static_cast<size_t>(face[i])];
        const Vector3f place = toPicture_.TransformPoint(corner);
        // The fourth column gives the w of the corner. Taking point * w from the place moves the
        // point to the origin without a division, so it also works where w is zero or negative.
        const float w = corner.x * m[3] + corner.y * m[7] + corner.z * m[11] + m[15];
        rays[i] = {place.x - point.x * w, place.y - point.y * w, w};
    }
    // The sign tells which way round the corners run in the picture, since a face may appear in
    // either turn.
    const bool isClockwise = rays[0].Dot(rays[1].Cross(rays[2])) < 0;
    // Each edge must have the point on the same side. Corners at (-1, 1), (1, 1), (1, -1) and (-1,
    // -1) around it, all with w = 1, give -2 four times, and the triple product above is -4:
    // inside.
    for (size_t i = 0; i < 4; ++i) {
        const Vector3f& next = rays[(i + 1) % 4];
        if ((rays[i].x * next.y - rays[i].y * next.x < 0) != isClockwise)
            return false;
    }
    return true;
}

// The plane holds where normal * point + d = 0: a top at y = 2 gives {0, 1, 0, -2}. The normals
// point along the positive axes, also for the lower faces. Whole has no plane of its own and gets
// an empty one.
Plane SelectionBox::GetPlane(Side side) const {
    const auto& [low, high] = std::tie(extent_.minimum, extent_.maximum);
    switch (side) {
    case Side::Top:
        return {0, 1, 0, -high.y};
    case Side::Bottom:
        return {0, 1, 0, -low.y};
    case Side::Left:
        return {1, 0, 0, -low.x};
    case Side::Right:
        return {1, 0, 0, -high.x};
    case Side::Front:
        return {0, 0, 1, -high.z};
    case Side::Back:
        return {0, 0, 1, -low.z};
    case Side::Whole:
        break;
    }
    return {};
}

bool SelectionBox::HasCorners() const {
    constexpr float Part = 0.3f;
    // The longer side decides: at a scale of 1 it must have 44 pixels, as 0.3 * 43 is less than
    // 13. The shorter one has at least 28 from the margins, which leaves room for two insets of
    // 13.
    const int32_t longest = std::max(rectangle_.GetWidth(), rectangle_.GetHeight());
    return isFlat_ && Part * static_cast<float>(longest) > static_cast<float>(Scale(13));
}

std::optional<SelectionBox::Corner> SelectionBox::FindCorner(Vector2i point) const {
    if (!HasCorners() || !rectangle_.Contains(point))
        return std::nullopt;
    // Handles are drawn 10 wide but can be taken within 13, which is the inset that DrawFlat keeps
    // free for them.
    const int32_t reach = Scale(13);
    const bool isLeft = point.x <= rectangle_.left + reach;
    const bool isRight = point.x >= rectangle_.right - reach;
    const bool isTop = point.y <= rectangle_.top + reach;
    const bool isBottom = point.y >= rectangle_.bottom - reach;
    if (!(isLeft || isRight) || !(isTop || isBottom))
        return std::nullopt;
    // Should both sides be in reach, the right one wins at the top and the left one at the bottom.
    if (isTop)
        return isRight ? Corner::TopRight : Corner::TopLeft;
    return isLeft ? Corner::BottomLeft : Corner::BottomRight;
}

// Drawing

/// On dark ground, 27 parts of the light look like 92 parts of the colour.
Core::Types::Color SelectionBox::GetFill(Core::Types::Color color, bool isOnPaper) {
    // The top byte is the opacity, and what the colour had there is dropped: 0xFF336699 becomes
    // 0x17336699 on paper.
    return (color.value & 0xFFFFFF) | (isOnPaper ? 23u : 27u) << 24;
}

void SelectionBox::Draw(PrimitiveBuffer& buffer, const DrawingState& state, const Look& look) const {
    DrawingState drawing = state;
    drawing.color = GetFill(look.color, look.isOnPaper);
    drawing.blending = look.isOnPaper ? PrimitiveBlending::Alpha : PrimitiveBlending::Additive;
    if (isFlat_) {
        DrawFlat(buffer, drawing, look);
        return;
    }
    // The corners are already in the world, so the caller's transformation must not move them
    // again. The flat way above keeps the caller's matrices, because it draws in pixels.
    drawing.transform = {};
    drawing.projection = toPicture_;
    for (size_t i = 0; i < std::size(FaceCorners); ++i) {
        // While a side is held, it alone is drawn, even when it has turned away from the eye.
        if (look.held ? static_cast<Side>(i) == *look.held : visible_ >> i & 1)
            AddFace(buffer, drawing, FaceCorners[i], look.faces);
    }
    if (look.isMovable) {
        drawing.color = MakeOpaque(look.color);
        drawing.blending = PrimitiveBlending::None;
        AddBrackets(buffer, drawing);
    }
}

void SelectionBox::AddFace(PrimitiveBuffer& buffer, const DrawingState& state, const Face& face,
                           Faces faces) const {
    Vector3f outer[4];
    Vector3f inner[4];
    for (size_t i = 0; i < 4; ++i)
        outer[i] = corners_[static_cast<size_t>(face[i])];
    if (faces == Faces::Filled) {
        buffer.AddTriangleFan(state, outer);
        return;
    }
    // Each inner corner goes by the margin along both edges that meet there: from (0, 0), with
    // neighbours along +x and +y, to (margin, margin). Adding 3 instead of taking 1 keeps the
    // index from falling below zero.
    for (size_t i = 0; i < 4; ++i) {
        const Vector3f& next = outer[(i + 1) % 4];
        const Vector3f& previous = outer[(i + 3) % 4];
        inner[i] =
            outer[i] + ((next - outer[i]).GetNormalized() + (previous - outer[i]).GetNormalized()) * margin_;
    }
    // Neighbouring pieces share the slanted line from outer to inner corner and don't overlap; in
    // a translucent colour, an overlap would stand out.
    for (size_t i = 0; i < 4; ++i) {
        const size_t next = (i + 1) % 4;
        buffer.AddTriangleFan(state, std::array{outer[i], outer[next], inner[next], inner[i]});
    }
}

/// At each corner, along the edges that meet there; dotted where the box itself hides them.
void SelectionBox::AddBrackets(PrimitiveBuffer& buffer, DrawingState state) const {
    // An edge is seen when a face turned to the eye has both of its ends.
    const auto isVisible = [this](size_t from, size_t to) {
        const auto has = [](const Face& face, size_t corner) {
            return std::ranges::find(face, static_cast<int>(corner)) != face.end();
        };
        for (size_t i = 0; i < std::size(FaceCorners); ++i) {
            if (visible_ >> i & 1 && has(FaceCorners[i], from) && has(FaceCorners[i], to))
                return true;
        }
        return visible_ == 0; // The eye is among them.
    };
    // Flipping one bit leads to the neighbour along one axis, as 6 ^ 4 = 2. Each edge comes up
    // twice, once from each end, and gets a short line at both.
    for (size_t from = 0; from < corners_.size(); ++from) {
        for (const size_t axis : {1u, 2u, 4u}) {
            const size_t to = from ^ axis;
            state.stipple = !isVisible(from, to);
            buffer.AddLine(state, corners_[from],
                           corners_[from] + (corners_[to] - corners_[from]).GetNormalized() * margin_);
        }
    }
}

/// With handles in its corners, and marks around them.
void SelectionBox::DrawFlat(PrimitiveBuffer& buffer, DrawingState state, const Look& look) const {
    const auto add = [&](int32_t x, int32_t y, int32_t width, int32_t height) {
        buffer.AddRectangle(state, static_cast<float>(x), static_cast<float>(y), static_cast<float>(width),
                            static_cast<float>(height));
    };
    const int32_t left = rectangle_.left;
    const int32_t top = rectangle_.top;
    const int32_t width = rectangle_.GetWidth();
    const int32_t height = rectangle_.GetHeight();
    const int32_t right = left + width;
    const int32_t bottom = top + height;
    // In 100 by 60 at a scale of 1, the handles are 10 wide and the bands between them start at
    // 13, which leaves a gap of 3. The heights 13 + 34 + 13 fill the 60 without overlapping.
    if (look.isScalable && HasCorners()) {
        const int32_t side = Scale(10);
        const int32_t inset = Scale(13);
        for (const int32_t x : {left, right - side})
            for (const int32_t y : {top, bottom - side})
                add(x, y, side, side);
        add(left + inset, top, width - 2 * inset, inset);
        add(left, top + inset, width, height - 2 * inset);
        add(left + inset, bottom - inset, width - 2 * inset, inset);
    } else {
        add(left, top, width, height);
    }
    if (!look.isMovable)
        return;
    state.color = MakeOpaque(look.color);
    state.blending = PrimitiveBlending::None;
    // The marks lie outside the filled rectangle. The flat bars take the corner pieces, so the
    // upright ones are shorter by the line's width: 14 and 11 at a scale of 1.
    const int32_t line = Scale(3);
    const int32_t length = Scale(14);
    for (const int32_t x : {left - line, right + line - length})
        for (const int32_t y : {top - line, bottom})
            add(x, y, length, line);
    for (const int32_t x : {left - line, right})
        for (const int32_t y : {top, bottom + line - length})
            add(x, y, line, length - line);
}

} // namespace UI::Support
