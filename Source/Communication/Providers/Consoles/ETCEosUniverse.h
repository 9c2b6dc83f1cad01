#pragma once

#include "Communication/Base/Universe.h"

namespace Communication::Providers {

/// Levels that came by other links, under the console's own number.
class ETCEosUniverse : public Base::Universe {
public:
    ETCEosUniverse(Base::Provider& provider, uint16_t index) : Universe(provider), index_(index) {}

    String GetDisplayName() const override;
    String GetShortKey() const override;
    String GetPathKey() const override;
    uint8_t GetNumber() const override { return static_cast<uint8_t>(index_ < 255 ? index_ : 255); }
    uint32_t GetWholeNumber() const override { return index_; }

    uint16_t GetIndex() const { return index_; } ///< from 0

    /// Whether the levels of this universe come from there. Several others can have the console's number. One
    /// with a higher rank goes first, and among equals the one that came first. While it is away, another one
    /// takes its place.
    bool Follows(const Universe& source, uint8_t rank);

private:
    const uint16_t index_;
    String bestSourceKey_;
    uint8_t bestRank_ = 0;
    Core::Types::Uuid source_;
};

} // namespace Communication::Providers
