#include "Application/GraphicsWarnings.h"

namespace Application {

namespace {

constexpr uint32_t UsualLevel = 3;
constexpr uint32_t UsualDelay = 2;

/// The beginning of the same day one year ago.
Core::Types::DateTime GetOneYearBefore(const Core::Types::DateTime& now) {
    Core::Types::DateTime date;
    date.year = static_cast<uint16_t>(now.year - 1);
    date.month = now.month;
    date.day = now.day;
    return date;
}

} // namespace

std::vector<GraphicsWarning> FindGraphicsWarnings(const GraphicsTimeouts& timeouts,
                                                  const Core::Windows::GxAdapter::DriverInfo& driver,
                                                  const Core::Types::DateTime& now) {
    std::vector<GraphicsWarning> warnings;
    if (timeouts.level.value_or(UsualLevel) != UsualLevel ||
        timeouts.delay.value_or(UsualDelay) != UsualDelay)
        warnings.push_back(GraphicsWarning::ChangedTimeouts);
    if (driver.valid && driver.driverDate.Compare(GetOneYearBefore(now)) < 0)
        warnings.push_back(GraphicsWarning::OldDriver);
    return warnings;
}

} // namespace Application
