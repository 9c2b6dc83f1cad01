#include "Model/Wizards/Clothes.h"

#include "Core/Types/Composite/Angles.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numbers>

// Clothes are cut for a person who stands upright, and then bent with the limbs. Each joint bends what is
// near it by a part of the angle, so that cloth stays smooth there and never cuts through itself, or a shirt
// through trousers.

namespace Model::Wizards {

using Core::Types::Composite::StoredDegree;
using Core::Types::Composite::Vector3f;

namespace {

constexpr float Circle = 2 * std::numbers::pi_v<float>;
constexpr size_t LimbCorners = 16;
constexpr size_t TorsoCorners = 24;

constexpr Vector3f X{1, 0, 0};

/// A level cross-section.
struct Section {
    float height;
    float radii[2]; ///< to the side and forwards
    float forwards; ///< where its middle is
    float exponent; ///< 2 is an ellipse, and higher ones come closer to the rectangle around it
    bool isDrawn = false;
};

/// From 0 to 1.
float Smooth(float part) {
    part = std::clamp(part, 0.0f, 1.0f);
    return part * part * (3 - 2 * part);
}

/// On the outline of a cross-section with the radius 1.
float Bulge(float value, float exponent) {
    return std::copysign(std::pow(std::abs(value), 2 / exponent), value);
}

/// How far a joint turns a point: 0 well before it, 1 well beyond it.
float GetShare(const Vector3f& offset, const Vector3f& along, const Vector3f& axis, float angle) {
    constexpr float Core = 15; // There, the angle would change too fast.
    const float across = std::hypot(offset.Dot(along.Cross(axis)), Core);
    // Wide enough, or the inner side would fold.
    const float span = std::max(2.5f, 1.5f * std::abs(angle));
    return Smooth(0.5f + std::atan2(offset.Dot(along), across) / span);
}

// Legs

constexpr float HipHeight = 833;
constexpr float KneeHeight = 451;
constexpr float Crotch = 765;
constexpr Vector3f Down{0, -1, 0};

/// Where a point of somebody who stands goes with the legs. Between these, it follows both.
Vector3f BendWithLegs(const Pose& pose, Vector3f point) {
    const Vector3f hip{0, HipHeight, 0};
    const Vector3f knee{0, KneeHeight, 0};
    const auto& [right, left] = pose.legs;
    const auto& [ownHip, ownKnee] = point.x < 0 ? right : left;
    const auto bend = [](const Vector3f& place, const Vector3f& joint, float degrees, Vector3f moved) {
        const float angle = degrees * StoredDegree;
        moved.RotateAround(X, -angle * GetShare(place - joint, Down, X, angle), joint);
        return moved;
    };
    const Vector3f lower = bend(point, knee, ownKnee, point);
    const Vector3f own = bend(point, hip, ownHip, lower);
    const Vector3f between = bend(point, hip, (right.hip + left.hip) / 2, lower);
    const float width = std::max(60 + 0.45f * (point.y - Crotch), 10.0f);
    const float share = std::max(Smooth(std::abs(point.x) / width), Smooth((Crotch - point.y) / 110));
    return between + (own - between) * share;
}

/// Of the left leg. Above the legs, both meet in the middle.
struct LegSection {
    float height;
    float side; ///< where its middle is
    float radii[2];
    float forwards;
    float exponent = 2;
};
constexpr LegSection Leg[] = {
    {66, 103, {50, 67}, 4},        {115, 103, {50, 61}, 1},       {170, 103, {50, 54}, 0},
    {240, 103, {53, 55}, -3},      {330, 103, {57, 59}, -2},      {385, 102, {59, 60}, 0},
    {425, 101, {60, 60}, 0},       {451, 100, {61, 61}, 0},       {477, 99, {61, 61}, 0},
    {517, 98, {63, 64}, 0},        {580, 95, {69, 70}, 0},        {640, 93, {75, 77}, 0},
    {680, 91, {79, 81}, 0},        {710, 90, {83, 84}, 0},        {735, 89, {86, 87}, 0},
    {755, 88, {87.5f, 89}, 0},     {772, 84, {91, 91}, 0, 2.1f},  {800, 79, {96, 93}, 0, 2.2f},
    {830, 75, {100, 94}, 0, 2.3f}, {860, 72, {102, 94}, 0, 2.4f}, {890, 69, {103, 94}, 0, 2.4f},
    {935, 65, {96, 86}, 0, 2.3f}};

constexpr float HemSlope = 0.28f; ///< It rests on the shoe.

/// What would be on the other side of the body lies in the middle. There is a corner where it begins.
std::vector<Vector3f> GetPoints(const LegSection& section) {
    const auto& [height, side, radii, forwards, exponent] = section;
    const auto& [width, depth] = radii;
    const bool isOneWithOther = width > side;
    // Below, the corners come back to their own places slowly.
    const float seam = isOneWithOther ? std::acos(-std::pow(side / width, exponent / 2))
                                      : Circle * 3 / 8 + 0.003f * std::max(height - 640, 0.0f);
    constexpr size_t Seam = 6;
    const float angles[] = {0,          Circle / 16,
                            Circle / 8, Circle * 3 / 16,
                            Circle / 4, (Circle / 4 + seam) / 2,
                            seam,       (seam + Circle / 2) / 2,
                            Circle / 2};
    std::vector<Vector3f> points;
    for (size_t i = 0; i < LimbCorners; ++i) {
        const size_t corner = std::min(i, LimbCorners - i);
        const float x = side + width * Bulge(std::cos(angles[corner]), exponent);
        const float z = depth * Bulge(std::sin(angles[corner]), exponent);
        points.push_back(
            {isOneWithOther && corner >= Seam ? 0 : x, height, forwards + (i == corner ? z : -z)});
    }
    return points;
}

// Torso and arms

constexpr Section Torso[] = {
    {884, {181, 106}, 0, 2.6f, true}, {930, {177, 104}, 1, 2.5f},  {1020, {166, 98}, 3, 2.4f},
    {1120, {172, 104}, 5, 2.4f},      {1230, {188, 112}, 4, 2.4f}, {1330, {206, 108}, 0, 2.4f},
    {1400, {209, 92}, -5, 2.3f},      {1440, {195, 76}, -8, 2.2f}, {1464, {164, 66}, -10, 2.1f},
    {1482, {112, 62}, -11, 2},        {1497, {68, 61}, -11, 2},    {1512, {56, 60}, -9, 2, true}};

Vector3f GetTorsoPoint(const Section& section, size_t corner) {
    const auto& [height, radii, forwards, exponent, isDrawn] = section;
    const float turn = Circle * static_cast<float>(corner) / TorsoCorners;
    return {radii[0] * Bulge(std::cos(turn), exponent), height,
            forwards + radii[1] * Bulge(std::sin(turn), exponent)};
}

/// Where the torso is at this place, to the left: on its triangles, or sleeves would end in spikes.
float GetSide(float height, float forwards) {
    const Section* above = std::begin(Torso) + 1;
    while (above->height < height)
        ++above;
    const Section& below = above[-1];
    const float part = (height - below.height) / (above->height - below.height);
    const auto getPoint = [&](size_t corner) {
        const Vector3f start = GetTorsoPoint(below, corner);
        return start + (GetTorsoPoint(*above, corner) - start) * part;
    };
    // From behind, over the left side, to the front.
    size_t corner = 3 * TorsoCorners / 4;
    const size_t last = corner + TorsoCorners / 2 - 1;
    while (corner < last && getPoint(corner + 1).z < forwards)
        ++corner;
    const Vector3f start = getPoint(corner);
    const Vector3f end = getPoint(corner + 1);
    return start.x + (end.x - start.x) * (forwards - start.z) / (end.z - start.z);
}

/// On the armhole of the left or the right side, or around it where the size isn't 1.
Vector3f GetHole(float mirror, float turn, float size = 1) {
    // What looks outwards when the arm hangs begins at the top.
    const float height = 1388 - mirror * size * 66 * std::cos(turn);
    const float forwards = -6 + size * 56 * std::sin(turn);
    return {mirror * GetSide(height, forwards), height, forwards};
}

/// The distance from the shoulder, and the radius there.
constexpr float ArmSections[][2] = {{110, 49}, {170, 48}, {230, 45}, {275, 43}, {302, 42}, {321, 41},
                                    {340, 41}, {367, 41}, {412, 40}, {500, 37}, {621, 32}};
/// Before these, parts of the way from the armhole to the first of them.
constexpr float ShoulderSections[] = {0, 0.06f, 0.25f, 0.5f, 0.75f};

/// A line along the sleeve, from under the torso to the cuff. It leaves the torso without an edge.
std::vector<Vector3f> GetSeam(const Pose::Arm& arm, float mirror, float turn) {
    const Vector3f along = (arm.elbow - arm.shoulder).GetNormalized();
    const Vector3f forearm = (arm.wrist - arm.elbow).GetNormalized();
    const Vector3f axis = along.Cross(forearm).GetNormalized();
    const float angle = along.AngleTo(forearm);
    const Vector3f direction = along.Cross(arm.front) * std::cos(turn) + arm.front * std::sin(turn);
    std::vector<Vector3f> sleeve;
    for (const auto& [place, radius] : ArmSections) {
        Vector3f point = arm.shoulder + along * place + direction * radius;
        point.RotateAround(axis, angle * GetShare(point - arm.elbow, along, axis, angle), arm.elbow);
        sleeve.push_back(point);
    }

    const Vector3f slope = (GetHole(mirror, turn, 0.9f) - GetHole(mirror, turn, 1.1f)).GetNormalized();
    const Vector3f around = GetHole(mirror, turn + 0.1f) - GetHole(mirror, turn - 0.1f);
    const Vector3f outwards = slope.Cross(around).GetNormalized();
    const Vector3f hole = GetHole(mirror, turn);
    const Vector3f& end = sleeve.front();
    const float rise = (end - hole).Dot(slope);
    // Inside the torso where a hanging arm lies on it.
    const Vector3f start = hole + outwards * std::clamp((rise - 35) / 5, -8.0f, 1.5f);
    const float length = (end - start).GetLength();
    const Vector3f firstWay = slope * std::clamp(2 * rise, 0.0f, length);
    std::vector<Vector3f> seam{start - slope * 3 - outwards * 8};
    for (const float t : ShoulderSections) {
        const float u = 1 - t;
        seam.push_back(start * (u * u * (1 + 2 * t)) + firstWay * (u * u * t) + end * (t * t * (1 + 2 * u)) -
                       along * (length * t * t * u));
    }
    seam.insert(seam.end(), sleeve.begin(), sleeve.end());
    return seam;
}

void AddSleeve(Cloth& shirt, const Pose::Arm& arm, float mirror) {
    std::vector<Cloth::Ring> rings(1 + std::size(ShoulderSections) + std::size(ArmSections));
    for (size_t corner = 0; corner < LimbCorners; ++corner) {
        const float turn = Circle * static_cast<float>(corner) / LimbCorners;
        const std::vector<Vector3f> seam = GetSeam(arm, mirror, turn);
        for (size_t i = 0; i < rings.size(); ++i)
            rings[i].points.push_back(seam[i]);
    }
    rings.back().isDrawn = true;
    shirt.AddTube(rings, true);
}

} // namespace

Cloth CreateShirt(const Pose& pose) {
    Cloth shirt;
    std::vector<Cloth::Ring> rings;
    for (const Section& section : Torso) {
        rings.push_back({{}, section.isDrawn});
        for (size_t i = 0; i < TorsoCorners; ++i)
            rings.back().points.push_back(BendWithLegs(pose, GetTorsoPoint(section, i)));
    }
    shirt.AddTube(rings);
    AddSleeve(shirt, pose.arms[0], -1);
    AddSleeve(shirt, pose.arms[1], 1);
    return shirt;
}

Cloth CreateTrousers(const Pose& pose) {
    std::vector<Cloth::Ring> right;
    std::vector<Cloth::Ring> left;
    for (const LegSection& section : Leg) {
        right.emplace_back();
        left.emplace_back();
        const std::vector<Vector3f> points = GetPoints(section);
        for (size_t i = 0; i < LimbCorners; ++i) {
            const auto bend = [&](Vector3f point, float mirror) {
                point.x *= mirror;
                if (section.height == Leg[0].height)
                    point.y += HemSlope * std::max(point.z, 0.0f);
                return BendWithLegs(pose, point);
            };
            left.back().points.push_back(bend(points[i], 1));
            right.back().points.push_back(bend(points[(LimbCorners - i) % LimbCorners], -1));
        }
    }
    right.front().isDrawn = left.front().isDrawn = true;
    Cloth trousers;
    trousers.AddTube(right);
    trousers.AddTube(left);
    return trousers;
}

} // namespace Model::Wizards
