/*
 * Keeps what each sender says about one universe and merges it into the levels that SetChannels
 * gets. A packet first has to pass IsLate; then SetLevels or SetChannelPriorities stores it in its
 * Source. Merge starts from zero each time and goes through the sources again, so nothing of an
 * earlier merge has to be undone.
 */
#include "Communication/Providers/Levels/SACNUniverse.h"

#include "Core/Clock.h"
#include "Core/Types/StringFormatter.h"

#include <algorithm>

namespace Communication::Providers {

using Core::GetMilliseconds;
using Core::Types::Format;
using Core::Types::String;

namespace {

constexpr uint32_t PrioritiesTime = 2500; ///< ms
constexpr uint8_t UsualPriority = 100;
/// Who is further behind has begun anew.
constexpr uint8_t LargestDelay = 19;

} // namespace

/// Equal numbers pass: some desks don't count.
bool SACNUniverse::Source::IsLate(Content content, uint8_t sequence) {
    std::optional<uint8_t>& last = sequences_[static_cast<size_t>(content)];
    // Subtracted in 8 bits, so the numbers may wrap: after 2, a 250 is 8 behind and late. After
    // 30, a 10 is 20 behind and counts as a new start. The first number of a kind gives 0 and
    // passes.
    const auto delay = static_cast<uint8_t>(last.value_or(sequence) - sequence);
    if (delay >= 1 && delay <= LargestDelay)
        return true;
    last = sequence;
    return false;
}

void SACNUniverse::Source::SetLevels(std::span<const uint8_t> levels, bool isPreview) {
    Feed& feed = isPreview ? preview_ : live_;
    std::ranges::copy(levels, feed.levels.begin());
    feed.hasArrived = true;
}

void SACNUniverse::Source::SetChannelPriorities(std::span<const uint8_t> priorities) {
    // Also the case after Merge has let the former priorities expire, so a short list does not
    // bring their old values back.
    if (!hasChannelPriorities_)
        channelPriorities_.fill(UsualPriority);
    std::ranges::copy(priorities, channelPriorities_.begin());
    hasChannelPriorities_ = true;
    prioritiesReceivedAt_ = GetMilliseconds();
}

String SACNUniverse::GetDisplayName() const {
    return Format(U"sACN Universe {0}", number_);
}

String SACNUniverse::GetShortKey() const {
    return Core::Types::StringFormatter(U"sACN{0}").AppendNumber(number_, 5).ToString();
}

String SACNUniverse::GetPathKey() const {
    return Format(U"BSRE131/{0}", number_);
}

void SACNUniverse::Merge(bool isPreview) {
    const uint32_t now = GetMilliseconds();
    Base::Levels levels{};
    Base::Levels highest{};
    bool isEmpty = true;
    for (auto& [identity, source] : sources) {
        const Source::Feed& feed = isPreview ? source.preview_ : source.live_;
        if (!feed.hasArrived)
            continue;
        isEmpty = false;
        // An old time would count as new again when the clock wraps.
        source.hasChannelPriorities_ &= now - source.prioritiesReceivedAt_ <= PrioritiesTime;
        Base::Levels priorities;
        if (source.hasChannelPriorities_)
            priorities = source.channelPriorities_;
        else
            priorities.fill(source.priority);
        const Base::Levels added = feed.levels; // A copy: the compiler then takes 16 channels at once.
        for (size_t i = 0; i < levels.size(); ++i) {
            const uint8_t priority = priorities[i];
            const uint8_t level = added[i];
            // After level 200 at priority 100, a level of 50 at 120 clears what was kept and gives
            // 50. A further 255 at 100 is below the highest priority and changes nothing.
            const uint8_t kept = priority > highest[i] ? uint8_t{0} : levels[i];
            levels[i] = priority < highest[i] ? kept : std::max(kept, level);
            highest[i] = priority > highest[i] ? priority : highest[i];
        }
    }
    if (!isEmpty)
        SetChannels(0, levels, isPreview);
}

} // namespace Communication::Providers
