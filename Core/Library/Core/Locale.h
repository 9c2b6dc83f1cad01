#pragma once

#include "Core/Types/String.h"

namespace Core {

enum class LocaleInformation {
    MeasurementSystem, ///< "1" for the U.S. system, "0" for the metric one
    DecimalSeparator,
    Language, ///< its code of two or three letters, for instance "de"
};

/// What the user's locale says. The locale need not be installed; without one it is metric, "." and "en".
Types::String GetLocaleInfoString(LocaleInformation information);

} // namespace Core
