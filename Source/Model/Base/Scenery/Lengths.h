#pragma once

#include "Core/Types/String.h"

#include <cstdint>

namespace Model::Base {

// How measures and labels show lengths.

enum class MeasurementUnits : uint32_t { Automatic = 0, Metres, Millimetres, Feet, Inches };
enum class MeasurementPrecisions : uint32_t { Full = 0, CentimetreOrInch, DecimetreOrFoot };

float RoundLength(float metres, MeasurementPrecisions precision, MeasurementUnits unit);
/// Rounded, and with its unit. Fixed units always have a "." as decimal mark.
Core::Types::String FormatLength(float metres, MeasurementPrecisions precision, MeasurementUnits unit);

} // namespace Model::Base
