#pragma once

#include "Communication/Base/Universe.h"

namespace Communication::Providers {

/// A universe of another link, by its number there. Consoles send their levels by several protocols, and tell
/// which universe is whose.
struct CITPSource {
    enum class Protocol : uint8_t { None, ArtNet, SACN, CompuliteVC };

    /// "ArtNet/0/0/1" (sub-net, universe, and the first channel, which must be 1), "BSRE1.31/1/1" or "VC/1".
    /// None for any other text.
    static CITPSource Parse(const Core::Types::String& connection);
    /// None when no console can name it.
    static CITPSource Find(const Base::Universe& universe);

    Protocol protocol = Protocol::None;
    int32_t number = 0;

    friend bool operator==(const CITPSource&, const CITPSource&) = default;
};

} // namespace Communication::Providers
