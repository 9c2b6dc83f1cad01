#pragma once

#include "Platform/Windows/Display.h"

namespace Platform::Windows {

/// The sizes of one square picture that desktops pick from, smallest first.
std::vector<Icon> MakeIcons(const Pixels& picture);

} // namespace Platform::Windows
