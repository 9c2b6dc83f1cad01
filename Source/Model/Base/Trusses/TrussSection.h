#pragma once

#include "Model/Base/Trusses/TrussTubes.h"

#include <vector>

namespace Model::Base {

/// The mesh of a straight or curved truss.
///
/// A straight one runs along x, with its middle in the origin. An arc lies in the plane of x and z, with the
/// centre of its circle in the origin; it begins on the x axis and turns towards z.
class TrussSection {
public:
    using Vector3f = BodyModel::Vector3f;

    /// False for junctions, corners, and what nobody knows.
    static bool IsSection(TrussShape::Type type);

    TrussSection(const TrussShape& shape, BodyModelBuilder& builder);

    void Build();

private:
    /// A line along the section, from the middle of the cross-section. On an arc, z leads away from the
    /// centre.
    struct Line {
        float y = 0;
        float z = 0;
    };

    Vector3f GetPoint(const Line& line, float distance, uint32_t segmentCount) const;
    Vector3f GetChordPoint(uint32_t chord, float distance) const {
        return GetPoint(chords_[chord], distance, segmentCount_);
    }

    void AddChords();
    void AddConnections();
    void AddEnds();
    void AddBracings();
    void AddBracing(TrussShape::Bracings pattern, uint32_t chord, uint32_t other, int32_t count);

    const TrussShape& shape_;
    BodyModelBuilder& builder_;
    TrussTubes tubes_;
    std::vector<Line> chords_;

    bool isCurved_ = false;
    float angle_ = 0;  ///< Of the whole arc, in degrees.
    float radius_ = 0; ///< Of the line through the middle.
    uint32_t segmentCount_ = 1;
    float length_ = 0; ///< Along the middle.
    float cut_ = 0;    ///< Where two segments of an arc meet.
};

} // namespace Model::Base
