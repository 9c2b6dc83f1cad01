#include "UI/Support/View/ViewCube.h"

#include "Core/Phrases.h"
#include "Core/Types/Composite/Angles.h"
#include "Core/Types/PackedColor.h"

#include <cmath>

namespace UI::Support {

using Core::Types::Color;
using Core::Types::String;
using Core::Types::Composite::Vector3f;

namespace {

/// Sides have a length of 2. Each is drawn in its own plane, in which y runs down, as texts have it.
struct Side {
    String name;
    Vector3f right;
    Vector3f down;

    Vector3f GetOutward() const { return down.Cross(right); }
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

constexpr float EyeDistance = 4.6f;

/// From the cube's camera, which sees 45 degrees of height, to the square.
Matrix4f GetProjection(const DrawingState& state, const Rectangle& square) {
    const float cotangent = 1 / std::tan(22.5f * Core::Types::Composite::Degree);
    constexpr float Near = 1;
    constexpr float Far = 10;
    const Matrix4f perspective{{cotangent, 0, 0, 0, 0, cotangent, 0, 0, 0, 0, (Near + Far) / (Near - Far), -1,
                                0, 0, 2 * Near * Far / (Near - Far), 0}};
    const Matrix4f& toTarget = state.projection;
    const auto width = static_cast<float>(square.GetWidth());
    const auto height = static_cast<float>(square.GetHeight());
    const Vector3f middle = state.transform.TransformPoint(
        {static_cast<float>(square.left) + width / 2, static_cast<float>(square.top) + height / 2, 0});
    Matrix4f toSquare;
    toSquare.m[0] = toTarget.m[0] * width / 2;
    toSquare.m[5] = -toTarget.m[5] * height / 2;
    toSquare.m[12] = middle.x * toTarget.m[0] + toTarget.m[12];
    toSquare.m[13] = middle.y * toTarget.m[5] + toTarget.m[13];
    return Matrix4f::CreateTranslation(0, 0, -EyeDistance) * perspective * toSquare;
}

void DrawSide(const GxUiRenderContext& context, DrawingState state, const Side& side, Color color) {
    constexpr float FillIntensity = 0.15f;
    constexpr float TextWidth = 1.6f;
    state.color = Dim(MakeOpaque(color), FillIntensity);
    context.buffer.AddCenteredSquare(state, {}, 2);

    ++state.layer;
    state.color = MakeOpaque(color);
    const Vector3f outline[] = {{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}, {-1, -1, 0}};
    context.buffer.AddLineStrip(state, outline);
    const String name = Core::GetPhrase(U"Navigator", side.name);
    if (name.IsNullOrEmpty())
        return;
    PrimitiveFont& font = *context.resources.regularFont;
    const float scale = TextWidth / font.MeasureText(name, 1);
    const float height = scale * static_cast<float>(font.GetPixelSize());
    font.DrawCenteredText(context.buffer, state, name, {0, -height / 2}, scale);
}

} // namespace

void ViewCube::Draw(const GxUiRenderContext& context, const DrawingState& state, const Rectangle& square,
                    const Matrix4f& view, Color color) {
    const Matrix4f turn = view.WithoutTranslation();
    DrawingState drawing = state;
    drawing.projection = GetProjection(state, square);
    for (const Side& side : Sides) {
        const Vector3f outward = turn.TransformDirection(side.GetOutward());
        const Vector3f toEye = Vector3f{0, 0, EyeDistance} - outward;
        if (outward.Dot(toEye) <= 0)
            continue; // It is turned away.
        drawing.transform = side.GetPlace() * turn;
        DrawSide(context, drawing, side, color);
    }
}

} // namespace UI::Support
