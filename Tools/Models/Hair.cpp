#include "Models/Head.h"
#include "Models/HeadSolids.h"
#include "Models/Sheet.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>
#include <ranges>

// Hair is a grid, so that its edge is as clean as drawn. Its columns stand around the head, and its rows lead
// from the edge to the whorl. In millimetres, until a part is finished.

namespace {

using Table = std::vector<std::pair<float, float>>;

constexpr float Degree = std::numbers::pi_v<float> / 180;
/// From here up, the head is a dome.
const Vector Temple{0, 120, -24};

/// Over the skin, at a point of the scalp. `edge` is how far away the edge is, `column` counts around the
/// head.
using GetThickness = std::function<float(const Vector& point, float azimuth, float edge, int column)>;

struct Style {
    Table edge; ///< Its height at each angle from the front, in degrees.
    uint32_t rowCount;
    bool hangs; ///< straight down, from the temples on
    float turn; ///< On the way to the whorl, in degrees.
    GetThickness getThickness;
};

/// Close together where the edge is steep.
std::vector<float> GetAzimuths() {
    std::vector<float> half;
    for (float angle = 0; angle < 179;) {
        half.push_back(angle);
        angle += angle < 47 ? 4 : angle < 90 ? 2.6f : 3.6f;
    }
    std::vector<float> azimuths = half;
    azimuths.push_back(180);
    for (size_t i = half.size() - 1; i > 0; --i)
        azimuths.push_back(360 - half[i]);
    return azimuths;
}

Vector GetHeading(float azimuth, float elevation) {
    return {std::sin(azimuth * Degree) * std::cos(elevation), std::sin(elevation),
            std::cos(azimuth * Degree) * std::cos(elevation)};
}

// Up the head, a place below the temples is a height, which is below 0, and one above them an angle, times
// this radius.
constexpr float DomeRadius = 95;
constexpr float Whorl = DomeRadius * 90 * Degree;

/// On the scalp, or where hair hangs.
Sheet::Point GetPoint(const Style& style, float azimuth, float place) {
    const Vector direction = GetHeading(azimuth, std::max(place, 0.0f) / DomeRadius);
    const Vector middle = Temple + Vector{0, std::min(place, 0.0f), 0};
    const Sheet::Point point = Meet(GetScalp(), middle + direction * 150, direction * -1.0f);
    if (!style.hangs || place >= 0)
        return point;
    // Never nearer to the axis than at the temples, and a little narrower at the ends.
    const float atTemple = (GetPoint(style, azimuth, 0).place - Temple).GetLength();
    const float distance = std::max((point.place - middle).GetLength(), atTemple) * (1 + 0.1f * place / 215);
    return {middle + direction * distance, direction};
}

/// The place of the edge.
float GetEdge(const Style& style, float azimuth) {
    const float height = Look(style.edge, azimuth > 180 ? 360 - azimuth : azimuth);
    if (height <= Temple.y)
        return height - Temple.y;
    float low = 0;
    float high = Whorl;
    for (int i = 0; i < 20; ++i) {
        const float middle = (low + high) / 2;
        if (GetPoint(style, azimuth, middle).place.y < height)
            low = middle;
        else
            high = middle;
    }
    return low;
}

/// How far hair at this place has turned towards the whorl, from 0 to 1. It hangs on the place alone, and
/// begins above the ears, or columns would cross.
float GetTurn(float place) {
    constexpr float Start = 20;
    return std::max(place - Start, 0.0f) / (Whorl - Start);
}

float GetDistance(const Vector& point, const std::vector<Vector>& ring) {
    float distance = 1e9f;
    for (size_t i = 0; i < ring.size(); ++i) {
        const Vector& start = ring[i];
        const Vector along = ring[(i + 1) % ring.size()] - start;
        const float part = std::clamp((point - start).Dot(along) / along.Dot(along), 0.0f, 1.0f);
        distance = std::min(distance, (point - start - along * part).GetLength());
    }
    return distance;
}

/// Locks are seen by their normals.
void SetNormals(Sheet& sheet) {
    const auto rows = sheet.rows;
    const size_t last = rows[0].size() - 1;
    for (size_t row = 0; row < rows.size(); ++row)
        for (size_t column = 0; column <= last; ++column) {
            const size_t before = column > 0 ? column - 1 : sheet.isRing ? last : 0;
            const size_t next = column < last ? column + 1 : sheet.isRing ? 0 : last;
            const Vector around = rows[row][next].place - rows[row][before].place;
            const Vector up = rows[std::min(row + 1, rows.size() - 1)][column].place -
                              rows[row == 0 ? 0 : row - 1][column].place;
            const Vector normal = GetDirection(around.Cross(up));
            sheet.rows[row][column].normal =
                normal * (normal.Dot(rows[row][column].normal) < 0 ? -1.0f : 1.0f);
        }
}

Surface Finish(const Sheet& sheet, const Vector& inside) {
    Surface surface = sheet.Close(inside);
    surface.Scale(Millimetre);
    return surface;
}

/// For plans.
void AddEdge(Surface& surface, const Style& style, const std::vector<float>& azimuths) {
    std::vector<Vector> line;
    for (size_t i = 0; i <= azimuths.size(); ++i) {
        const float azimuth = azimuths[i % azimuths.size()];
        const auto [point, normal] = GetPoint(style, azimuth, GetEdge(style, azimuth));
        line.push_back((point + normal * (style.getThickness(point, azimuth, 0, 1) + 2)) * Millimetre);
    }
    surface.lines.push_back(line);
}

Surface Comb(const Style& style) {
    const std::vector<float> azimuths = GetAzimuths();
    std::vector<float> starts;
    std::vector<Vector> edge;
    for (const float azimuth : azimuths) {
        starts.push_back(GetEdge(style, azimuth));
        edge.push_back(GetPoint(style, azimuth, starts.back()).place);
    }
    Sheet hair{.rows = {}, .isRing = true};
    for (uint32_t row = 0; row + 1 < style.rowCount; ++row) {
        // The first step is short: there the hair comes out of the skin.
        const float way =
            row == 0 ? 0
                     : 0.02f + 0.98f * static_cast<float>(row - 1) / static_cast<float>(style.rowCount - 2);
        hair.rows.emplace_back();
        for (size_t column = 0; column < azimuths.size(); ++column) {
            const float azimuth = azimuths[column];
            const float place = starts[column] + (Whorl - starts[column]) * way;
            const float turn = style.turn * (GetTurn(place) - GetTurn(starts[column]));
            Sheet::Point point = GetPoint(style, azimuth + turn, place);
            const float distance = GetDistance(point.place, edge);
            point.place += point.normal * (row == 0 ? -1
                                                    : style.getThickness(point.place, azimuth, distance,
                                                                         static_cast<int>(column)));
            hair.rows.back().push_back(point);
        }
    }
    const Vector whorl = GetPoint(style, 0, Whorl).place;
    const Sheet::Point tip{whorl + Vector{0, style.getThickness(whorl, 0, Whorl, 1), 0}, {0, 1, 0}};
    hair.rows.emplace_back(azimuths.size(), tip);
    SetNormals(hair);
    hair.rows.back().assign(azimuths.size(), tip);
    Surface surface = Finish(hair, HeadCentre);
    AddEdge(surface, style, azimuths);
    surface.Add(CreateBrows());
    return surface;
}

/// From the edge inwards.
float Rise(float from, float to, float distance, float length) {
    const float part = std::clamp(distance / length, 0.0f, 1.0f);
    return from + (to - from) * part * part * (3 - 2 * part);
}

/// 1 in the middle.
float GetBump(float distance, float width) {
    return std::exp(-distance * distance / (width * width));
}

/// Hair in the face, seen from the middle of the head below the nose. Angles are in degrees, upwards from
/// there.
struct Patch {
    float reach; ///< to both sides, from the front
    Table top;
    Table bottom;
    int columnCount;
    int rowCount;
    float thickness;
    float slope; ///< So far from its edge it has the full thickness.
};

Surface Comb(const Patch& patch) {
    const Vector middle{0, 50, 6};
    Sheet hair;
    for (int row = 0; row <= patch.rowCount; ++row) {
        std::vector<Sheet::Point> points;
        for (int column = 0; column <= patch.columnCount; ++column) {
            const float azimuth =
                patch.reach * (2 * static_cast<float>(column) / static_cast<float>(patch.columnCount) - 1);
            const float top = Look(patch.top, std::abs(azimuth));
            const float bottom = Look(patch.bottom, std::abs(azimuth));
            const float part = static_cast<float>(row) / static_cast<float>(patch.rowCount);
            const Vector direction = GetHeading(azimuth, (top + (bottom - top) * part) * Degree);
            points.push_back(Meet(GetBlindHead(), middle + direction * 150, direction * -1.0f));
        }
        hair.rows.push_back(points);
    }
    std::vector<Vector> edge;
    for (const Sheet::Point& point : hair.rows.front())
        edge.push_back(point.place);
    for (const auto& row : hair.rows)
        edge.push_back(row.back().place);
    for (const Sheet::Point& point : std::views::reverse(hair.rows.back()))
        edge.push_back(point.place);
    for (const auto& row : std::views::reverse(hair.rows))
        edge.push_back(row.front().place);
    for (auto& row : hair.rows)
        for (size_t column = 0; column < row.size(); ++column) {
            const float distance = GetDistance(row[column].place, edge);
            const float lock = column % 3 == 0 ? 0.15f * patch.thickness : 0;
            row[column].place +=
                row[column].normal *
                (distance < 0.1f ? -0.5f : Rise(0.5f, patch.thickness - lock, distance, patch.slope));
        }
    SetNormals(hair);
    Surface surface = Finish(hair, middle);
    surface.lines.push_back(edge);
    for (Vector& point : surface.lines.back())
        point = (point + GetDirection(point - middle) * 2) * Millimetre;
    return surface;
}

float GetLock(int column, float azimuth, float depth) {
    return (column % 3 == 0 ? -depth : 0) + 0.6f * std::sin(azimuth * Degree * 7) +
           0.5f * std::sin(azimuth * Degree * 11 + 1);
}

} // namespace

