#pragma once

#include "Model/Base/Trusses/TrussShape.h"

#include <vector>

namespace Model::Base {

/// Divides a face between two chords among its braces.
class TrussBracing {
public:
    /// Where a brace is fixed on both chords, along the face.
    struct Brace {
        float first = 0;
        float second = 0;
    };

    /// A count of 0 or less means as many as fit. There are never more than 10,000.
    static std::vector<Brace> LayOut(const TrussShape& shape, TrussShape::Bracings pattern, float span,
                                     int32_t count);
};

} // namespace Model::Base
