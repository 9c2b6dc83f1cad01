/*
 * Keeps a node's triggers in numbered slots and tests them when a property changes. A match is
 * queued at the document while this thread writes there, and is called at once otherwise. The
 * recursive lock is held throughout, so a handler called at once can come back to the table on the
 * same thread.
 */
#include "Model/Base/Document/DocumentTriggerTable.h"

#include "Model/Base/Document/Document.h"
#include "Model/Base/Document/DocumentTrigger.h"

namespace Model::Base {

uint32_t DocumentTriggerTable::Add(DocumentTrigger& trigger) {
    const std::lock_guard guard(lock_);
    return triggers_.Add(&trigger);
}

void DocumentTriggerTable::Remove(const DocumentTrigger& trigger, uint32_t slot) {
    const std::lock_guard guard(lock_);
    // After Close the slot no longer holds this trigger, so the key is compared before anything is
    // removed.
    if (triggers_.GetKey(slot) == &trigger)
        triggers_.Remove(slot);
}

void DocumentTriggerTable::Close() {
    const std::lock_guard guard(lock_);
    while (triggers_.GetCount()) {
        const uint32_t slot = triggers_.GetFirst();
        static_cast<DocumentTrigger*>(triggers_.GetKey(slot))->Forget(*this);
        triggers_.Remove(slot);
    }
}

void DocumentTriggerTable::Fire(uint32_t nodeTypeValue, uint32_t propertyId, ChangeFlags flags,
                                bool ownProperty) {
    const std::lock_guard guard(lock_);
    // Count and highest slot are read anew in each round, because a handler may have attached or
    // detached triggers; empty slots are passed over.
    for (uint32_t slot = 0; triggers_.GetCount() && slot <= triggers_.GetHighest(); ++slot) {
        auto* const trigger = static_cast<DocumentTrigger*>(triggers_.GetKey(slot));
        if (!trigger)
            continue;
        if (!(ownProperty && trigger->MatchesProperty(propertyId)) &&
            !trigger->MatchesNodeProperty(nodeTypeValue, propertyId))
            continue;
        // A change of attachment is reported at once even within a transaction.
        if (propertyId != DocumentNode::AttachmentChanged && document_ && document_->IsWriter())
            document_->GetTriggerQueue().Add(*trigger);
        else
            trigger->Fire(flags.byUndo);
    }
}

} // namespace Model::Base