Surface CreateShortHair() {
    const Style style{.edge = {{0, 175},   {12, 176},  {24, 174}, {34, 167}, {42, 156}, {49, 142}, {55, 127},
                               {60, 113},  {64, 99},   {68, 88},  {73, 89},  {77, 107}, {82, 126}, {92, 134},
                               {102, 132}, {109, 117}, {114, 95}, {120, 72}, {132, 50}, {155, 38}, {180, 35}},
                      .rowCount = 12,
                      .hangs = false,
                      .turn = 45,
                      .getThickness = [](const Vector& point, float azimuth, float edge, int column) {
                          const bool isBehindEars = azimuth > 90 && azimuth < 270; // which lift the skin
                          const float top = Rise(3.8f, 9.3f, point.y - 130, 70);
                          const float wave = 8.5f * GetBump((point - Vector{-14, 200, 42}).GetLength(), 38);
                          const float parting =
                              4 * GetBump(point.x - 34, 5) * (point.y > 170 && point.z > -50);
                          const float full =
                              top + wave - parting + GetLock(column, azimuth, 1.4f + 0.19f * wave);
                          return Rise(isBehindEars ? 2 : 1.6f, full, edge, isBehindEars ? 12 : 30);
                      }};
    return Comb(style);
}

Surface CreateLongHair() {
    const Style style{.edge = {{0, 190},
                               {8, 187},
                               {20, 177},
                               {32, 164},
                               {42, 146},
                               {50, 120},
                               {57, 80},
                               {64, 30},
                               {72, -25},
                               {84, -36},
                               {100, -38},
                               {115, -46},
                               {130, -62},
                               {150, -86},
                               {180, -95}},
                      .rowCount = 14,
                      .hangs = true,
                      .turn = 0,
                      .getThickness = [](const Vector& point, float azimuth, float edge, int column) {
                          const float ear = 10 * GetBump(point.y - 95, 45) * GetBump(point.z + 18, 35);
                          const float parting = 4 * GetBump(point.x, 5) * (point.y > 120 && point.z > -50);
                          const float full = Rise(7, 13, 215 - point.y, 150) + ear - parting +
                                             GetLock(column, azimuth, 1.4f);
                          return Rise(1.3f, full, edge, 22);
                      }};
    return Comb(style);
}

Surface CreateMoustache() {
    return Comb({.reach = 34,
                 .top = {{0, 14}, {10, 14}, {20, 9}, {28, 2}, {34, -7}},
                 .bottom = {{0, 2}, {10, 1}, {20, -2}, {28, -8}, {34, -12}},
                 .columnCount = 20,
                 .rowCount = 5,
                 .thickness = 5,
                 .slope = 4});
}

Surface CreateBeard() {
    return Comb({.reach = 92,
                 .top = {{0, -15}, {14, -15}, {26, -10}, {40, -3}, {55, 4}, {70, 14}, {82, 33}, {92, 46}},
                 .bottom = {{0, -72}, {30, -64}, {60, -48}, {80, -28}, {92, -16}},
                 .columnCount = 36,
                 .rowCount = 9,
                 .thickness = 8,
                 .slope = 18});
}
