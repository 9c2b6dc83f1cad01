#pragma once

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Trusses/TrussShape.h"

namespace Model::Base {

/// What every truss is made of, in the metal of its shape.
class TrussTubes {
public:
    using Vector3f = BodyModel::Vector3f;

    enum Kind { Chord, Brace };

    /// Angles are in degrees. A mitred end is cut, and its ring is no outline.
    struct Options {
        bool noStartCap = false;
        bool noEndCap = false;
        bool hideStartRing = false;
        bool hideEndRing = false;
        float startCut = 0;
        float endCut = 0;
        float twist = 0;
    };

    TrussTubes(const TrussShape& shape, BodyModelBuilder& builder) : shape_(shape), builder_(builder) {}

    void Add(Kind kind, const Vector3f& start, const Vector3f& end, const Options& options);
    /// Its ends disappear in other tubes.
    void AddBrace(const Vector3f& start, const Vector3f& end);

    /// From the ends of the chords.
    float GetEndInset() const;
    /// Closes four chords. Seen from outside, their ends are given counter-clockwise.
    void AddEndPiece(const Vector3f (&corners)[4], const Vector3f& outwards);

private:
    void AddPlates(const Vector3f (&corners)[4]);

    const TrussShape& shape_;
    BodyModelBuilder& builder_;
};

} // namespace Model::Base
