/*
 * Draws a cube that is turned like the view, in two passes. The sides that face the eye are drawn
 * in space, each with its name, through a projection that maps the cube's own camera onto the
 * square. The edges are then projected here and drawn as flat lines in pixels, so that their width
 * stays the same at any depth. Both passes have to use the same turn and perspective, or the edges
 * would part from the sides.
 */
#include "UI/Support/View/ViewCube.h"

#include "Core/Phrases.h"
#include "Core/Types/Composite/Angles.h"
#include "Core/Types/PackedColor.h"
#include "UI/Support/View/SnapIndicator.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace UI::Support {

using Core::Imaging::Image;
using Core::Types::Color;
using Core::Types::String;
using Core::Types::Composite::Vector3f;

namespace {

/// Sides have a length of 2. Each is drawn in its own plane, in which y runs down, as texts have it.
struct Side {
    String name;
    Vector3f right;
    Vector3f down;

    // In this order, as down is the opposite of up: for the front, (0, -1, 0) x (1, 0, 0) gives
    // (0, 0, 1).
    Vector3f GetOutward() const { return down.Cross(right); }
    // The last row moves the plane outwards by 1, half the length of a side, so that the cube is
    // centred on the origin.
    Matrix4f GetPlace() const {
        const Vector3f outward = GetOutward();
        return {{right.x, right.y, right.z, 0, down.x, down.y, down.z, 0, outward.x, outward.y, outward.z, 0,
                 outward.x, outward.y, outward.z, 1}};
    }
};

const Side Sides[] = {
    {U"CubeFront", {1, 0, 0}, {0, -1, 0}}, {U"CubeLeft", {0, 0, 1}, {0, -1, 0}},
    {U"CubeBack", {-1, 0, 0}, {0, -1, 0}}, {U"CubeRight", {0, 0, -1}, {0, -1, 0}},
    {U"CubeTop", {1, 0, 0}, {0, 0, 1}},    {U"CubeBottom", {1, 0, 0}, {0, 0, -1}},
};

// Far enough for any turn: corners are 1.73 from the middle and so reach at most 0.98 of the way
// from the middle of the square to its border.
constexpr float EyeDistance = 4.6f;

/// Of the cube's camera, which sees 45 degrees of height.
Matrix4f GetPerspective() {
    const float cotangent = 1 / std::tan(22.5f * Core::Types::Composite::Degree);
    constexpr float Near = 1;
    constexpr float Far = 10;
    const Matrix4f perspective{{cotangent, 0, 0, 0, 0, cotangent, 0, 0, 0, 0, (Near + Far) / (Near - Far), -1,
                                0, 0, 2 * Near * Far / (Near - Far), 0}};
    return Matrix4f::CreateTranslation(0, 0, -EyeDistance) * perspective;
}

/// From what the camera sees to the square.
Matrix4f GetProjection(const DrawingState& state, const Rectangle& square) {
    const Matrix4f& toTarget = state.projection;
    const auto width = static_cast<float>(square.GetWidth());
    const auto height = static_cast<float>(square.GetHeight());
    // The transform has to be applied here, since Draw replaces it with the place of each side.
    // Only the middle goes through it; width and height are taken as they are.
    const Vector3f middle = state.transform.TransformPoint(
        {static_cast<float>(square.left) + width / 2, static_cast<float>(square.top) + height / 2, 0});
    Matrix4f toSquare;
    toSquare.m[0] = toTarget.m[0] * width / 2;
    // The camera's y runs up and that of the pixels down, hence the minus.
    toSquare.m[5] = -toTarget.m[5] * height / 2;
    toSquare.m[12] = middle.x * toTarget.m[0] + toTarget.m[12];
    toSquare.m[13] = middle.y * toTarget.m[5] + toTarget.m[13];
    return GetPerspective() * toSquare;
}

void DrawSide(const GxUiRenderContext& context, DrawingState state, const Side& side, Color color) {
    constexpr float FillIntensity = 0.15f;
    constexpr float TextWidth = 1.6f;
    state.color = Dim(MakeOpaque(color), FillIntensity);
    context.buffer.AddCenteredSquare(state, {}, 2);

    ++state.layer;
    state.color = MakeOpaque(color);
    const String name = Core::GetPhrase(U"Navigator", side.name);
    // Without text there would be no width to divide by.
    if (name.IsNullOrEmpty())
        return;
    PrimitiveFont& font = *context.resources.regularFont;
    // Each name gets the same width: one that measures 80 is scaled by 0.02, and a font of 20
    // pixels is then 0.4 high. Longer names come out lower.
    const float scale = TextWidth / font.MeasureText(name, 1);
    const float height = scale * static_cast<float>(font.GetPixelSize());
    font.DrawCenteredText(context.buffer, state, name, {0, -height / 2}, scale);
}

Ref<Image> CreateLine(int32_t width) {
    const Ref<Image> line = Image::Create(Core::Types::Uuid::Create(), static_cast<uint32_t>(width) + 2, 1,
                                          Core::Imaging::Alpha::Present, Core::Imaging::PixelFormat::Bgra8);
    const std::span<uint32_t> pixels = line->GetPixels();
    std::ranges::fill(pixels, 0xFFFFFFFF);
    // Clear, but still white: mixing them with their neighbours only changes the opacity and
    // doesn't darken the rim.
    pixels.front() = pixels.back() = 0x00FFFFFF;
    return line;
}

/// With soft sides. Upright and level ones lie on whole pixels.
void DrawEdge(PrimitiveBuffer& buffer, const DrawingState& state, Vector2f from, Vector2f to) {
    constexpr float Slant = 0.1f; ///< that nobody sees
    const auto width = static_cast<int32_t>(state.texture->GetWidth()) - 2;
    // Only lines that are almost straight are moved to whole pixels. Rounding slanted ones would
    // make them jump while the cube turns.
    if (std::abs(from.x - to.x) < Slant)
        from.x = to.x = SnapIndicator::Align(from, width).x;
    if (std::abs(from.y - to.y) < Slant)
        from.y = to.y = SnapIndicator::Align(from, width).y;
    const Vector3f start{from.x, from.y, 0};
    const Vector3f end{to.x, to.y, 0};
    const Vector3f direction = (end - start).GetNormalized();
    // Half a width beyond each end, so that edges meeting at a corner leave no notch.
    const Vector3f tip = direction * (static_cast<float>(width) / 2);
    // The extra pixel makes room for the clear ones: a width of 2 gives 4 pixels across, as many
    // as the texture has.
    const Vector3f side = Vector3f{-direction.y, direction.x, 0} * (static_cast<float>(width) / 2 + 1);
    buffer.AddTexturedTriangleFan(
        state, std::array{start - tip - side, end + tip - side, end + tip + side, start - tip + side},
        std::array{Vector2f{0, 0}, Vector2f{0, 0}, Vector2f{1, 0}, Vector2f{1, 0}});
}

} // namespace

