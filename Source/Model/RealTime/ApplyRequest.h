#pragma once

#include "Model/RealTime/ControlRequest.h"

#include <cstdint>

namespace Model::RealTime {

class MechanicalChannels;
struct MechanicalDefinition;

/// Sets targets, speeds and modes; only the steps of the channels move something. Indexes and groups that
/// there aren't are passed over. Of several indexes the greatest result counts.
ControlResult ApplyRequest(const ControlRequest& request, float value, uint32_t time,
                           const MechanicalDefinition& definition, MechanicalChannels& channels);

/// Frees what such a request may hold.
void ReleaseRequest(const ControlRequest& request, const MechanicalDefinition& definition,
                    MechanicalChannels& channels);

} // namespace Model::RealTime
