/*
 * Shares one colorimetry among all callers with the same emitters, by a linear search under a
 * lock.
 */
#include "Model/RealTime/MechanicalColorimetries.h"

#include <algorithm>

namespace Model::RealTime {

MechanicalColorimetries::Handle
MechanicalColorimetries::GetHandle(MechanicalColorimetry::EmitterDefinition emitters) {
    // A NaN doesn't equal itself, so left in place it would make a new entry on each call.
    emitters.BlackenFalseColors();
    const Core::CriticalSectionGuard guard(lock_);
    const auto found = std::ranges::find_if(
        entries_, [&](const Handle& entry) { return entry->GetDefinition().HasSameEmitters(emitters); });
    if (found != entries_.end())
        return *found;
    // A count of 1 means that only this list still holds it.
    std::erase_if(entries_, [](const Handle& entry) { return entry->GetReferenceCount() == 1; });
    return entries_.emplace_back(new MechanicalColorimetry(emitters));
}

} // namespace Model::RealTime