void ViewCube::Draw(const GxUiRenderContext& context, const DrawingState& state, const Rectangle& square,
                    const Matrix4f& view, Color color, int32_t lineWidth) {
    const Matrix4f turn = view.WithoutTranslation();
    // The outward direction is also the middle of its side. What counts is the way from there to
    // the eye, so a side has to lean towards it by more than a right angle's worth: z must exceed
    // 1 / 4.6, about 0.22.
    const auto isSeen = [&turn](const Vector3f& outward) {
        const Vector3f turned = turn.TransformDirection(outward);
        return turned.Dot(Vector3f{0, 0, EyeDistance} - turned) > 0;
    };
    DrawingState drawing = state;
    drawing.projection = GetProjection(state, square);
    // The order doesn't matter, as the visible sides of a cube never cover each other.
    for (const Side& side : Sides) {
        if (!isSeen(side.GetOutward()))
            continue;
        drawing.transform = side.GetPlace() * turn;
        DrawSide(context, drawing, side, color);
    }

    // The image is kept between frames and only made anew when the width changes.
    if (!line_ || line_->GetWidth() != static_cast<uint32_t>(lineWidth) + 2)
        line_ = CreateLine(lineWidth);
    // Back to the caller's projection and transform, because the edges are given in pixels.
    drawing = state;
    ++drawing.layer;
    drawing.color = MakeOpaque(color);
    drawing.blending = PrimitiveBlending::Alpha;
    drawing.texture = line_.Get();
    const Matrix4f perspective = turn * GetPerspective();
    const auto project = [&](const Vector3f& corner) {
        const Vector3f place = perspective.ProjectPoint(corner);
        return Vector2f{
            static_cast<float>(square.left) + (1 + place.x) * static_cast<float>(square.GetWidth()) / 2,
            static_cast<float>(square.top) + (1 - place.y) * static_cast<float>(square.GetHeight()) / 2};
    };
    // For each axis, the signs a and b pick the four edges along it, which makes twelve, each
    // drawn once.
    for (const Vector3f& along : {Vector3f{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}) {
        for (const float a : {-1.0f, 1.0f}) {
            for (const float b : {-1.0f, 1.0f}) {
                // It lies between these two sides.
                const Vector3f one = Vector3f{along.y, along.z, along.x} * a;
                const Vector3f other = Vector3f{along.z, along.x, along.y} * b;
                // One visible side is enough, otherwise the outline would be missing. Edges
                // between two hidden sides are left out.
                if (isSeen(one) || isSeen(other))
                    DrawEdge(context.buffer, drawing, project(one + other - along),
                             project(one + other + along));
            }
        }
    }
}

} // namespace UI::Support
