#pragma once

#include "Core/Types/String.h"

#include <cstdint>

namespace Interoperability {

/// The decimal number that a text begins with, behind blanks and a sign; 0 without one. What 64 bits can't
/// hold becomes the nearest number that they can.
int64_t ParseInteger(const Core::Types::String& text);

} // namespace Interoperability
