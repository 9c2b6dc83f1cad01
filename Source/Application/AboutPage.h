#pragma once

#include "Core/Windows/GxAdapter.h"

#include <span>

namespace Application {

/// Fills the page's places: font size, colours, title, version, three that stay empty, and the graphics
/// device. Its bytes are Latin-1, or UTF-16 behind the mark FF FE.
Core::Types::String FillAboutPage(std::span<const uint8_t> page,
                                  const Core::Windows::GxAdapter::DriverInfo& graphics);

} // namespace Application
