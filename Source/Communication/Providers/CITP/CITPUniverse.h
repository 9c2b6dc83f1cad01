#pragma once

#include "Communication/Base/Universe.h"
#include "Core/Types/Ref.h"

#include <array>
#include <mutex>

namespace Communication::Providers {

/// What a console calls itself and its universes. It may think again at any time.
struct CITPNames : Core::ReferenceCounted {
    mutable std::mutex mutex; ///< Nothing is called under it.
    Core::Types::String console;
    std::array<Core::Types::String, 256> universes; ///< Null for those without a name.
};

class CITPUniverse : public Base::Universe {
public:
    CITPUniverse(Base::Provider& provider, Core::Types::Ref<CITPNames> names, uint8_t index)
        : Universe(provider), names_(std::move(names)), index_(index) {}

    String GetDisplayName() const override;
    String GetShortKey() const override;
    String GetPathKey() const override;
    uint8_t GetNumber() const override { return index_; }

private:
    String GetConsoleName() const;

    const Core::Types::Ref<CITPNames> names_;
    const uint8_t index_;
};

} // namespace Communication::Providers
