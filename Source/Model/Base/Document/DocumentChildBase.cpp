/*
 * Keeps at most one child node for a property and carries it through replacement, moves,
 * attachment and undo. SetNode swaps the child and MoveNode hands it to another property through
 * PassTo; both record a step in their transaction when MayRecord allows it. A ReplaceStep keeps
 * whichever child is out of the property, while a MoveStep holds no node and runs PassTo in either
 * direction.
 */
#include "Model/Base/Document/DocumentChildBase.h"

#include "Model/Base/Document/DocumentWriteTransactionLock.h"

#include <utility>

namespace Model::Base {

/// Holds the other child, and so keeps it alive.
class DocumentChildBase::ReplaceStep : public Step {
public:
    ReplaceStep(DocumentChildBase& property, std::unique_ptr<DocumentNode> child)
        : Step(property), property_(property), child_(std::move(child)) {}

    // A swap is its own inverse: with A in the property and B here, Undo leaves B there and A
    // here, and Redo turns that round. The detach comes first because it acts on the current
    // child_.
    void Undo() override {
        property_.DetachChild(true);
        std::swap(property_.child_, child_);
        property_.AttachChild(true, false);
        property_.AnnounceUndo();
    }
    void Redo() override { Undo(); }

private:
    DocumentChildBase& property_;
    std::unique_ptr<DocumentNode> child_;
};

class DocumentChildBase::MoveStep : public Step {
public:
    MoveStep(DocumentChildBase& source, DocumentChildBase& target)
        : Step(source), source_(source), target_(target), targetOwner_(&target.GetOwner()) {}

    bool IsAlive() const override { return Step::IsAlive() && targetOwner_; }
    void Undo() override { target_.PassTo(source_, {.byUndo = true}); }
    void Redo() override { source_.PassTo(target_, {.byUndo = true}); }

private:
    DocumentChildBase& source_;
    DocumentChildBase& target_;
    const DocumentNodePointer targetOwner_;
};

void DocumentChildBase::SetNode(std::unique_ptr<DocumentNode> child, bool undo) {
    const DocumentWriteTransactionLock transaction(GetOwner().GetDocument());
    const bool recorded = MayRecord(undo);
    DetachChild(!recorded);
    std::swap(child_, child);
    if (recorded)
        Record(std::make_unique<ReplaceStep>(*this, std::move(child)));
    // After a recorded change this is null already. Otherwise it destroys the old child now,
    // before the new one is attached and announced.
    child = nullptr;
    AttachChild(false, false);
    Announce(recorded);
}

void DocumentChildBase::MoveNode(DocumentChildBase& target) {
    const DocumentWriteTransactionLock transaction(GetOwner().GetDocument());
    if (target.child_)
        target.SetNode(nullptr, true);
    const bool recorded = MayRecord(true);
    if (recorded)
        Record(std::make_unique<MoveStep>(*this, target));
    PassTo(target, {.recorded = recorded});
}

void DocumentChildBase::PassTo(DocumentChildBase& target, ChangeFlags flags) {
    // Only when both ends are attached does the node keep its references and extensions and merely
    // change owner. From a detached source to an attached target, DetachChild does nothing and
    // AttachChild attaches in full.
    const bool staysAttached = IsAttached() && target.IsAttached();
    if (!staysAttached)
        DetachChild(flags.byUndo);
    std::unique_ptr<DocumentNode> child = std::move(child_);
    // The source's owner hears of the change while the child is in neither property.
    GetOwner().PropertyChanged(GetId(), flags);
    target.child_ = std::move(child);
    target.AttachChild(flags.byUndo, staysAttached);
    target.GetOwner().PropertyChanged(target.GetId(), flags);
}

void DocumentChildBase::Attach(bool byUndo) {
    if (IsAttached())
        return;
    // The base goes first, since AttachChild does nothing until IsAttached() holds; Detach runs in
    // the opposite order for the same reason.
    DocumentStructuralPropertyBase::Attach(byUndo);
    AttachChild(byUndo, false);
}

void DocumentChildBase::Detach(bool byUndo) {
    DetachChild(byUndo);
    DocumentStructuralPropertyBase::Detach(byUndo);
}

void DocumentChildBase::AttachChild(bool byUndo, bool reparentOnly) {
    if (child_ && IsAttached())
        child_->Attach(&GetOwner(), byUndo, reparentOnly);
}

void DocumentChildBase::DetachChild(bool byUndo) {
    if (child_ && IsAttached())
        child_->Detach(byUndo);
}

DocumentNode* DocumentChildBase::FindNode(const Core::Types::Uuid& identity) const {
    if (!child_ || child_->GetIdentity() == identity)
        return child_.get();
    return child_->FindNode(identity);
}

} // namespace Model::Base
