#include "Communication/Base/Universe.h"

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/Provider.h"
#include "Core/Clock.h"

#include <algorithm>

namespace Communication::Base {

using Core::CriticalSectionGuard;

namespace {

constexpr uint32_t LongAgo = 3'600'000; ///< ms

/// Or as late. Times are those of the clock, which wraps; 0 stands for never.
bool IsLater(uint32_t time, uint32_t other) {
    const uint32_t now = Core::GetMilliseconds();
    return time && (!other || now - time <= now - other);
}

} // namespace

Universe::Entry Universe::CreateEntry() const {
    return {identity_, GetDisplayName(), GetShortKey(), GetPathKey()};
}

void Universe::SetChannels(uint32_t first, std::span<const uint8_t> levels, bool isBlind) {
    if (first > live_.size() || levels.size() > live_.size() - first)
        return;
    uint8_t flags = isBlind ? UniverseHandler::BlindReceived : UniverseHandler::LiveReceived;
    {
        const CriticalSectionGuard guard(lock_);
        if (isBlind)
            blindTime_ = Core::GetMilliseconds();
        const auto target = (isBlind ? blind_ : live_).begin() + first;
        if (!std::equal(levels.begin(), levels.end(), target)) {
            std::ranges::copy(levels, target);
            flags |= isBlind ? UniverseHandler::BlindChanged : UniverseHandler::LiveChanged;
        }
        TellHandlers(flags);
    }
    for (const std::unique_ptr<Provider>& provider : provider_.GetManager().GetProviders())
        provider->HandleUniverseChanged(*this, flags);
}

/// Two universes are never locked at once: somebody might copy the other way.
void Universe::CopyLevelsFrom(const Universe& other, uint8_t flags) {
    Levels live;
    Levels blind;
    uint32_t blindTime;
    {
        const CriticalSectionGuard guard(other.lock_);
        live = other.live_;
        blind = other.blind_;
        blindTime = other.blindTime_;
    }
    flags &= UniverseHandler::LiveReceived | UniverseHandler::BlindReceived;
    const CriticalSectionGuard guard(lock_);
    if (live != live_)
        flags |= UniverseHandler::LiveChanged;
    live_ = live;
    if (IsLater(blindTime, blindTime_)) {
        if (blind != blind_)
            flags |= UniverseHandler::BlindChanged;
        blind_ = blind;
        blindTime_ = blindTime;
    }
    TellHandlers(flags);
}

void Universe::TellHandlers(uint8_t flags) {
    // An old time would count as new again when the clock wraps.
    if (Core::GetMilliseconds() - blindTime_ > LongAgo)
        blindTime_ = 0;
    for (UniverseHandler* const handler : handlers_)
        Tell(*handler, flags);
}

} // namespace Communication::Base
