/*
 * Builds the skin, lids, eyes, lips and dark features of a head. The skin is meshed from a solid;
 * the other parts are sheets, grids of points placed by rays on the closed-eyed head or by the
 * sphere of the eyeball, each a little higher than what it covers. Parts that come in pairs are
 * drawn on the right, at negative x, and mirrored, except the glints. Lids are fitted to the
 * skin's triangles while these are in millimetres, so scaling to metres comes after.
 */
#include "Models/Head.h"

#include "Models/HeadSolids.h"
#include "Models/Sheet.h"

#include <algorithm>
#include <cmath>
#include <numbers>

// In millimetres, until a part is finished. What must be sharp is drawn on the head: eyes, lips, brows and
// nostrils.

namespace {

using Table = std::vector<std::pair<float, float>>;
using Point = Sheet::Point;
using Row = std::vector<Point>;

constexpr float Circle = 2 * std::numbers::pi_v<float>;

/// On the head, seen from the front, and a little over it.
Point Draw(float x, float y, float height) {
    // The ray starts before the tip of the nose, which is at about z 84, and runs backwards, so it
    // meets the foremost skin.
    Point point = Meet(GetBlindHead(), {x, y, 110}, {0, 0, -1});
    point.place += point.normal * height;
    return point;
}

/// Where the triangles are, which may be a little behind the solid.
float GetFront(const Surface& surface, float x, float y) {
    float front = -1000;
    for (size_t i = 0; i < surface.corners.size(); i += 3) {
        const Vector& a = surface.vertices[surface.corners[i]];
        const Vector b = surface.vertices[surface.corners[i + 1]] - a;
        const Vector c = surface.vertices[surface.corners[i + 2]] - a;
        // Twice the area seen from the front, negative for triangles that face backwards. toB and
        // toC tell how far along the two edges the point is: with edges (2, 0) and (0, 2) and the
        // point (0.5, 0.5) from their corner, area is 4 and both are 0.25.
        const float area = b.x * c.y - b.y * c.x;
        const float toB = ((x - a.x) * c.y - (y - a.y) * c.x) / area;
        const float toC = (b.x * (y - a.y) - b.y * (x - a.x)) / area;
        // A triangle seen edge-on has an area of 0, which spoils the divisions above; the first
        // test drops it.
        if (area > 0 && toB >= 0 && toC >= 0 && toB + toC <= 1)
            front = std::max(front, a.z + b.z * toB + c.z * toC);
    }
    return front;
}

/// What is drawn on the right, also on the left.
void AddOnBothSides(Surface& surface, const Sheet& sheet, Vector inside = HeadCentre) {
    surface.Add(sheet.Close(inside));
    inside.x *= -1;
    Sheet left = sheet;
    for (Row& row : left.rows)
        for (Point& point : row) {
            point.place.x *= -1;
            point.normal.x *= -1;
        }
    surface.Add(left.Close(inside));
}

// Eyes

/// The edge of the lids, seen from the front: two arcs between the corners. The outer one is a little higher.
Vector GetLidEdge(float angle) {
    const float x = 14.6f * std::cos(angle);
    // The first half circle is the upper lid, the second the lower one, so the angle must lie
    // between 0 and Circle. The sine is 0 at the corners, where the arcs meet.
    const float y = std::sin(angle) * (angle < Circle / 2 ? 6.2f : 4.8f);
    constexpr float Tilt = 3.5f * Circle / 360;
    // The outer corner, at x -14.6, rises by 0.9, and the inner one sinks as much. Callers find z
    // themselves.
    return {EyeCentre.x + x * std::cos(Tilt) + y * std::sin(Tilt),
            EyeCentre.y - x * std::sin(Tilt) + y * std::cos(Tilt), 0};
}

/// How far the white of the eye comes forwards. In the corners it leaves the ball, or one would look into a
/// gap.
float GetWhite(const Vector& place) {
    const Vector offset{place.x - EyeCentre.x, place.y - EyeCentre.y, 0};
    // At a corner, 14.6 from the middle, the ball comes only 6.5 before its centre, against 16 in
    // the middle. Beyond its radius 0 replaces the root of a negative number.
    const float ball = std::sqrt(std::max(EyeRadius * EyeRadius - offset.Dot(offset), 0.0f));
    return std::max(EyeCentre.z + ball, Draw(place.x, place.y, 0).place.z - 2);
}

/// Rings around the eye, from a lid's edge outwards.
Sheet CreateLids(const Surface& head) {
    constexpr int Columns = 30;
    Sheet lids{.rows = {}, .isRing = true};
    // Half a step off, so that no column falls on a corner. CreateWhite uses the same angles, so
    // its columns line up with these.
    const auto getAngle = [](int column) { return Circle * (static_cast<float>(column) + 0.5f) / Columns; };
    Row inner; // which gives them their thickness
    for (int column = 0; column < Columns; ++column) {
        const Vector edge = GetLidEdge(getAngle(column));
        const Vector offset{edge.x - EyeCentre.x, edge.y - EyeCentre.y, 0};
        inner.push_back(
            {{edge.x, edge.y, GetWhite(edge) - 0.6f}, GetDirection(Vector{0, 0, 1} - offset / EyeRadius)});
    }
    lids.rows.push_back(inner);
    // From the lid's edge at 0 to an oval on the skin at 1. The oval, 20.5 by 13, is larger than
    // the window of 14 by 8 that CreateHead cuts, so the last ring lands on skin.
    for (const float part : {0.0f, 0.055f, 0.12f, 0.24f, 0.42f, 0.68f, 1.0f}) {
        Row row;
        for (int column = 0; column < Columns; ++column) {
            const float angle = getAngle(column);
            const Vector edge = GetLidEdge(angle);
            const Vector oval = EyeCentre + Vector{20.5f * std::cos(angle), 13 * std::sin(angle), 0};
            const Vector place = edge + (oval - edge) * part;
            Point point = Draw(place.x, place.y, 0.1f);
            const float front = GetFront(head, point.place.x, point.place.y);
            // The last ring ends on the triangles, without a step. The others stay at least 0.35
            // before them, or the skin could poke through.
            point.place.z = part == 1 ? front : std::max(point.place.z, front + 0.35f);
            row.push_back(point);
        }
        lids.rows.push_back(row);
    }
    return lids;
}

// A strip along the upper lid alone, as the angles stay within the first half circle. In the
// middle it is about 0.5 mm wide.
Sheet CreateLashes() {
    constexpr int Columns = 14;
    Sheet lashes;
    for (const float part : {-0.005f, 0.075f}) {
        Row row;
        for (int column = 0; column <= Columns; ++column) {
            const float angle = Circle / 2 * (0.02f + 0.96f * static_cast<float>(column) / Columns);
            const Vector edge = GetLidEdge(angle);
            const Vector oval = EyeCentre + Vector{20.5f * std::cos(angle), 13 * std::sin(angle), 0};
            const Vector place = edge + (oval - edge) * part;
            row.push_back(Draw(place.x, place.y, 0.4f));
        }
        lashes.rows.push_back(row);
    }
    return lashes;
}

/// A ring or a disc on the eyeball.
Sheet CreateIris(const Vector& centre, std::initializer_list<float> radii, float height) {
    constexpr int Columns = 20;
    Sheet sheet{.rows = {}, .isRing = true};
    for (const float radius : radii) {
        Row row;
        for (int column = 0; column < Columns; ++column) {
            const float angle = Circle * static_cast<float>(column) / Columns;
            const Vector offset = centre + Vector{radius * std::cos(angle), radius * std::sin(angle), 0};
            // The root completes the offset to a vector as long as the radius: 14.7 forwards for
            // an offset of 6.3. So the centre needs a z of 0, and the offset must be shorter than
            // EyeRadius.
            const Vector normal =
                Vector{offset.x, offset.y, std::sqrt(EyeRadius * EyeRadius - offset.Dot(offset))} / EyeRadius;
            row.push_back({EyeCentre + Vector{0, 0.3f, 0} + normal * (EyeRadius + height), normal});
        }
        sheet.rows.push_back(row);
    }
    return sheet;
}

/// From the iris to a little behind the lids.
Sheet CreateWhite() {
    constexpr int Columns = 30;
    Sheet white{.rows = {}, .isRing = true};
    for (const float part : {0.0f, 0.55f, 1.0f}) {
        Row row;
        for (int column = 0; column < Columns; ++column) {
            const Vector edge =
                (GetLidEdge(Circle * (static_cast<float>(column) + 0.5f) / Columns) - EyeCentre) * 1.05f;
            const float distance = std::hypot(edge.x, edge.y);
            // The white begins at 6.1, just under the iris, which reaches 6.3. Towards a corner,
            // 15.3 away, that is 0.4 of the way; at the lower lid, 5 away, it would be 1.2, and
            // the limit keeps the rings in order.
            const float start = std::min(6.1f / distance, 0.97f);
            Vector place = EyeCentre + edge * (start + (1 - start) * part);
            place.z = GetWhite(place);
            row.push_back({place, GetDirection(place - EyeCentre)});
        }
        white.rows.push_back(row);
    }
    return white;
}

void SetNormal(Sheet& sheet, const Vector& normal) {
    for (Row& row : sheet.rows)
        for (Point& point : row)
            point.normal = GetDirection(normal);
}

// Mouth

const Table UpperLip{{0, 51.2f}, {4, 52}, {8, 51.6f}, {14, 50.3f}, {20, 49.3f}, {24.5f, 48.9f}};
const Table MiddleOfLips{{0, 46.3f}, {10, 45.9f}, {18, 46.7f}, {24.5f, 48.7f}};
const Table LowerLip{{0, 39.6f}, {6, 39.8f}, {12, 41.1f}, {18, 44}, {24.5f, 48.5f}};

Sheet CreateMouth(const std::function<float(float x, float part)>& getHeight, int rows,
                  const std::function<float(float part)>& getThickness) {
    constexpr int Columns = 22;
    Sheet sheet;
    for (int i = 0; i <= rows; ++i) {
        const float part = static_cast<float>(i) / static_cast<float>(rows);
        Row row;
        for (int column = 0; column <= Columns; ++column) {
            const float x = 24.5f * (2 * static_cast<float>(column) / Columns - 1);
            row.push_back(Draw(x, getHeight(std::abs(x), part), getThickness(part)));
        }
        sheet.rows.push_back(row);
    }
    return sheet;
}

// Brows

const Table BrowHeight{{12, 130.6f}, {16, 131.2f}, {24, 132.3f}, {36, 132.5f}, {50.5f, 128.4f}};
// To each side of BrowHeight, so 2.5 makes a brow 5 mm wide.
const Table BrowWidth{{12, 0.9f}, {16, 2.2f}, {24, 2.5f}, {36, 2.2f}, {50.5f, 0.3f}};

Sheet CreateBrow(float thickness) {
    constexpr int Columns = 12;
    Sheet brow;
    for (const float part : {-1.0f, -0.6f, 0.0f, 0.6f, 1.0f}) {
        Row row;
        for (int column = 0; column <= Columns; ++column) {
            const float x = 12 + 38.5f * static_cast<float>(column) / Columns;
            const float width = Look(BrowWidth, x);
            // A fifth of the height is left at the upper and lower edge. Narrow ends are thinner:
            // with a thickness of 1.6, the middle row is 1.6 high at x 24, but 0.72 at x 12.
            const float height = thickness * std::min(width / 2, 1.0f) * (1 - 0.8f * part * part);
            row.push_back(Draw(-x, Look(BrowHeight, x) + part * width, height));
        }
        brow.rows.push_back(row);
    }
    return brow;
}

// The rays go up from below the nose, as those of Draw come from the front and would miss its
// underside. The row of size 0 is a single point, which fills the oval.
Sheet CreateNostril() {
    constexpr int Columns = 10;
    Sheet nostril{.rows = {}, .isRing = true};
    for (const float size : {0.0f, 1.0f}) {
        Row row;
        for (int column = 0; column < Columns; ++column) {
            const float angle = Circle * static_cast<float>(column) / Columns;
            const float x = 1.9f * size * std::cos(angle);
            const float z = 3.2f * size * std::sin(angle);
            constexpr float Turn = 25 * Circle / 360;
            Point point = Meet(GetBlindHead(),
                               {-6.6f + x * std::cos(Turn) + z * std::sin(Turn), 55,
                                74.8f - x * std::sin(Turn) + z * std::cos(Turn)},
                               {0, 1, 0});
            point.place += point.normal * 0.6f;
            row.push_back(point);
        }
        nostril.rows.push_back(row);
    }
    return nostril;
}

} // namespace

