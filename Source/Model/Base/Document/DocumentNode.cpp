/*
 * Links nodes into a tree and spreads the news of each change. PropertyChanged tells the
 * extensions and handlers of the node, then climbs through ChildItemPropertyChanged from owner to
 * owner, and each level passes the change to its own trigger table. Attach and Detach go down
 * through the properties to the nodes they own, and announce themselves the same way. Handlers sit
 * in one inline slot plus a table made on demand, and ForEachHandler lets them come and go while
 * it runs.
 */
#include "Model/Base/Document/DocumentNode.h"

#include "Core/Types/Ref.h"
#include "Model/Base/Document/Document.h"
#include "Model/Base/Document/DocumentNodePointer.h"
#include "Model/Base/Document/DocumentStructuralPropertyBase.h"
#include "Model/Base/Document/DocumentTriggerTable.h"
#include "Model/Base/Document/DocumentWriteTransactionLock.h"

#include <utility>

namespace Model::Base {

DocumentNode::DocumentNode(Document* document, uint32_t typeValue)
    : document_(document), identity_(Core::Types::Uuid::Create()), typeValue_(typeValue) {}

DocumentNode::~DocumentNode() {
    ReleaseObservers();
    // Unlink has to take the pointer off the head of the list, or the loop wouldn't end.
    while (firstPointer_)
        firstPointer_->Unlink();
}

void DocumentNode::ReleaseObservers() {
    ForEachHandler([](DocumentNodeHandler& handler) { handler.OnTargetDestroyed(); });
    ReleaseExtensions();
    // The exchange leaves null behind, so a second call finds nothing to close: a document gets
    // here from Close and again from the destructor of its base. Release gives up the reference
    // that GetTriggerTable left in the member.
    if (DocumentTriggerTable* const table = triggers_.exchange(nullptr)) {
        table->Close();
        table->Release();
    }
}

void DocumentNode::Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) {
    owner_ = owner;
    if (reparentOnly)
        return;
    // Must be set before the announcement, because PropertyChanged tells handlers and owners
    // nothing while the node is detached.
    attached_ = true;
    PropertyChanged(AttachmentChanged, {.byUndo = byUndo});
    for (DocumentStructuralPropertyBase* property = firstProperty_; property; property = property->next_)
        property->Attach(byUndo);
    if (firstProperty_)
        PropertyChanged(PropertiesAttached, {.byUndo = byUndo});
}

void DocumentNode::Detach(bool byUndo) {
    // Announced while owner_ and attached_ still hold, so that the news climbs to the document.
    // Both are cleared last, since the nodes below announce their own detachment through this one.
    PropertyChanged(AttachmentChanged, {.byUndo = byUndo});
    ForEachHandler([byUndo](DocumentNodeHandler& handler) { handler.OnTargetDetached(byUndo); });
    ReleaseExtensions();
    for (DocumentStructuralPropertyBase* property = firstProperty_; property; property = property->next_)
        property->Detach(byUndo);
    owner_ = nullptr;
    attached_ = false;
}

void DocumentNode::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    if (attached_) {
        // The node's own extensions aren't told of attachment; they learn of a detachment through
        // OnNodeReleased.
        if (propertyId != AttachmentChanged) {
            for (uint32_t i = 0; i < extensions_.GetCount(); ++i)
                extensions_[i]->OnNodeChanged(*this, propertyId, flags.byUndo);
        }
        ForEachHandler(
            [&](DocumentNodeHandler& handler) { handler.OnTargetChanged(*this, propertyId, flags); });
        // What is attached with its owner is no news to it, only to those who watch the document.
        const bool isNews = propertyId > PropertiesAttached || !document_ || !document_->IsSilent();
        // Only ids 1 and 2 can be held back here, and only while the document is silent.
        if (owner_ && isNews)
            owner_->ChildItemPropertyChanged(*this, propertyId, flags);
    }
    if (triggers_.load(std::memory_order_relaxed))
        FireTriggers(typeValue_, propertyId, flags, true);
}

void DocumentNode::ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) {
    if (attached_) {
        for (uint32_t i = 0; i < extensions_.GetCount(); ++i)
            extensions_[i]->OnChildChanged(child, propertyId, flags.byUndo);
        // The child stays the node that changed, not the next one on the path, so each ancestor
        // learns where the change began. A detached ancestor ends the climb.
        if (owner_)
            owner_->ChildItemPropertyChanged(child, propertyId, flags);
    }
    if (triggers_.load(std::memory_order_relaxed))
        FireTriggers(child.typeValue_, propertyId, flags, false);
}

void DocumentNode::ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                                 ChangeFlags flags) {
    if (attached_) {
        for (uint32_t i = 0; i < extensions_.GetCount(); ++i)
            extensions_[i]->OnReferencedNodeChanged(referencedNode, propertyId, flags);
    }
    if (triggers_.load(std::memory_order_relaxed))
        FireTriggers(referencedNode.typeValue_, propertyId, flags, false);
}

bool DocumentNode::IsDescendantOf(const DocumentNode* node) const {
    const DocumentNode* ancestor = owner_;
    while (ancestor && ancestor != node)
        ancestor = ancestor->owner_;
    return ancestor;
}

