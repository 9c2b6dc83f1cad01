#pragma once

#include "Platform/Windows/Display.h"

namespace Platform::Windows {

/// What the server shows in a window: 0xRRGGBB, and before it the alpha of windows that have one.
std::vector<uint32_t> ReadWindow(const NativeView& view, Size size);

} // namespace Platform::Windows
