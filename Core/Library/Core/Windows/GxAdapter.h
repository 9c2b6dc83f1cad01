#pragma once

#include "Core/Types/DateTime.h"
#include "Core/Types/String.h"

namespace Core::Windows {

/// What the program tells its users about the graphics device.
class GxAdapter {
public:
    struct DriverInfo {
        Types::String description;
        bool valid = false; ///< date and version of the driver are known
        Types::DateTime driverDate;
        Types::String driverVersion;
    };

    virtual ~GxAdapter() = default;

    virtual DriverInfo GetDriverInfo() const = 0;
};

} // namespace Core::Windows
