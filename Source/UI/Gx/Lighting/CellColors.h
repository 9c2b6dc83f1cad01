#pragma once

#include "UI/Gx/Device/LightRecords.h"

#include <vector>

namespace Model::Base {
class LightBeam;
class LightBeamRealTimeParameters;
} // namespace Model::Base

namespace UI::Gx {

/// What the openings of a beam shine in. Each is a part of their mean, so that shaders can take the one for
/// the other.
struct CellColors {
    CellColors(const Model::Base::LightBeam& beam,
               const Model::Base::LightBeamRealTimeParameters& parameters);

    Core::Types::Composite::Vector3f mean;
    std::vector<LightCellColor> relative; ///< white when all are alike
    bool areEqual = true;
};

} // namespace UI::Gx
