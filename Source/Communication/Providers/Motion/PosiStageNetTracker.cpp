/*
 * Names one tracker by its number and by what packets told, which other threads may ask for at the
 * same time.
 */
#include "Communication/Providers/Motion/PosiStageNetTracker.h"

#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Core::Types::Format;
using Core::Types::String;

String PosiStageNetTracker::GetDisplayName() const {
    const std::lock_guard lock(namesMutex_);
    // One name without the other isn't shown; the number stands in for both.
    if (system_.IsNull() || name_.IsNull())
        return Format(U"PosiStageNet Tracker {0}", number_);
    return Format(U"{0} Tracker {1}, {2}", system_, number_, name_);
}

String PosiStageNetTracker::GetShortKey() const {
    return Core::Types::StringFormatter(U"PosiStageNet{0}").AppendNumber(number_, 3).ToString();
}

String PosiStageNetTracker::GetPathKey() const {
    return Format(U"PosiStageNet/{0}", number_);
}

void PosiStageNetTracker::SetNames(const String& system, const String& name) {
    // One lock for both, so nobody sees the new system with the old name.
    const std::lock_guard lock(namesMutex_);
    system_ = system;
    name_ = name;
}

} // namespace Communication::Providers
