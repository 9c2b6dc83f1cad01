/*
 * Matches a changed property's id against the caller's ids, by linear search.
 */
#include "Model/Base/Document/DocumentNodePropertiesTrigger.h"

#include <algorithm>

namespace Model::Base {

bool DocumentNodePropertiesTrigger::MatchesProperty(uint32_t propertyId) const {
    return std::ranges::find(ids_, propertyId) != ids_.end();
}

} // namespace Model::Base
