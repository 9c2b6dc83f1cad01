#pragma once

#include "Platform/Windows/Display.h"

namespace Platform::Windows {

/// What the server shows in a window, as 0xRRGGBB.
std::vector<uint32_t> ReadWindow(const NativeView& view, Size size);

} // namespace Platform::Windows
