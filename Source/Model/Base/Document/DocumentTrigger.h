#pragma once

#include "Core/ReferenceCounted.h"
#include "Core/Types/Ref.h"
#include "Model/Base/Document/DocumentTriggerHandler.h"
#include "Model/Base/Document/DocumentTriggerQueue.h"
#include "Model/Base/Document/DocumentTriggerTable.h"

#include <cstdint>
#include <mutex>
#include <vector>

namespace Model::Base {

class DocumentNode;

/// Watches nodes for certain changes on behalf of somebody outside the model.
///
/// However many changes of a transaction match, the handler is called once, after its end. Only that a node
/// is attached or detached (`DocumentNode::AttachmentChanged`) is told at once, while it happens.
///
/// All watched nodes belong to one document.
class DocumentTrigger : public Core::ReferenceCounted {
public:
    explicit DocumentTrigger(DocumentTriggerHandler* handler) : handler_(handler) {}
    ~DocumentTrigger() override { StopWatching(); }

    /// As often as it is attached to a node, so often must it be detached.
    void Attach(DocumentNode& node);
    /// A call that is due is dropped, and when this returns, no other thread runs the handler. It waits for
    /// handlers, and they may wait for readers: so a thread that only reads must not call it.
    void Detach(const DocumentNode& node);

    /// The watched node has changed, or a node below it, or one that it refers to.
    virtual bool MatchesNodeProperty(uint32_t typeValue, uint32_t propertyId) const = 0;
    /// The watched node itself has changed.
    virtual bool MatchesProperty(uint32_t propertyId) const = 0;

    void Fire(uint8_t value) { handler_->TriggerFired(*this, value); }

protected:
    /// For the destructors of subclasses: other threads may be asking the trigger whether it matches.
    void StopWatching();

private:
    friend class DocumentTriggerTable;

    struct Entry {
        const DocumentNode* node;
        Core::Types::Ref<DocumentTriggerTable> table;
        uint32_t slot;
    };

    /// Says the table of a node that is being destroyed.
    void Forget(const DocumentTriggerTable& table);

    DocumentTriggerHandler* const handler_;
    /// Guards what follows, for any thread may destroy nodes. No other lock is taken under it.
    std::mutex lock_;
    std::vector<Entry> entries_;
    Core::Types::Ref<DocumentTriggerQueue> queue_; ///< Outlives the nodes: the trigger may still be in it.
};

} // namespace Model::Base
