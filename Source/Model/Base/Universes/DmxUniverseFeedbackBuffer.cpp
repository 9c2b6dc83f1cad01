#include "Model/Base/Universes/DmxUniverseFeedbackBuffer.h"

#include <algorithm>

namespace Model::Base {

uint16_t DmxUniverseFeedbackBuffer::SetLevel(DmxUniverse& universe, uint16_t channel, uint8_t level) {
    const auto found = std::ranges::find_if(
        universes_, [&universe](const auto& entry) { return entry->universe == &universe; });
    if (found != universes_.end())
        return (*found)->SetLevels(channel, 1, &level);
    universes_.push_back(std::make_unique<UniverseDmxLevels>());
    universes_.back()->universe = &universe;
    return universes_.back()->SetLevels(channel, 1, &level);
}

DmxUniverseFeedbackBuffer::Entries
DmxUniverseFeedbackBuffer::TakeUniverses(const std::function<bool(const DmxUniverse&)>& predicate) {
    const auto first = std::stable_partition(universes_.begin(), universes_.end(), [&](const auto& levels) {
        return !predicate(*levels->universe);
    });
    Entries taken(std::make_move_iterator(first), std::make_move_iterator(universes_.end()));
    universes_.erase(first, universes_.end());
    return taken;
}

void DmxUniverseFeedbackBuffer::AddPosition(const Position& position) {
    const bool isKnown = std::ranges::any_of(
        positions_, [&position](const Position& item) { return item.channel == position.channel; });
    if (position.channel && !isKnown)
        positions_.push_back(position);
}

uint16_t DmxUniverseFeedbackBuffer::UniverseDmxLevels::SetLevels(uint16_t start, uint16_t count,
                                                                 const uint8_t* source) {
    if (start >= levels.size())
        return static_cast<uint16_t>(levels.size() - 1);
    const auto end = static_cast<uint16_t>(std::min<size_t>(size_t{start} + count, levels.size()));
    for (uint16_t i = start; i < end; ++i) {
        levels[i] = source[i - start];
        changed.set(i);
    }
    return end;
}

} // namespace Model::Base
