#include "UI/Support/Primitives/PrimitiveBuffer.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace UI::Support {
namespace {

using TriangleVertex = PrimitiveBuffer::TriangleRecord::Vertex;

Vector2f TransformCoordinate(const Matrix4f& matrix, Vector2f coordinate) {
    const auto& m = matrix.m;
    const auto [u, v] = coordinate;
    return {u * m[0] + v * m[4] + m[8] + m[12], u * m[1] + v * m[5] + m[9] + m[13]};
}

Vector3f ToPoint(Vector2f point) {
    return {point.x, point.y, 0};
}

} // namespace

template <typename Record>
PrimitiveBuffer::Batch& PrimitiveBuffer::FindOrAddBatch(List<Record>& list, const DrawingSettings& settings) {
    highestLayer_ = std::max(highestLayer_, settings.layer);
    uint32_t first = 0;
    if (!list.batches.IsEmpty()) {
        Batch& last = list.batches.GetLast();
        if (settings == last)
            return last;
        first = last.first + last.count;
    }
    list.batches.Add({settings, first, 0});
    return list.batches.GetLast();
}

void PrimitiveBuffer::AddQuad(const DrawingState& state, const Vector2f (&corners)[4]) {
    AddTriangleFan(state, std::array{ToPoint(corners[0]), ToPoint(corners[1]), ToPoint(corners[2]),
                                     ToPoint(corners[3])});
}

void PrimitiveBuffer::AddTriangleFan(const DrawingState& state, std::span<const Vector3f> points) {
    AddTexturedTriangleFan(state, points, {});
}

void PrimitiveBuffer::AddTexturedTriangleFan(const DrawingState& state, std::span<const Vector3f> points,
                                             std::span<const Vector2f> coordinates) {
    if (points.size() < 3)
        return;
    const auto getVertex = [&](size_t index) {
        return TriangleVertex{state.transform.TransformPoint(points[index]),
                              {},
                              coordinates.empty() ? Vector2f() : coordinates[index]};
    };
    const TriangleVertex centre = getVertex(0);
    TriangleVertex previous = getVertex(1);
    for (size_t i = 2; i < points.size(); ++i) {
        const TriangleVertex next = getVertex(i);
        triangles_.records.Add({centre, previous, next});
        previous = next;
    }
    FindOrAddBatch(triangles_, state).count += static_cast<uint32_t>(points.size()) - 2;
}

void PrimitiveBuffer::AddCenteredSquare(const DrawingState& state, const Vector3f& centre, float side) {
    DrawingState raised = state;
    raised.transform.PreMultiply(Matrix4f::CreateTranslation(0, 0, centre.z));
    AddRectangle(raised, centre.x - side / 2, centre.y - side / 2, side, side);
}

void PrimitiveBuffer::AddRectangle(const DrawingState& state, float x, float y, float width, float height) {
    AddRectangle(state, x, y, width, height, {0, 0}, {1, 1});
}

void PrimitiveBuffer::AddTexturedRectangle(const DrawingState& state, const PixelArea& destination,
                                           const PixelArea& source) {
    const float right = static_cast<float>(state.texture->GetWidth());
    const float bottom = static_cast<float>(state.texture->GetHeight());
    const auto toCoordinate = [&](int32_t x, int32_t y) {
        return Vector2f{static_cast<float>(x) / right, static_cast<float>(y) / bottom};
    };
    AddRectangle(state, static_cast<float>(destination.x), static_cast<float>(destination.y),
                 static_cast<float>(destination.width), static_cast<float>(destination.height),
                 toCoordinate(source.x, source.y),
                 toCoordinate(source.x + source.width, source.y + source.height));
}

void PrimitiveBuffer::AddRectangle(const DrawingState& state, float x, float y, float width, float height,
                                   Vector2f leftTop, Vector2f rightBottom) {
    const auto getVertex = [&](float cornerX, float cornerY, Vector2f coordinate) {
        return TriangleVertex{state.transform.TransformPoint({cornerX, cornerY, 0}),
                              {},
                              TransformCoordinate(state.textureTransform, coordinate)};
    };
    const TriangleVertex a = getVertex(x, y, leftTop);
    const TriangleVertex b = getVertex(x + width, y, {rightBottom.x, leftTop.y});
    const TriangleVertex c = getVertex(x, y + height, {leftTop.x, rightBottom.y});
    const TriangleVertex d = getVertex(x + width, y + height, rightBottom);
    const TriangleRecord records[] = {{a, b, c}, {b, d, c}};
    triangles_.records.Append(records);
    FindOrAddBatch(triangles_, state).count += 2;
}

