#pragma once

#include "Model/RealTime/MechanicalColorimetry.h"

#include <functional>

namespace UI::Support::ControlPane {

/// The light of emitters at these levels, in linear ACEScg. The largest component of all at full is 1.
Core::Types::Composite::Vector3f
MixEmitters(const Model::RealTime::MechanicalColorimetry::EmitterDefinition& emitters,
            const std::function<float(uint32_t emitter)>& getLevel);

} // namespace UI::Support::ControlPane
