/*
 * Turns a universe's place on another link into a protocol and a number that can be compared.
 * Parse reads the text a console sends, and Find asks the universe object itself. Both must count
 * alike, since a console's universe follows another one only where the two results are equal or in
 * step.
 */
#include "Communication/Providers/CITP/CITPSource.h"

#include "Communication/Providers/Levels/ArtNetUniverse.h"
#include "Communication/Providers/Levels/CompuliteVCUniverse.h"
#include "Communication/Providers/Levels/SACNUniverse.h"
#include "Core/Types/Collections/ValBuffer.h"

#include <algorithm>

namespace Communication::Providers {

using Core::Types::String;

namespace {

/// Behind all that there are.
constexpr int32_t Nowhere = INT32_MAX;

/// The part of a path with this index, as far as it is a number; 0 without one.
uint32_t ReadPart(const Core::Types::Collections::ValBuffer<String>& parts, uint32_t index) {
    // Split can leave too few parts or an empty one, and both read as 0.
    if (index >= parts.GetCount() || parts[index][0] < U'0' || parts[index][0] > U'9')
        return 0;
    return static_cast<uint32_t>(std::min<int64_t>(parts[index].ParseInteger(), UINT32_MAX));
}

} // namespace

CITPSource CITPSource::Parse(const String& connection) {
    if (connection.IsNull())
        return {};
    const auto parts = connection.Split(U"/", false, false);
    // Levels are copied as whole universes, so a start at another channel is refused.
    const bool isWhole = connection.GetView().ends_with(U"/1");
    if (connection.StartsWith(U"ArtNet/") && isWhole) {
        const auto subnet = static_cast<uint8_t>(ReadPart(parts, 1));
        const auto universe = static_cast<uint8_t>(ReadPart(parts, 2));
        // "ArtNet/2/5/1" gives 2 * 16 + 5 = 37. Nowhere keeps the protocol but equals no port
        // address from Find.
        return {Protocol::ArtNet, subnet < 16 && universe < 16 ? subnet << 4 | universe : Nowhere};
    }
    if (connection.StartsWith(U"BSRE1.31/") && isWhole)
        return {Protocol::SACN, static_cast<uint16_t>(ReadPart(parts, 1))};
    // "VC/1" becomes 0, to match GetNumber, which Find uses.
    if (connection.StartsWith(U"VC/"))
        return {Protocol::CompuliteVC, static_cast<uint16_t>(ReadPart(parts, 1)) - 1};
    return {};
}

CITPSource CITPSource::Find(const Base::Universe& universe) {
    if (const auto* const artNet = dynamic_cast<const ArtNetUniverse*>(&universe)) {
        const uint16_t portAddress = artNet->GetPortAddress();
        // Parse's text has just sub-net and universe, so it reaches no port address from 0x100 up.
        return portAddress < 0x100 ? CITPSource{Protocol::ArtNet, portAddress} : CITPSource();
    }
    if (const auto* const sacn = dynamic_cast<const SACNUniverse*>(&universe))
        return {Protocol::SACN, sacn->GetUniverseNumber()};
    if (const auto* const compulite = dynamic_cast<const CompuliteVCUniverse*>(&universe))
        return {Protocol::CompuliteVC, compulite->GetNumber()};
    return {};
}

} // namespace Communication::Providers
