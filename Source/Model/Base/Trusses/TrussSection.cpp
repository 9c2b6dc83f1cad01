/*
 * Turns the numbers of a shape into a straight truss or an arc. The constructor picks the chords
 * and settles length, radius and segments, on which the other methods rely. `GetPoint` maps a
 * distance along the middle to a place in space, so chords, ends and bracings need not know
 * whether the truss is curved. An arc is drawn as a polygon, and braces are placed on the same
 * polygon as the chords they touch.
 */
#include "Model/Base/Trusses/TrussSection.h"

#include "Core/Types/Composite/Angles.h"
#include "Model/Base/Trusses/TrussBracing.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Model::Base {

using Type = TrussShape::Type;

bool TrussSection::IsSection(Type type) {
    constexpr Type Types[] = {
        Type::Tube,       Type::TwoChords,         Type::ThreeChords,       Type::ClosePair,
        Type::FourChords, Type::SingleChordInside, Type::SingleChordOutside};
    return std::ranges::find(Types, type) != std::end(Types);
}

TrussSection::TrussSection(const TrussShape& shape, BodyModelBuilder& builder)
    : shape_(shape), builder_(builder), tubes_(shape, builder) {
    const float w = shape.GetHalfWidth();
    const float h = shape.GetHalfHeight();
    float diameter = shape.circleDiameter; // Of the line through the middle; the stored one is outside.
    switch (shape.type) {
    case Type::Tube:
        chords_ = {{0, 0}};
        diameter -= shape.tubeDiameter;
        break;
    case Type::TwoChords:
        chords_ = {{0, -w}, {0, w}};
        break;
    case Type::ThreeChords:
        chords_ = {{-h, 0}, {h, -w}, {h, w}};
        break;
    case Type::ClosePair:
        // The middles of the upper pair are 1.4 tube diameters apart, which leaves 0.4 of a
        // diameter between the tubes.
        chords_ = {{h, -0.7f * shape.tubeDiameter}, {h, 0.7f * shape.tubeDiameter}, {-h, w}, {-h, -w}};
        break;
    case Type::SingleChordInside:
        chords_ = {{0, -w}, {-h, w}, {h, w}};
        break;
    case Type::SingleChordOutside:
        chords_ = {{0, w}, {-h, -w}, {h, -w}};
        break;
    default:
        chords_ = {{h, -w}, {h, w}, {-h, w}, {-h, -w}};
    }
    // The middle line lies half a width inside the outer edge, on both sides of the circle. An
    // outer diameter of 4 with a width of 0.29 gives 3.71, so a radius of 1.855.
    if (shape.type != Type::Tube && shape.type != Type::ClosePair)
        diameter -= shape.width;

    // A circle that is no wider than the truss itself has no middle line, so such a shape is built
    // straight with its stored length.
    isCurved_ = shape.circleAngle > 0 && diameter > 0;
    length_ = shape.length;
    if (!isCurved_)
        return;
    angle_ = std::min(shape.circleAngle, 360.0f);
    radius_ = diameter / 2;
    // No segment turns by more than 5 degrees. An arc of 90 degrees gets 19 segments of about 4.74
    // degrees, and each end is cut by half of that, about 2.37.
    segmentCount_ = static_cast<uint32_t>(angle_ * 0.2f + 1);
    length_ = radius_ * Core::Types::Composite::StoredDegree * angle_;
    cut_ = angle_ / static_cast<float>(segmentCount_) / 2;
}

// Distances are measured along the middle also for chords further in or out, so equal distances
// lie at the same angle on every chord. `segmentCount` chooses the polygon: the points lie on its
// edges, not on the true circle.
BodyModel::Vector3f TrussSection::GetPoint(const Line& line, float distance, uint32_t segmentCount) const {
    if (!isCurved_)
        return {distance - length_ / 2, line.y, line.z};
    if (shape_.type == Type::ClosePair)
        return {}; // There are no such arcs.
    // An arc is a polygon: the point lies between two of its corners.
    const float step = length_ / static_cast<float>(segmentCount);
    // The small addition keeps a distance that should hit a corner from falling into the segment
    // before it through rounding. With steps of 0.5, a distance of 1.25 gives segment 2 and a part
    // of 0.5, halfway between corners 2 and 3.
    const auto segment = static_cast<uint32_t>(std::max(double{distance} / step + 0.001, 0.0));
    const float part = (distance - static_cast<float>(segment) * step) / step;
    const auto getCorner = [&](uint32_t corner) {
        const double angle = double{angle_} * corner / segmentCount * std::numbers::pi / 180;
        const float radius = radius_ + line.z;
        return Vector3f{radius * static_cast<float>(std::cos(angle)), line.y,
                        radius * static_cast<float>(std::sin(angle))};
    };
    return getCorner(segment) * (1 - part) + getCorner(segment + 1) * part;
}

void TrussSection::Build() {
    AddConnections();
    AddChords();
    if (length_ > 0.1f)
        AddEnds();
    AddBracings();
}

void TrussSection::AddConnections() {
    // The guide lines point outwards along the arc. Taken from the drawn polygon, their direction
    // would be off by half a segment, over 2 degrees at 90 degrees with 19 segments.
    constexpr uint32_t Steps = 3600; // An arc turns very little from one to the next.
    const auto add = [this](float distance, float inside) {
        const Vector3f point = GetPoint({}, distance, Steps);
        builder_.AddGuideLine(point, point - GetPoint({}, inside, Steps));
    };
    add(0, length_ / Steps);
    add(length_, length_ - length_ / Steps);
}

