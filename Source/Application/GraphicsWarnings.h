#pragma once

#include "Core/Windows/GxAdapter.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace Application {

class Configuration;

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

/// Logs them, and shows those whose option is on. The user may switch it off there.
void Warn(const std::vector<GraphicsWarning>& warnings, Configuration& configuration);

} // namespace Application