void PrimitiveBuffer::AddTexturedTriangles(const DrawingState& state, std::span<const Vector3f> points,
                                           std::span<const Vector2f> coordinates) {
    const auto getVertex = [&](size_t index) {
        return TriangleVertex{state.transform.TransformPoint(points[index]),
                              {},
                              coordinates.empty()
                                  ? Vector2f()
                                  : TransformCoordinate(state.textureTransform, coordinates[index])};
    };
    const size_t count = points.size() / 3;
    for (size_t i = 0; i < count; ++i)
        triangles_.records.Add({getVertex(3 * i), getVertex(3 * i + 1), getVertex(3 * i + 2)});
    if (count > 0)
        FindOrAddBatch(triangles_, state).count += static_cast<uint32_t>(count);
}

void PrimitiveBuffer::AddThickLine(const DrawingState& state, Vector2f a, Vector2f b, float width) {
    const Vector3f direction = ToPoint(b - a).GetNormalized();
    const Vector2f side{-direction.y * width / 2, direction.x * width / 2};
    AddQuad(state, {a + side, b + side, b - side, a - side});
}

void PrimitiveBuffer::AddLine(const DrawingState& state, const Vector3f& a, const Vector3f& b) {
    AddLines(state, std::array{a, b});
}

void PrimitiveBuffer::AddLineStrip(const DrawingState& state, std::span<const Vector3f> points) {
    if (points.size() < 2)
        return;
    Vector3f previous = state.transform.TransformPoint(points[0]);
    for (const Vector3f& point : points.subspan(1)) {
        const Vector3f next = state.transform.TransformPoint(point);
        AppendLine(previous, next);
        previous = next;
    }
    FindOrAddBatch(lines_, state).count += static_cast<uint32_t>(points.size()) - 1;
}

void PrimitiveBuffer::AddLines(const DrawingState& state, std::span<const Vector3f> points) {
    const size_t count = points.size() / 2;
    for (size_t i = 0; i < count; ++i)
        AppendLine(state.transform.TransformPoint(points[2 * i]),
                   state.transform.TransformPoint(points[2 * i + 1]));
    if (count > 0)
        FindOrAddBatch(lines_, state).count += static_cast<uint32_t>(count);
}

void PrimitiveBuffer::AddRectangleOutline(const DrawingState& state,
                                          const Core::Types::Composite::Rectangle& rectangle) {
    const float left = static_cast<float>(rectangle.left);
    const float top = static_cast<float>(rectangle.top);
    const float right = left + static_cast<float>(rectangle.GetWidth());
    const float bottom = top + static_cast<float>(rectangle.GetHeight());
    AddLineStrip(state, std::array<Vector3f, 5>{
                            {{left, top}, {right, top}, {right, bottom}, {left, bottom}, {left, top}}});
}

void PrimitiveBuffer::AddDashedLine(const DrawingState& state, const Vector3f& a, const Vector3f& b,
                                    float dash, float gap) {
    constexpr float MostDashes = 10000;
    const float length = (b - a).GetLength();
    const float period = dash + gap;
    if (!(length > 0))
        return;
    if (!(period > 0) || length / period > MostDashes) {
        AddLine(state, a, b);
        return;
    }
    const Vector3f direction = (b - a) / length;
    for (uint32_t i = 0; static_cast<float>(i) * period < length; ++i) {
        const float start = static_cast<float>(i) * period;
        AddLine(state, a + direction * start, a + direction * std::min(start + dash, length));
    }
}

void PrimitiveBuffer::AppendLine(const Vector3f& a, const Vector3f& b) {
    if (!wideLines_) {
        lines_.records.Add({{{a, b}, {b, a}}});
        return;
    }
    const LineRecord records[WideLineRecords] = {{{{a, b}, {b, a}}}, {{{b, a}, {b, a}}}, {{{a, b}, {a, b}}}};
    lines_.records.Append(records);
}

void PrimitiveBuffer::Clear() {
    triangles_.batches.Clear();
    triangles_.records.Clear();
    lines_.batches.Clear();
    lines_.records.Clear();
    highestLayer_ = 0;
}

} // namespace UI::Support