void TrussSection::AddChords() {
    const float step = length_ / static_cast<float>(segmentCount_);
    for (uint32_t segment = 0; segment < segmentCount_; ++segment) {
        const bool isFirst = segment == 0;
        const bool isLast = segment + 1 == segmentCount_;
        Vector3f centre;
        for (uint32_t chord = 0; chord < chords_.size(); ++chord) {
            const Vector3f start = GetChordPoint(chord, static_cast<float>(segment) * step);
            const Vector3f end = GetChordPoint(chord, static_cast<float>(segment + 1) * step);
            builder_.AddChordSegment(start, end);
            // Caps and visible rings belong to the two outer ends only; the joints between
            // segments have neither. The cuts also apply to the outer ends, which makes them flush
            // with a plane through the centre of the circle. On a straight truss the cut is 0.
            tubes_.Add(TrussTubes::Chord, start, end, {!isFirst, !isLast, !isFirst, !isLast, -cut_, cut_});
            centre += start;
        }
        // The start of the middle segment, averaged over the chords. With 19 segments that is
        // corner 9, a little before the true middle. Arcs below 5 degrees have a single segment
        // and set no centre point.
        if (segmentCount_ > 1 && segment == segmentCount_ / 2)
            builder_.SetCenterPoint(centre / static_cast<float>(chords_.size()));
    }
}

void TrussSection::AddEnds() {
    const float inset = shape_.GetBraceInset();
    const auto addBrace = [this](uint32_t chord, uint32_t other, float end, float inside) {
        const Vector3f start = GetChordPoint(chord, inside);
        // The direction is taken between the chords at the very end and moved inwards, so the
        // brace stays parallel to the end plane on an arc too.
        tubes_.Add(TrussTubes::Brace, start, start + GetChordPoint(other, end) - GetChordPoint(chord, end),
                   {true, true, true, false, -cut_, cut_});
    };
    const auto addPiece = [this](bool isReversed, float end, float inside) {
        Vector3f corners[4];
        for (uint32_t i = 0; i < 4; ++i)
            corners[i] = GetChordPoint(isReversed ? 3 - i : i, end);
        tubes_.AddEndPiece(corners, (corners[0] - GetChordPoint(isReversed ? 3 : 0, inside)).GetNormalized());
    };
    // `AddEndPiece` wants the corners counter-clockwise as seen from outside. The two ends look in
    // opposite directions, so one of them needs the reverse order; on an arc it is the other one,
    // because there z leads away from the centre.
    if (shape_.type == Type::FourChords) {
        addPiece(!isCurved_, 0, 0.1f);
        addPiece(isCurved_, length_, length_ - 0.1f);
        return;
    }
    for (const auto& [end, inside] : {std::pair{0.0f, inset}, std::pair{length_, length_ - inset}}) {
        if (shape_.type == Type::ClosePair) {
            addBrace(1, 2, end, inside);
            addBrace(3, 0, end, inside);
        } else {
            const auto count = static_cast<uint32_t>(chords_.size());
            // Two chords need one brace, since going round would draw it twice. A single tube gets
            // none.
            for (uint32_t i = 0; i < (count == 2 ? 1 : count == 3 ? 3u : 0u); ++i)
                addBrace(i, (i + 1) % count, end, inside);
        }
    }
}

void TrussSection::AddBracings() {
    using Bracings = TrussShape::Bracings;
    const int32_t sides = shape_.verticalBracingCount;
    switch (shape_.type) {
    case Type::Tube:
        break;
    case Type::TwoChords:
        AddBracing(Bracings::Diagonal, 0, 1, shape_.topBracingCount);
        break;
    // The sides go from chord 1 to 2 and from 3 to 0, so one begins at the top and the other at
    // the bottom. Their diagonals therefore lean opposite ways.
    case Type::ClosePair:
        AddBracing(Bracings::Diagonal, 1, 2, sides);
        AddBracing(Bracings::Ladder, 2, 3, shape_.bottomBracingCount);
        AddBracing(Bracings::Diagonal, 3, 0, sides);
        break;
    case Type::FourChords:
        AddBracing(shape_.topBracings, 0, 1, shape_.topBracingCount);
        AddBracing(shape_.verticalBracings, 1, 2, sides);
        AddBracing(shape_.bottomBracings, 2, 3, shape_.bottomBracingCount);
        AddBracing(shape_.verticalBracings, 3, 0, sides);
        break;
    default: // Three chords
        AddBracing(shape_.verticalBracings, 0, 1, sides);
        AddBracing(shape_.topBracings, 1, 2, shape_.topBracingCount);
        AddBracing(shape_.verticalBracings, 2, 0, sides);
    }
}

void TrussSection::AddBracing(TrussShape::Bracings pattern, uint32_t chord, uint32_t other, int32_t count) {
    // Left free at both ends. With tubes of 0.05 and braces of 0.02, a truss of 3 has 2.86 for its
    // bracing. When nothing is left the span is not positive, and `LayOut` returns no braces.
    const float start = shape_.tubeDiameter + shape_.braceDiameter;
    for (const auto& [first, second] : TrussBracing::LayOut(shape_, pattern, length_ - 2 * start, count))
        tubes_.AddBrace(GetChordPoint(chord, start + first), GetChordPoint(other, start + second));
}

} // namespace Model::Base
