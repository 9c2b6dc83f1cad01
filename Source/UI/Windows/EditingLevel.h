#pragma once

#include <cstdint>

namespace UI::Windows {

/// What a window lets its user do with the project. The program itself only presents it.
enum class EditingLevel : uint32_t {
    Everything = 0,
    Inspection = 1,   ///< Nothing can be changed, but what is locked can be picked.
    Presentation = 2, ///< Nothing can be changed.
};

} // namespace UI::Windows
