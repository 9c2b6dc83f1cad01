#pragma once

#include "Model/RealTime/MechanicalColorimetry.h"

#include <functional>

namespace UI::Support::ControlPane {

/// The light of emitters at these levels, in linear ACEScg. The largest component of all at full is 1.
Core::Types::Composite::Vector3f
MixEmitters(const Model::RealTime::MechanicalColorimetry::EmitterDefinition& emitters,
            const std::function<float(uint32_t emitter)>& getLevel);

/// What controls of x and y, each from 0 to 1, have to say for this colour.
Core::Types::XyColor GetXyControls(const Model::RealTime::MechanicalColorimetry::EmitterDefinition& emitters,
                                   const Core::Types::XyColor& color);

} // namespace UI::Support::ControlPane
