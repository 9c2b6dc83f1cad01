/*
 * Lays a surface of triangles around a limb that is given as a row of rings. Add puts the rings of
 * half balls before or behind them, keeps the whole row in rings_, joins each ring to the next by
 * cells and closes flat ends with caps. GetPoint is the base of all positions and normals. The
 * helpers read rings_ and the four limits, so Add sets these before it makes the first cell, and
 * each call replaces those of the last one.
 */
#include "Model/Wizards/Tube.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace Model::Wizards {

using Base::BodyModel;
using Base::BodyModelBuilder;

namespace {

constexpr Tube::Vector3f Forwards{0, 0, 1};
// Has to match the number of pairs in AddHalfBall, for Add finds the ends of the limb by it.
constexpr uint32_t BallRings = 3;

/// Before the first ring or behind the last one.
void AddHalfBall(std::vector<Tube::Ring>& rings, bool isStart, Tube::End end) {
    const Tube::Ring edge = isStart ? rings.front() : rings.back();
    const float size = end == Tube::End::HiddenBall ? 0.96f : 1; // or both balls would look out in turn
    std::vector<Tube::Ring> ball;
    // Sine and cosine of 30, 60 and 90 degrees. Behind a ring at 385 with radii 50 and 66, a drawn
    // ball gets rings at 410, 428.3 and 435, whose radii to the side are 43.3, 25 and 0. The last
    // one is the tip, which GetNormal and AddCell know by its radius of 0.
    for (const auto& [distance, width] : {std::pair{0.5f, 0.866f}, {0.866f, 0.5f}, {1.0f, 0.0f}})
        ball.push_back({edge.place + (isStart ? -1 : 1) * distance * size * edge.radii[0],
                        {width * size * edge.radii[0], width * size * edge.radii[1]},
                        edge.forwards});
    // Places have to ascend along the whole row, so at the start the tip comes first.
    if (isStart)
        std::reverse(ball.begin(), ball.end());
    rings.insert(isStart ? rings.begin() : rings.end(), ball.begin(), ball.end());
}

} // namespace

// The limb must not run along z: the cross product would be zero and the tube would have no width
// to the side.
Tube::Tube(const Vector3f& origin, const Vector3f& direction, uint32_t cornerCount)
    : origin_(origin), along_(direction.GetNormalized()), side_(along_.Cross(Forwards)),
      cornerCount_(cornerCount) {}

// Needs at least one ring, since the balls copy the outermost one and the last index is the size
// less 1.
void Tube::Add(BodyModelBuilder& builder, End start, std::vector<Ring> rings, End end) {
    if (start != End::Flat)
        AddHalfBall(rings, true, start);
    if (end != End::Flat)
        AddHalfBall(rings, false, end);
    rings_ = std::move(rings);
    // Two rings with a ball at the start and a flat end make five: the limb is 3 to 4 and drawn
    // are 0 to 4. With a hidden ball the drawn part starts at 3.
    const uint32_t last = static_cast<uint32_t>(rings_.size()) - 1;
    firstOfLimb_ = start == End::Flat ? 0 : BallRings;
    lastOfLimb_ = end == End::Flat ? last : last - BallRings;
    firstDrawn_ = start == End::HiddenBall ? firstOfLimb_ : 0;
    lastDrawn_ = end == End::HiddenBall ? lastOfLimb_ : last;
    for (uint32_t ring = 0; ring < last; ++ring)
        for (uint32_t corner = 0; corner < cornerCount_; ++corner)
            AddCell(builder, ring, corner);
    if (start == End::Flat)
        AddCap(builder, 0, -1);
    if (end == End::Flat)
        AddCap(builder, last, 1);
}

Tube::Vector3f Tube::GetPoint(uint32_t ring, uint32_t corner) const {
    const Ring& place = rings_[ring];
    // Corners may exceed the count, as the neighbours in GetNormal and AddCell do; the remainder
    // brings them round.
    const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(corner % cornerCount_) /
                        static_cast<float>(cornerCount_);
    // An exponent of 2 changes nothing. With 4, the point at 45 degrees moves from 0.707 to 0.841
    // of each radius, towards the corner of the rectangle.
    const auto bulge = [&](float value) {
        return std::copysign(std::pow(std::abs(value), 2 / place.exponent), value);
    };
    const float forwards = place.radii[1] * bulge(std::sin(angle)) + place.forwards;
    // Only the front half is shifted, in proportion to how far it stands out: a rise of 0.1 moves
    // a point 60 forwards by 6 along the limb.
    return origin_ + along_ * (place.place + place.rise * std::max(forwards, 0.0f)) +
           side_ * (place.radii[0] * bulge(std::cos(angle))) + Forwards * forwards;
}