Surface CreateHead() {
    // Through these magnifying glasses face, ears and chin look larger than the rest, and get more triangles.
    const auto magnify = [](const Vector& point) {
        Vector result = point;
        const auto look = [&](const Vector& centre, float size) {
            const Vector offset = point - centre;
            const float distance = std::max(offset.GetLength(), 0.001f);
            // Lengths triple close to the centre, while far away the push nears a constant 2 *
            // size. With a size of 35, a point 35 away moves by 44. Offsets start from the point
            // as given, so the order of the glasses does not matter.
            result += offset * (2 * size * (1 - std::exp(-distance / size)) / distance);
        };
        look({0, 82, 70}, 35);
        look({78, 92, -18}, 20);
        look({0, -5, 35}, 20);
        return result;
    };
    // The skin stays behind eyes and lips, which lie over it.
    const Solid window = Ellipsoid(EyeCentre + Vector{0, 0, 14}, {14, 8, 16});
    const Solid mouth = Limb({{{0, 46.8f, 68.5f}, 3}, {{-10, 46.4f, 67}, 3}, {{-18, 46.8f, 62.5f}, 1.5f}});
    const Solid skin = Cut(2, Cut(1.5f, GetBlindHead(), OnBothSides(mouth)), OnBothSides(window));
    // The box covers only the half at positive x, so the glass for the ear stands there too. Its
    // bottom at y -40 cuts off the neck, which goes on further down.
    Surface head(skin, {.minimum = {0, -40, -130},
                        .maximum = {95, 235, 100},
                        .cellSize = 1,
                        .maximumTriangleCount = 4200,
                        .symmetric = true,
                        .magnify = magnify});
    Surface face;
    AddOnBothSides(face, CreateLids(head));
    // Both are scaled before they are put together, or the lids would be scaled twice.
    face.Scale(Millimetre);
    head.Scale(Millimetre);
    head.Add(face);
    return head;
}