DocumentNode* DocumentNode::FindAncestor(const std::function<bool(const DocumentNode&)>& predicate) const {
    DocumentNode* found = nullptr;
    // Walks on to the root even after a match, and a later match replaces an earlier one: if the
    // owner and the owner's owner both match, the latter is returned.
    for (DocumentNode* ancestor = owner_; ancestor; ancestor = ancestor->owner_) {
        if (predicate(*ancestor))
            found = ancestor;
    }
    return found;
}

DocumentNode* DocumentNode::FindNode(const Core::Types::Uuid& identity) const {
    DocumentNode* found = nullptr;
    for (const DocumentStructuralPropertyBase* property = firstProperty_; property && !found;
         property = property->next_)
        found = property->FindNode(identity);
    return found;
}

void DocumentNode::ForEachReferrer(const ReferrerFunction& function) const {
    if (firstHandler_)
        firstHandler_->ReportReferrer(function);
    if (!otherHandlers_)
        return;
    const Core::IndexedSlotTable& others = *otherHandlers_;
    for (uint32_t slot = others.GetFirst(); slot != others.None; slot = others.GetNext(slot))
        static_cast<DocumentNodeHandler*>(others.GetKey(slot))->ReportReferrer(function);
}

void DocumentNode::RedirectReferences(DocumentNode& newNode) {
    // One transaction around all redirections, so that they are undone together.
    const DocumentWriteTransactionLock transaction(document_);
    ForEachHandler([&newNode](DocumentNodeHandler& handler) { handler.Redirect(newNode, true); });
}

DocumentNodeExtension* DocumentNode::FindExtension(DocumentNodeExtension::Kind kind) const {
    for (DocumentNodeExtension* const extension : extensions_) {
        if (extension->GetKind() == kind)
            return extension;
    }
    return nullptr;
}

void DocumentNode::ReleaseExtensions() {
    // Here all extensions are told while the list is still full; the variant for one kind removes
    // each before it tells it.
    for (uint32_t i = 0; i < extensions_.GetCount(); ++i)
        extensions_[i]->OnNodeReleased(*this);
    extensions_.Release();
}

void DocumentNode::ReleaseExtensions(DocumentNodeExtension::Kind kind) {
    while (DocumentNodeExtension* const extension = FindExtension(kind)) {
        // Removed first, so that the next search can't find it again. Searching from the start
        // each time also lets the callback change the list.
        extensions_.Remove(extension);
        extension->OnNodeReleased(*this);
    }
}

uint32_t DocumentNode::RegisterHandler(DocumentNodeHandler* handler) {
    const bool hasOthers = otherHandlers_ && otherHandlers_->GetCount();
    // Slot 0 is given out only when no other handler is left, which keeps it the oldest: if the
    // first of two handlers leaves, the next to come still goes into the table.
    if (!firstHandler_ && !hasOthers && !isCallingHandlers_) {
        firstHandler_ = handler;
        return 0;
    }
    if (!otherHandlers_)
        otherHandlers_ = std::make_unique<Core::IndexedSlotTable>();
    // Shifted by one because 0 stands for the inline slot: the table's slot 0 is returned as 1,
    // and UnregisterHandler subtracts it again.
    return otherHandlers_->Add(handler) + 1;
}

void DocumentNode::UnregisterHandler(uint32_t slot) {
    if (slot == 0)
        firstHandler_ = nullptr;
    else
        otherHandlers_->Remove(slot - 1);
}

DocumentTriggerTable& DocumentNode::GetTriggerTable() {
    if (DocumentTriggerTable* const table = triggers_)
        return *table;
    Core::Types::Ref<DocumentTriggerTable> created = Core::Types::MakeRef<DocumentTriggerTable>(document_);
    DocumentTriggerTable* existing = nullptr;
    // Several threads may get here at once, and one table wins. A loser returns the winner's
    // table, and its own goes with the Ref; the winner detaches its reference and leaves it to the
    // member.
    if (!triggers_.compare_exchange_strong(existing, created.Get()))
        return *existing;
    return *created.Detach();
}

template <typename Function>
void DocumentNode::ForEachHandler(Function function) {
    if (!firstHandler_ && !otherHandlers_)
        return;
    // The old value is put back at the end, so a nested call, made when a handler causes another
    // change of this node, doesn't clear the flag for the outer one.
    const bool wasCalling = std::exchange(isCallingHandlers_, true);
    if (firstHandler_)
        function(*firstHandler_);
    // A reference to the member, so that a table first created by the handler in slot 0 is seen.
    // Count and highest slot are read anew in each round, which reaches newcomers, and a slot
    // given back meanwhile yields null and is skipped.
    const std::unique_ptr<Core::IndexedSlotTable>& others = otherHandlers_;
    for (uint32_t slot = 0; others && others->GetCount() && slot <= others->GetHighest(); ++slot) {
        if (void* const handler = others->GetKey(slot))
            function(*static_cast<DocumentNodeHandler*>(handler));
    }
    isCallingHandlers_ = wasCalling;
}

void DocumentNode::FireTriggers(uint32_t nodeTypeValue, uint32_t propertyId, ChangeFlags flags,
                                bool ownProperty) {
    DocumentTriggerTable* const table = triggers_;
    // That a node is about to go is heard in any case.
    const bool isHeard = (flags.propagate && attached_) || propertyId == AttachmentChanged;
    // With propagate false, id 2 is dropped but id 1 still fires.
    if (table && isHeard)
        table->Fire(nodeTypeValue, propertyId, flags, ownProperty);
}

} // namespace Model::Base
