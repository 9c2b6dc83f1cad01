/*
 * Matches a change if one entry fits: {3, 7} takes property 7 of type 3, {0, 7} of any type.
 */
#include "Model/Base/Document/DocumentPropertiesTrigger.h"

#include <algorithm>

namespace Model::Base {

bool DocumentPropertiesTrigger::MatchesNodeProperty(uint32_t typeValue, uint32_t propertyId) const {
    return std::ranges::any_of(properties_, [=](const Property& property) {
        return property.id == propertyId && (property.typeValue == 0 || property.typeValue == typeValue);
    });
}

} // namespace Model::Base
