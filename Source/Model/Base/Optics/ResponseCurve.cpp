/*
 * Evaluates a curve of straight segments in both directions with one search: GetOutput and
 * GetInput call LookUp with the coordinates swapped. They read the points through GetPoints, which
 * puts the straight line in place of an empty list, and so does Serialize. Deserialize leaves the
 * list empty for points equal to that line, so such a curve compares equal to a default one.
 */
#include "Model/Base/Optics/ResponseCurve.h"

#include <algorithm>

namespace Model::Base {

namespace {

using Point = ResponseCurve::Point;

/// The points needn't be sorted: the first one that reaches the value counts.
float LookUp(const std::vector<Point>& points, float value, float Point::*from, float Point::*to) {
    const auto end = std::ranges::find_if(points, [&](const Point& point) { return value <= point.*from; });
    if (end == points.begin())
        return points.front().*to;
    if (end == points.end())
        return points.back().*to;
    // Here start < value <= end, so the divisor isn't zero. With (0, 0), (0.5, 0.2), (1, 1), an
    // input of 0.75 has part 0.5 and gives 0.6.
    const Point& start = *(end - 1);
    const float part = (value - start.*from) / ((*end).*from - start.*from);
    return start.*to + part * ((*end).*to - start.*to);
}

} // namespace

const std::vector<Point>& ResponseCurve::GetPoints() const {
    static const std::vector<Point> straight{{0, 0}, {1, 1}};
    return points_.empty() ? straight : points_;
}

float ResponseCurve::GetOutput(float input) const {
    return LookUp(GetPoints(), input, &Point::x, &Point::y);
}

float ResponseCurve::GetInput(float output) const {
    return LookUp(GetPoints(), output, &Point::y, &Point::x);
}

void ResponseCurve::Serialize(Core::IO::StreamWriter& writer) const {
    const std::vector<Point>& points = GetPoints();
    writer.Write<uint32_t>(static_cast<uint32_t>(points.size()));
    for (const Point& point : points)
        writer.Write<Point>(point);
}

ResponseCurve ResponseCurve::Deserialize(Core::IO::StreamingContext& context,
                                         Core::IO::StreamReader& reader) {
    std::vector<Point> points;
    const auto count = reader.Read<uint32_t>();
    // A count beyond the data stops at the reader's failure.
    while (points.size() < count && !context.IsFailed() && !reader.IsFailed())
        points.push_back(reader.Read<Point>());
    ResponseCurve curve;
    if (reader.IsFailed() || points.size() < 2)
        context.SetFailure(U"Not enough samples in curve.");
    else if (points != curve.GetPoints())
        curve.points_ = std::move(points);
    return curve;
}

} // namespace Model::Base
