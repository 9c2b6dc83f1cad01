#include "Model/Base/Document/DocumentReferenceBase.h"

#include "Model/Base/Document/DocumentWriteTransactionLock.h"

namespace Model::Base {

/// Keeps both targets: when the old one is removed or put back, the reference changes without this step.
class DocumentReferenceBase::UndoStep : public Step {
public:
    UndoStep(DocumentReferenceBase& property, DocumentNode* oldTarget, DocumentNode* newTarget)
        : Step(property), property_(property), old_(oldTarget), new_(newTarget) {}

    void Undo() override { Apply(old_); }
    void Redo() override { Apply(new_); }

private:
    void Apply(const DocumentNodePointer& target) {
        property_.PointAt(target.Get());
        property_.AnnounceUndo();
    }

    DocumentReferenceBase& property_;
    const DocumentNodePointer old_;
    const DocumentNodePointer new_;
};

void DocumentReferenceBase::SetNode(DocumentNode* target, bool undo) {
    const DocumentWriteTransactionLock transaction(GetOwner().GetDocument());
    const bool recorded = MayRecord(undo);
    if (recorded)
        Record(std::make_unique<UndoStep>(*this, target_, target));
    PointAt(target);
    Announce(recorded);
}

void DocumentReferenceBase::PointAt(DocumentNode* target) {
    if (target_)
        target_->UnregisterHandler(slot_);
    target_ = target;
    if (target_)
        slot_ = target_->RegisterHandler(this);
}

void DocumentReferenceBase::OnTargetChanged(DocumentNode& node, uint32_t propertyId, ChangeFlags flags) {
    GetOwner().ReferencedItemPropertyChanged(node, propertyId, flags);
}

void DocumentReferenceBase::ReportReferrer(const ReferrerFunction& function) {
    // Removed nodes keep their references, for undo. They don't count.
    if (GetOwner().IsAttached() || !target_->IsAttached())
        function(GetOwner(), GetId());
}

void DocumentReferenceBase::OnTargetDetached(bool byUndo) {
    if (!byUndo) {
        SetNode(nullptr, true);
    } else if (GetOwner().IsAttached()) {
        PointAt(nullptr);
        AnnounceUndo();
    }
}

void DocumentReferenceBase::OnTargetDestroyed() {
    if (GetOwner().IsAttached())
        SetNode(nullptr, false);
    else // Nobody would hear of it, and the owner may be half destroyed itself.
        PointAt(nullptr);
}

} // namespace Model::Base
