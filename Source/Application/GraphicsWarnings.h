#pragma once

#include "Core/Windows/GxAdapter.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace Application {

/// After how long the system resets a graphics device that doesn't answer, where it has such settings.
struct GraphicsTimeouts {
    std::optional<uint32_t> level;
    std::optional<uint32_t> delay; ///< seconds
};

enum class GraphicsWarning {
    ChangedTimeouts,
    OldDriver, ///< older than a year
};

std::vector<GraphicsWarning> FindGraphicsWarnings(const GraphicsTimeouts& timeouts,
                                                  const Core::Windows::GxAdapter::DriverInfo& driver,
                                                  const Core::Types::DateTime& now);

} // namespace Application