/// At right angles to the lines between the neighbours. The balls have no say in those of the limb.
Tube::Vector3f Tube::GetNormal(uint32_t ring, uint32_t corner) const {
    // All corners of a tip coincide, so the differences below would give no direction.
    if (rings_[ring].radii[0] == 0)
        return along_ * (ring == 0 ? -1.0f : 1.0f);
    const uint32_t before = ring == 0 || ring == firstOfLimb_ ? ring : ring - 1;
    const uint32_t after = ring + 1 == rings_.size() || ring == lastOfLimb_ ? ring : ring + 1;
    // Adding the count first keeps corner 0 from wrapping below zero.
    const Vector3f around = GetPoint(ring, corner + 1) - GetPoint(ring, corner + cornerCount_ - 1);
    return (GetPoint(after, corner) - GetPoint(before, corner)).Cross(around).GetNormalized();
}

/// As wide everywhere as in the middle.
BodyModel::Vector2f Tube::GetTexturePoint(uint32_t ring, uint32_t corner) const {
    const auto& radii = rings_[rings_.size() / 2].radii;
    // Not wrapped as in GetPoint: the last cell ends at 1, where 0 would run the whole picture
    // backwards through it.
    const float part = static_cast<float>(corner) / static_cast<float>(cornerCount_);
    return {part * (radii[0] + radii[1]) * std::numbers::pi_v<float> * Unit, rings_[ring].place * Unit};
}

/// Two triangles between two rings.
void Tube::AddCell(BodyModelBuilder& builder, uint32_t ring, uint32_t corner) const {
    using Corner = std::pair<uint32_t, uint32_t>;
    const uint32_t nextRing = ring + 1;
    const uint32_t next = corner + 1;
    // Bit 1 of the edges is the line from the first to the second corner, 2 from the second to the
    // third, 4 from the third to the first.
    const auto add = [&](const Corner(&corners)[3], uint32_t edges) {
        BodyModel::TexturedTriangle triangle;
        for (int i = 0; i < 3; ++i) {
            const auto& [row, column] = corners[i];
            triangle.triangle.positions[i] = GetPoint(row, column);
            triangle.triangle.normals[i] = GetNormal(row, column);
            triangle.textureCoordinates[i] = GetTexturePoint(row, column);
        }
        triangle.edges = static_cast<BodyModel::EdgeBits>(edges);
        builder.AddTexturedTriangle(triangle);
    };
    // With 16 corners these are 0, 4, 8 and 12. The count must be at least 4, or the remainder
    // divides by 0, and a multiple of 4 for exactly four lines.
    const bool isLine = corner % (cornerCount_ / 4) == 0 && ring >= firstDrawn_ && nextRing <= lastDrawn_;
    const bool isTip = rings_[nextRing].radii[0] == 0;
    // A drawn ring is a line of the cell that begins at it. The last ring begins none, so the cell
    // before it draws the line.
    const bool endsHere = nextRing + 1 == rings_.size() && rings_[nextRing].isDrawn;
    if (!isTip)
        add({{ring, corner}, {nextRing, corner}, {nextRing, next}}, isLine * 1u | endsHere * 2u);
    // At a tip one of the two triangles has no area and is left out. At the far tip this one
    // remains alone and takes over the line along the limb.
    if (rings_[ring].radii[0] != 0)
        add({{ring, corner}, {nextRing, next}, {ring, next}},
            (isTip && isLine) * 1u | rings_[ring].isDrawn * 4u);
}

void Tube::AddCap(BodyModelBuilder& builder, uint32_t ring, float way) const {
    const Vector3f normal = along_ * way;
    const Vector3f centre = origin_ + along_ * rings_[ring].place + Forwards * rings_[ring].forwards;
    for (uint32_t corner = 0; corner < cornerCount_; ++corner) {
        // Swapped by the direction, so that either cap looks away from the limb.
        const Vector3f a = GetPoint(ring, way < 0 ? corner : corner + 1);
        const Vector3f b = GetPoint(ring, way < 0 ? corner + 1 : corner);
        builder.AddTexturedTriangle({{{centre, a, b}, {normal, normal, normal}}, {}, 0});
    }
}

} // namespace Model::Wizards