Surface CreateBrows() {
    Surface brows;
    AddOnBothSides(brows, CreateBrow(1.6f));
    brows.Scale(Millimetre);
    return brows;
}

Surface CreateEyes() {
    Surface eyes;
    AddOnBothSides(eyes, CreateWhite(), EyeCentre);
    Sheet glint = CreateIris({1.8f, 2, 0}, {0, 0.8f}, 0.6f);
    SetNormal(glint, {0.2f, 0.6f, 0.8f});
    eyes.Add(glint.Close(EyeCentre));
    // Moved by 64, not mirrored: its middle goes from about x -30.1 to 33.9, where a mirror would
    // give 30.1.
    for (Row& row : glint.rows) // The lamp is on the same side of both eyes.
        for (Point& point : row)
            point.place.x -= 2 * EyeCentre.x;
    eyes.Add(glint.Close({-EyeCentre.x, EyeCentre.y, EyeCentre.z}));
    eyes.Scale(Millimetre);
    return eyes;
}

Surface CreateLips() {
    const auto getHeight = [](float x, float part) {
        const float middle = Look(MiddleOfLips, x);
        return part < 0.5f ? Look(UpperLip, x) + (middle - Look(UpperLip, x)) * 2 * part
                           : middle + (Look(LowerLip, x) - middle) * (2 * part - 1);
    };
    const auto getThickness = [](float part) {
        // Comparing exactly works because CreateMouth gets 6 rows, and 3 / 6 is exactly 0.5. With
        // an odd number no row would be in the middle.
        return part == 0 || part == 1 ? 0.25f : part == 0.5f ? 1 : 0.5f;
    };
    Surface lips = CreateMouth(getHeight, 6, getThickness).Close({0, 48, 40});
    lips.Scale(Millimetre);
    return lips;
}

Surface CreateFeatures() {
    Surface features;
    AddOnBothSides(features, CreateIris({}, {0, 3.2f, 6.3f}, 0.5f), EyeCentre);
    AddOnBothSides(features, CreateLashes());
    AddOnBothSides(features, CreateNostril());
    AddOnBothSides(features, CreateBrow(1));
    Sheet line =
        CreateMouth([](float x, float) { return Look(MiddleOfLips, x); }, 1, [](float) { return 1.7f; });
    // Both rows start on the same curve and are parted here, by 1 mm in the middle and 0.25 at x
    // 24.5.
    for (const int side : {0, 1})
        for (Point& point : line.rows[side]) // thinner towards the corners
            point.place.y +=
                (0.5f - static_cast<float>(side)) * (1 - 0.75f * std::abs(point.place.x) / 24.5f);
    features.Add(line.Close({0, 48, 40}));
    features.Scale(Millimetre);
    return features;
}
