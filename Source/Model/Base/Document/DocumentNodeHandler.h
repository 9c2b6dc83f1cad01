#pragma once

#include "Model/Base/Document/ChangeFlags.h"

#include <cstdint>
#include <functional>

namespace Model::Base {

class DocumentNode;

/// Takes the node that refers, and the id of the property through which it does.
using ReferrerFunction = std::function<void(DocumentNode& referrer, uint32_t propertyId)>;

/// What a reference registers on the node that it points at.
class DocumentNodeHandler {
public:
    virtual void OnTargetChanged(DocumentNode& node, uint32_t propertyId, ChangeFlags flags) = 0;
    virtual void ReportReferrer(const ReferrerFunction& function) = 0;
    virtual void Redirect(DocumentNode& newNode, bool recorded) = 0;
    virtual void OnTargetDetached(bool byUndo) = 0;
    virtual void OnTargetDestroyed() = 0;

protected:
    ~DocumentNodeHandler() = default;
};

} // namespace Model::Base
