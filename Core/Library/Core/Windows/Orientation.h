/*
 * Names the two directions in which a box layout can run.
 */
#pragma once

#include <cstdint>

namespace Core::Windows {

enum class Orientation : uint8_t { Horizontal, Vertical };

} // namespace Core::Windows
