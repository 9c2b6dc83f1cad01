/*
 * Draws the parts that the truss meshes share: single tubes, braces and the pieces that close four
 * chords. Diameters come from the shape, so callers give only points and options. An end piece is
 * first moved inwards from the chord ends by an inset that depends on its kind, then built from
 * tubes or, for the flat kinds, from boxes. For boxes the builder is put into a transforming
 * state, which `AddPlates` has to undo.
 */
#include "Model/Base/Trusses/TrussTubes.h"

#include <algorithm>

namespace Model::Base {

using Core::Types::Composite::Matrix4f;
using Endings = TrussShape::Endings;

namespace {

// Caps and outlines are left out at both ends, as they would lie inside the tubes that the brace
// meets.
constexpr TrussTubes::Options OpenEnds{true, true, true, true};

} // namespace

void TrussTubes::Add(Kind kind, const Vector3f& start, const Vector3f& end, const Options& options) {
    const float diameter = kind == Chord ? shape_.tubeDiameter : shape_.braceDiameter;
    builder_.AddCylinder({.start = start,
                          .end = end,
                          .startDiameter = diameter,
                          .endDiameter = diameter,
                          .noStartCap = options.noStartCap,
                          .noEndCap = options.noEndCap,
                          .hideStartRingEdges = options.hideStartRing,
                          .hideEndRingEdges = options.hideEndRing,
                          .segmentCount = kind == Chord ? 12u : 8u,
                          .startCutAngle = options.startCut,
                          .endCutAngle = options.endCut,
                          .rollAngle = options.twist,
                          .closeOpenSides = true});
}

void TrussTubes::AddBrace(const Vector3f& start, const Vector3f& end) {
    Add(Brace, start, end, OpenEnds);
}

float TrussTubes::GetEndInset() const {
    if (shape_.endings == Endings::TubeFrame)
        return shape_.tubeDiameter;
    // Relies on the order of the enum: kinds built from boxes have to stay together between these
    // two. Numbers above them fall back to the frame of braces, here and in `AddEndPiece`. With
    // tubes of 0.05 and braces of 0.02, the insets are 0.05 for a tube frame, 0.01 for flat kinds
    // and 0.06 for the others.
    const bool isFlat = shape_.endings >= Endings::FlatBars && shape_.endings <= Endings::EdgePlates;
    return isFlat ? shape_.braceDiameter / 2 : shape_.GetBraceInset();
}

void TrussTubes::AddEndPiece(const Vector3f (&corners)[4], const Vector3f& outwards) {
    Vector3f inner[4];
    // `outwards` has to have a length of 1, or the inset is scaled with it.
    std::transform(corners, corners + 4, inner,
                   [&](const Vector3f& corner) { return corner - outwards * GetEndInset(); });
    switch (shape_.endings) {
    case Endings::BraceCross:
        // Corners 0 and 2 lie opposite each other only if the four are given in order around the
        // end.
        AddBrace(inner[0], inner[2]);
        AddBrace(inner[1], inner[3]);
        break;
    case Endings::FlatBars:
    case Endings::CornerPlates:
    case Endings::SidePlates:
    case Endings::TopBottomPlates:
    case Endings::EdgePlates:
        AddPlates(inner);
        break;
    default:
        for (int i = 0; i < 4; ++i)
            Add(shape_.endings == Endings::TubeFrame ? Chord : Brace, inner[i], inner[(i + 1) % 4], OpenEnds);
    }
}

void TrussTubes::AddPlates(const Vector3f (&corners)[4]) {
    constexpr float Thickness = 0.003f;
    const float bar = shape_.braceDiameter; // How thick the bars are.
    builder_.transform = true;
    for (int i = 0; i < 4; ++i) {
        const Vector3f& corner = corners[i];
        const Vector3f along = corners[(i + 1) % 4] - corner;
        const Vector3f x = along.GetNormalized();
        const Vector3f y = (corners[(i + 3) % 4] - corner).GetNormalized();
        // x leads to the next corner and y to the previous one. With corners counter-clockwise as
        // seen from outside, z then points outwards, which puts the plates on the outer face of
        // the bars; the reverse order would put them on the inner one.
        const Vector3f z = x.Cross(y);
        const float length = along.GetLength();
        const Matrix4f frame{{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, 0, 0, 0, 1}};
        builder_.normalMatrix = frame;
        const auto addBox = [&](const Vector3f& size, const Vector3f& centre, const Vector3f& origin) {
            // Applied from left to right: the box is moved within the frame of its side, turned
            // into place and then moved to `origin`. Offsets in `centre` are therefore along,
            // across and outwards.
            builder_.pointMatrix =
                Matrix4f::CreateTranslation(centre) * frame * Matrix4f::CreateTranslation(origin);
            builder_.AddBox(size);
        };
        const Vector3f middle = corner + along * 0.5f;
        if (shape_.endings == Endings::FlatBars) {
            addBox({length, 0.8f * shape_.tubeDiameter, bar}, {}, middle);
            continue;
        }
        // y points to the opposite side, so the negative offset moves the bar away from the middle
        // by half its thickness.
        addBox({length, 0.5f * shape_.tubeDiameter, bar}, {0, bar / -2, 0}, middle);

        // Plates lie flush with the outside of the bars.
        const float height = (bar - Thickness) / 2;
        const auto addPlate = [&](float width) {
            addBox({length, width, Thickness}, {0, width / 2, height}, middle);
        };
        // Sides 0 and 2 lie between chords of the same height, also when the corners come in
        // reverse order, as both orders begin with such a pair.
        const bool isTopOrBottom = i % 2 == 0;
        if (shape_.endings == Endings::EdgePlates ||
            (shape_.endings == Endings::TopBottomPlates && isTopOrBottom)) {
            addPlate(0.15f * shape_.height);
        } else if (shape_.endings == Endings::SidePlates && !isTopOrBottom) {
            addPlate(0.15f * shape_.width);
        } else if (shape_.endings == Endings::CornerPlates) {
            const float size = 0.15f * std::min(shape_.width, shape_.height);
            // Starts in the corner and extends along both sides, so each of the four passes adds
            // the plate of its own corner.
            addBox({size, size, Thickness}, {size / 2, size / 2, height}, corner);
        }
    }
    // The builder is shared with whoever draws next, and a matrix left behind would move their
    // shapes too.
    builder_.transform = false;
    builder_.pointMatrix = builder_.normalMatrix = {};
}

} // namespace Model::Base
