/*
 * Splits the colours of a beam's openings into a mean and a factor for each opening, so that mean
 * times factor gives the colour back. Reds of 1 and 0.5 have a mean of 0.75 and factors of about
 * 1.33 and 0.67.
 */
#include "UI/Gx/Lighting/CellColors.h"

#include "Model/Base/Optics/LightBeam.h"

#include <algorithm>

namespace UI::Gx {

using Core::Types::Composite::Vector3f;
using Model::Base::LightBeam;
using Model::Base::LightBeamRealTimeParameters;

namespace {

/// Cells beyond the last one that has a colour share it.
uint32_t GetIndex(const LightBeam::Aperture& aperture) {
    // Cells count from 1; a 0 is treated like the first.
    return std::clamp(aperture.cell, 1u, LightBeamRealTimeParameters::MaxCells) - 1;
}

constexpr Vector3f Divide(const Vector3f& a, const Vector3f& b) {
    // A channel whose mean is 0 gets 0 instead of a division by it.
    return {b.x > 0 ? a.x / b.x : 0, b.y > 0 ? a.y / b.y : 0, b.z > 0 ? a.z / b.z : 0};
}

} // namespace

CellColors::CellColors(const LightBeam& beam, const LightBeamRealTimeParameters& parameters)
    : relative(beam.GetDefinition().apertures.GetCount()) {
    uint32_t index = 0;
    for (const LightBeam::Aperture& aperture : beam.GetDefinition().apertures) {
        LightCellColor& cell = relative[index];
        cell.color = parameters.cellColors[GetIndex(aperture)];
        cell.phase = index < parameters.phases.count ? parameters.phases[index] : 0;
        mean += cell.color / static_cast<float>(relative.size());
        areEqual = areEqual && cell.color == relative[0].color;
        ++index;
    }
    // Takes the colour itself, since the sum of the shares may be off by rounding.
    if (areEqual && !relative.empty())
        mean = relative[0].color;
    for (LightCellColor& cell : relative)
        cell.color = areEqual ? Vector3f{1, 1, 1} : Divide(cell.color, mean);
}

} // namespace UI::Gx
