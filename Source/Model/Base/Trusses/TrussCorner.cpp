/*
 * Builds both legs of a corner from one cross-section. The chords of the first leg run along x;
 * the second leg is the same set of points, rotated about y. Both end in shared points on the
 * mitre plane, where a ring of braces joins them, and each leg then gets its own braces, its end
 * and a guide line.
 */
#include "Model/Base/Trusses/TrussCorner.h"

#include "Core/Types/Composite/Angles.h"

#include <cmath>

namespace Model::Base {

void TrussCorner::Build() {
    const float turn = 180 - shape_.circleAngle;
    const float tangent = std::tan(turn / 2 * Core::Types::Composite::Degree);
    // The stored length counts from the outer edge of the mitre, which lies behind the origin. At
    // 90 degrees the tangent is 1, so a length of 0.5 with a width of 0.29 leaves 0.355 from the
    // origin.
    const float length = shape_.length - shape_.width * tangent / 2;
    if (!(std::abs(tangent) <= 100 && length > 0))
        return;

    const float w = shape_.GetHalfWidth();
    const float h = shape_.GetHalfHeight();
    const bool hasFour = shape_.type == TrussShape::Type::FourChordCorner;
    const uint32_t count = hasFour ? 4 : 3;
    const Vector3f chords[] = {{0, h, -w}, {0, h, w}, {0, -h, hasFour ? w : 0}, {0, -h, -w}};
    // The second leg mirrors the first one.
    const uint32_t partners[] = {1, 0, hasFour ? 3u : 2u, 2};

    const float angle = shape_.circleAngle * Core::Types::Composite::Degree;
    const float sine = std::sin(angle);
    const float cosine = std::cos(angle);
    const auto rotate = [sine, cosine](const Vector3f& point) {
        return Vector3f{point.x * cosine - point.z * sine, point.y, point.x * sine + point.z * cosine};
    };

    Vector3f ends[2][4];    // Of each leg.
    Vector3f insides[2][4]; // Where the braces are near the ends.
    Vector3f mitre[4];
    for (uint32_t i = 0; i < count; ++i) {
        ends[0][i] = chords[i] + Vector3f{length, 0, 0};
        insides[0][i] = chords[i] + Vector3f{length - shape_.GetBraceInset(), 0, 0};
        ends[1][i] = rotate(ends[0][i]);
        insides[1][i] = rotate(insides[0][i]);
        // A chord on the inner side stops before the origin and one on the outer side runs past
        // it, each in proportion to its z.
        mitre[i] = chords[i] + Vector3f{chords[i].z * tangent, 0, 0};
    }
    for (int leg = 0; leg < 2; ++leg) {
        for (uint32_t i = 0; i < count; ++i) {
            const Vector3f& end = mitre[leg == 0 ? i : partners[i]];
            builder_.AddChordSegment(ends[leg][i], end);
            tubes_.Add(TrussTubes::Chord, ends[leg][i], end,
                       {.noEndCap = true, .hideEndRing = true, .endCut = turn / (leg == 0 ? -2 : 2)});
        }
    }

    for (uint32_t i = 0; i < count; ++i)
        tubes_.AddBrace(mitre[i], mitre[(i + 1) % count]);
    for (int leg = 0; leg < 2; ++leg) {
        const auto& inside = insides[leg];
        if (hasFour) {
            // The indices differ by leg for the same reason as `partners`, so that both legs have
            // their diagonals on the same faces. The inner face gets none.
            tubes_.AddBrace(inside[leg == 0 ? 3 : 2], mitre[0]);
            tubes_.AddBrace(inside[leg == 0 ? 0 : 1], mitre[1]);
            tubes_.AddBrace(inside[leg == 0 ? 3 : 2], mitre[2]);
        } else {
            tubes_.AddBrace(inside[2], mitre[0]);
            tubes_.AddBrace(inside[leg == 0 ? 0 : 1], mitre[1]);
            tubes_.AddBrace(inside[2], mitre[1]);
            for (int i = 0; i < 3; ++i)
                tubes_.AddBrace(inside[i], inside[(i + 1) % 3]);
        }
        const Vector3f outwards = leg == 0 ? Vector3f{1, 0, 0} : Vector3f{cosine, 0, sine};
        if (hasFour)
            tubes_.AddEndPiece(ends[leg], outwards);
        builder_.AddGuideLine(outwards * length, outwards);
    }
}

} // namespace Model::Base
