#pragma once

#include <cstdint>

namespace Model::Base {

/// Which objects a visitor gets.
enum class FilterMode : uint32_t { All, Selected, NotSelected, Highlighted, Marked, NotMarked };

} // namespace Model::Base
