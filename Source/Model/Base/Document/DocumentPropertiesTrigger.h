#pragma once

#include "Model/Base/Document/DocumentTrigger.h"

#include <span>

namespace Model::Base {

/// Hears of these properties of all nodes below the watched ones. The array is the caller's, and stays in
/// place.
class DocumentPropertiesTrigger final : public DocumentTrigger {
public:
    struct Property {
        uint32_t typeValue; ///< Of the class that changes, or 0 for any.
        uint32_t id;
    };

    DocumentPropertiesTrigger(DocumentTriggerHandler* handler, std::span<const Property> properties)
        : DocumentTrigger(handler), properties_(properties) {}
    ~DocumentPropertiesTrigger() override { StopWatching(); }

    bool MatchesNodeProperty(uint32_t typeValue, uint32_t propertyId) const override;
    bool MatchesProperty(uint32_t) const override { return false; }

private:
    const std::span<const Property> properties_;
};

} // namespace Model::Base
