#pragma once

#include "Communication/Base/Universe.h"

namespace Communication::Providers {

class CompuliteVCUniverse : public Base::Universe {
public:
    CompuliteVCUniverse(Base::Provider& provider, uint8_t index) : Universe(provider), index_(index) {}

    String GetDisplayName() const override;
    String GetShortKey() const override;
    String GetPathKey() const override;
    uint8_t GetNumber() const override { return index_; }

    /// For the provider's thread: packets tell only what has changed.
    Base::Levels levels{};

private:
    const uint8_t index_; ///< from 0
};

} // namespace Communication::Providers
