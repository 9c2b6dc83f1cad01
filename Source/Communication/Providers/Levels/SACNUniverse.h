#pragma once

#include "Communication/Base/Universe.h"

#include <array>
#include <map>
#include <optional>

namespace Communication::Providers {

/// One universe, merged of all that is sent for it. For each channel the highest priority counts, and among
/// equal ones the highest level.
class SACNUniverse : public Base::Universe {
public:
    enum class Content { Levels, Preview, ChannelPriorities };

    /// What one sender tells about this universe.
    class Source {
    public:
        /// One with two cards may be late over one of them. Each kind of content is counted apart.
        [[nodiscard]] bool IsLate(Content content, uint8_t sequence);

        void SetLevels(std::span<const uint8_t> levels, bool isPreview);
        /// They count for 2.5 s; then it is the one of the universe again.
        void SetChannelPriorities(std::span<const uint8_t> priorities);

        uint32_t receivedAt = 0;
        uint8_t priority = 0;

    private:
        friend SACNUniverse;

        struct Feed {
            Base::Levels levels{};
            bool hasArrived = false;
        };

        Feed live_;
        Feed preview_;
        Base::Levels channelPriorities_;
        uint32_t prioritiesReceivedAt_ = 0;
        bool hasChannelPriorities_ = false;
        std::array<std::optional<uint8_t>, 3> sequences_; ///< the last numbers
    };

    SACNUniverse(Base::Provider& provider, uint16_t number) : Universe(provider), number_(number) {}

    String GetDisplayName() const override;
    String GetShortKey() const override;
    String GetPathKey() const override;
    uint8_t GetNumber() const override { return static_cast<uint8_t>(number_ - 1); }
    uint32_t GetWholeNumber() const override { return number_ - 1U; }

    uint16_t GetUniverseNumber() const { return number_; } ///< from 1, as it is sent

    // For the provider's thread

    /// Sets the live or the blind levels. Who has sent none takes no part; without anybody they stay.
    void Merge(bool isPreview);

    std::map<Core::Types::Uuid, Source> sources;

private:
    const uint16_t number_;
};

} // namespace Communication::Providers
