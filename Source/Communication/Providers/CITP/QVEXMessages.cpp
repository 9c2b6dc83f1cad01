/*
 * Translates the identifiers of fixtures between our byte order and that of the messages, and
 * orders fixtures by their patch. Writing and reading both go through `SwapBytes`, which undoes
 * itself when applied twice.
 */
#include "Communication/Providers/CITP/QVEXMessages.h"

#include <tuple>

namespace Communication::Providers::CITPProtocol {

namespace {

using IdentifierType = QVEX_FixtureList::IdentifierType;

/// The fixture's own stands in network order, as we have it. The others begin with a number of 32 bits and
/// two of 16, each of which is little-endian.
void SwapBytes(IdentifierType type, std::span<uint8_t> bytes) {
    if (type == IdentifierType::Fixture)
        return;
    // 00 11 22 33 44 55 66 77 becomes 33 22 11 00 55 44 77 66; the remaining eight bytes stay.
    std::reverse(bytes.begin(), bytes.begin() + 4);
    std::reverse(bytes.begin() + 4, bytes.begin() + 6);
    std::reverse(bytes.begin() + 6, bytes.begin() + 8);
}

} // namespace

void QVEX_FixtureList::Fixture::AddIdentifier(IdentifierType type, const Uuid& uuid) {
    std::vector<uint8_t> data(uuid.bytes.begin(), uuid.bytes.end());
    SwapBytes(type, data);
    identifiers.push_back({static_cast<uint8_t>(type), std::move(data)});
}

Uuid QVEX_FixtureList::Fixture::FindIdentifier(IdentifierType type) const {
    Uuid uuid;
    for (const Identifier& identifier : identifiers) {
        // Data from a message can have any length, and another one than that of a uuid would break
        // the copy.
        if (identifier.type != static_cast<uint8_t>(type) || identifier.data.size() != uuid.bytes.size())
            continue;
        std::ranges::copy(identifier.data, uuid.bytes.begin());
        SwapBytes(type, uuid.bytes);
    }
    return uuid;
}

int QVEX_FixtureList::FixturePatchComparer::Compare(const Fixture& a, const Fixture& b) const {
    const auto getKey = [](const QVEX_FixturePlace& place) {
        // `false` sorts before `true`, which puts the fixtures without a patch first.
        return std::tuple(place.isPatched, place.universe, place.address);
    };
    const auto order = getKey(a.place) <=> getKey(b.place);
    return (order > 0) - (order < 0);
}

} // namespace Communication::Providers::CITPProtocol
