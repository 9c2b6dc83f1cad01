/*
 * Spreads the braces of one truss face along its length. A pattern stands for a short sequence of
 * braces that repeats, and a layout says how many there are, how much room a diagonal takes and
 * how wide the gaps are. `LayOut` gets both for the same pattern and walks along the face, so they
 * have to agree on which braces are rungs. The results are distances from the start of the span;
 * the caller adds its own offset and the chords.
 */
#include "Model/Base/Trusses/TrussBracing.h"

#include <algorithm>
#include <span>

namespace Model::Base {

using Bracings = TrussShape::Bracings;

namespace {

constexpr int32_t MaxCount = 10'000;

/// One brace of a sequence that repeats: where its ends are, as parts of the room that it takes.
struct Element {
    float first;
    float second;
    bool isRung = false;
};

// A diagonal has its ends at opposite sides of its room. In a room from 0.04 to 0.54, `Forth`
// gives 0.54 on the first chord and 0.04 on the second, and `Back` gives the reverse.
constexpr Element Forth{1, 0};
constexpr Element Back{0, 1};
constexpr Element Rung{0.5f, 0.5f, true};

std::span<const Element> GetSequence(Bracings pattern) {
    static constexpr Element Diagonals[] = {Forth, Back};
    static constexpr Element Rungs[] = {Rung};
    static constexpr Element Pairs[] = {Forth, Rung, Back};
    static constexpr Element ZigZag[] = {Forth, Rung, Back, Rung};
    switch (pattern) {
    case Bracings::Diagonal:
        return Diagonals;
    case Bracings::Ladder:
        return Rungs;
    case Bracings::DiagonalLadder:
        return Pairs;
    case Bracings::ZigZagLadder:
        return ZigZag;
    default:
        return {};
    }
}

struct Layout {
    int32_t count = 0;
    float diagonal = 0; ///< The room that each takes.
    float start = 0;
    float gap = 0;
};

/// How often something fits, as a number that can be counted to.
int32_t GetCount(float quotient) {
    // The limit comes before the cast, because a float outside the range of int32_t has no defined
    // conversion. A quotient that is not a number fails the comparison and gives 0.
    return quotient >= 1 ? static_cast<int32_t>(std::min<float>(quotient, MaxCount)) : 0;
}

Layout LayOutDiagonals(float span, float diagonal, float rung, int32_t count) {
    if (count <= 0)
        count = GetCount(span / diagonal);
    else if (static_cast<float>(count) * diagonal > span)
        diagonal = span / static_cast<float>(count) - rung;
    // There is one gap more than there are braces, so both ends get one as well. A span of 2.2
    // holds 4 diagonals of 0.5, and the 0.2 that are left make 5 gaps of 0.04.
    const float gap = (span - static_cast<float>(count) * diagonal) / static_cast<float>(count + 1);
    return {count, diagonal, gap, gap};
}

/// With half a gap at both ends, or a whole one.
Layout LayOutRungs(float span, float diagonal, float rung, int32_t count, bool hasHalfGaps) {
    if (count <= 0)
        count = GetCount(span / diagonal);
    const float rest = span - static_cast<float>(count) * rung;
    // A count of 0 must not reach the division below. For a span of 2 with 4 rungs of 0.02, the
    // rest is 1.92: five whole gaps of 0.384, or gaps of 0.48 with 0.24 at both ends.
    if (count == 0 || !hasHalfGaps)
        return {count, 0, rest / static_cast<float>(count + 1), rest / static_cast<float>(count + 1)};
    const float gap = rest / static_cast<float>(count);
    return {count, 0, gap / 2, gap};
}

/// As many diagonals with rungs between them as were asked for. Where there is no room, the diagonals become
/// steeper.
Layout LayOutMixed(float span, float diagonal, float rung, int32_t count, int32_t rungCount) {
    const auto diagonalCount = static_cast<float>(count - rungCount);
    const float room = span - static_cast<float>(rungCount) * rung;
    if (diagonalCount * diagonal > room)
        diagonal = room / diagonalCount - rung;
    const float gap = std::max((room - diagonalCount * diagonal) / static_cast<float>(count), 0.0f);
    return {count, diagonal, gap / 2, gap};
}

/// As many as fit. `isPaired` leaves out every second rung.
Layout LayOutMixed(float span, float diagonal, float rung, bool isPaired) {
    if (span < diagonal)
        return {};
    float rest = span - diagonal;
    int32_t count = 1;
    // Each pass adds a rung and a diagonal, and for pairs perhaps another diagonal, hence the room
    // for three in the count. Unpaired, with a span of 2, diagonals of 0.5 and rungs of 0.02, the
    // rest goes from 1.5 to 0.98 to 0.46, which gives 5 braces and gaps of 0.092.
    while (rest >= diagonal + rung && count + 3 <= MaxCount) {
        rest -= diagonal + rung;
        count += 2;
        if (isPaired && rest >= diagonal) {
            rest -= diagonal + rung;
            ++count;
        }
    }
    const float gap = rest / static_cast<float>(count);
    return {count, diagonal, gap / 2, gap};
}

Layout LayOutFace(const TrussShape& shape, Bracings pattern, float span, int32_t count) {
    const float rung = shape.braceDiameter;
    // The clear width between the chords, crossed at 45 degrees, plus what the thickness of the
    // brace adds along the chord at that angle. A width of 0.29 with tubes of 0.05 and braces of
    // 0.02 gives about 0.218.
    const float diagonal = shape.width - 2 * shape.tubeDiameter + 1.4142135f * rung;
    // Put as a negation so that values that are not numbers end here too. Plain diagonals can do
    // with a brace diameter of 0, patterns with rungs can't.
    if (!(span > 0 && diagonal > 0) || (pattern != Bracings::Diagonal && !(rung > 0)))
        return {};
    switch (pattern) {
    case Bracings::Diagonal:
        return LayOutDiagonals(span, diagonal, rung, count);
    case Bracings::Ladder:
        return LayOutRungs(span, diagonal, rung, count, shape.type == TrussShape::Type::ClosePair);
    case Bracings::DiagonalLadder:
        if (count <= 0)
            return LayOutMixed(span, diagonal, rung, true);
        count -= count % 3 == 2; // No rung at the end.
        return LayOutMixed(span, diagonal, rung, count, count / 3);
    case Bracings::ZigZagLadder:
        if (count <= 0)
            return LayOutMixed(span, diagonal, rung, false);
        // An even count would end with a rung: 4 becomes 3, which is diagonal, rung, diagonal.
        count -= count % 2 == 0;
        return LayOutMixed(span, diagonal, rung, count, count / 2);
    default:
        return {};
    }
}

} // namespace

std::vector<TrussBracing::Brace> TrussBracing::LayOut(const TrussShape& shape, Bracings pattern, float span,
                                                      int32_t count) {
    const std::span<const Element> sequence = GetSequence(pattern);
    const Layout layout = LayOutFace(shape, pattern, span, std::min(count, MaxCount));
    std::vector<Brace> braces;
    float position = layout.start;
    for (int32_t i = 0; i < layout.count; ++i) {
        // An unknown pattern has an empty sequence, but its layout has a count of 0, so the
        // remainder is never taken with a size of 0.
        const Element& element = sequence[static_cast<size_t>(i) % sequence.size()];
        const float room = element.isRung ? shape.braceDiameter : layout.diagonal;
        braces.push_back({position + element.first * room, position + element.second * room});
        position += room + layout.gap;
    }
    return braces;
}

} // namespace Model::Base
