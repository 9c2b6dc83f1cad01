#pragma once

#include "Model/Base/Document/DocumentTrigger.h"

#include <span>

namespace Model::Base {

/// Hears of these properties of the watched nodes themselves. The ids are the caller's, and stay in place.
class DocumentNodePropertiesTrigger final : public DocumentTrigger {
public:
    DocumentNodePropertiesTrigger(DocumentTriggerHandler* handler, std::span<const uint32_t> ids)
        : DocumentTrigger(handler), ids_(ids) {}
    ~DocumentNodePropertiesTrigger() override { StopWatching(); }

    bool MatchesNodeProperty(uint32_t, uint32_t) const override { return false; }
    bool MatchesProperty(uint32_t propertyId) const override;

private:
    const std::span<const uint32_t> ids_;
};

} // namespace Model::Base
