#include "Communication/Providers/Levels/ArtNetUniverse.h"

#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Core::Types::Format;
using Core::Types::String;
using Core::Types::StringFormatter;

String ArtNetUniverse::GetDisplayName() const {
    return Format(U"ArtNet Universe {0}, Sub-Net {1}, Net {2} (Input {3})", portAddress_ & 15,
                  portAddress_ >> 4 & 15, portAddress_ >> 8, physicalPort_ + 1);
}

String ArtNetUniverse::GetShortKey() const {
    return StringFormatter(U"ArtNet{0}{1}{2}")
        .AppendNumber(portAddress_ >> 8, 5)
        .AppendNumber(portAddress_ >> 4 & 15, 2)
        .AppendNumber(portAddress_ & 15, 2)
        .ToString();
}

String ArtNetUniverse::GetPathKey() const {
    return Format(U"ArtNet/{0}", portAddress_);
}

} // namespace Communication::Providers
