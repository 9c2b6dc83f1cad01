#pragma once

#include "Core/IndexedSlotTable.h"
#include "Core/ReferenceCounted.h"
#include "Model/Base/Document/ChangeFlags.h"

#include <cstdint>
#include <mutex>

namespace Model::Base {

class Document;
class DocumentTrigger;

/// The triggers that are attached to one node. They share the table, so that they can leave it while another
/// thread destroys the node.
class DocumentTriggerTable : public Core::ReferenceCounted {
public:
    /// The document may be null.
    explicit DocumentTriggerTable(Document* document) : document_(document) {}

    uint32_t Add(DocumentTrigger& trigger);
    /// Afterwards the table neither tests nor queues nor calls the trigger for this slot.
    void Remove(const DocumentTrigger& trigger, uint32_t slot);
    /// The node is being destroyed. The triggers forget it.
    void Close();

    /// Tests the triggers in ascending order of slots. With `ownProperty` the node itself has changed.
    void Fire(uint32_t nodeTypeValue, uint32_t propertyId, ChangeFlags flags, bool ownProperty);

private:
    /// Held while handlers run that are called at once. They may attach and detach triggers.
    std::recursive_mutex lock_;
    Core::IndexedSlotTable triggers_;
    Document* const document_;
};

} // namespace Model::Base
