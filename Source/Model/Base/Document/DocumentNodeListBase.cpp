/*
 * Changes the ordered nodes that an owner holds, and keeps attachment, undo steps and
 * announcements in line with them. Each change opens a write transaction, alters nodes_, attaches
 * or detaches the node if the list itself is attached, and announces the property; insertion,
 * removal and moving also record a step when they may. Undo and redo of an insertion or removal
 * change nodes_ directly, while a move runs through PassTo both at first and when it is replayed.
 */
#include "Model/Base/Document/DocumentNodeListBase.h"

#include "Model/Base/Document/DocumentWriteTransactionLock.h"

#include <algorithm>
#include <utility>

namespace Model::Base {

/// A node that was put in or taken out. While it isn't in the list, the step keeps it alive.
///
/// The place is remembered as the node before, not as an index: so it stays right when others have moved.
class DocumentNodeListBase::EntryStep : public Step {
public:
    /// `removed` is null for a node that was put in.
    EntryStep(DocumentNodeListBase& list, DocumentNode* node, DocumentNode* predecessor,
              std::unique_ptr<DocumentNode> removed)
        : Step(list), list_(list), node_(node), predecessor_(predecessor), removed_(std::move(removed)),
          wasRemoved_(removed_ != nullptr) {}

    /// The node may have been removed without undo.
    bool IsAlive() const override { return Step::IsAlive() && node_; }
    void Undo() override { wasRemoved_ ? PutBack() : TakeOut(); }
    void Redo() override { wasRemoved_ ? TakeOut() : PutBack(); }

private:
    void TakeOut() {
        const uint32_t index = list_.IndexOf(node_.Get());
        // The node may meanwhile have left the list. Then removed_ stays null, and a later PutBack
        // does nothing either.
        if (index == End)
            return;
        removed_ = list_.nodes_.Remove(index);
        // Detached as by undo, so that a reference to the node doesn't record a new step when it
        // is cleared.
        if (list_.IsAttached())
            removed_->Detach(true);
        list_.AnnounceUndo();
    }

    void PutBack() {
        if (!removed_)
            return;
        list_.nodes_.Insert(list_.GetIndexAfter(predecessor_.Get()), std::move(removed_));
        if (list_.IsAttached())
            node_.Get()->Attach(&list_.GetOwner(), true, false);
        list_.AnnounceUndo();
    }

    DocumentNodeListBase& list_;
    const DocumentNodePointer node_;
    const DocumentNodePointer predecessor_;
    std::unique_ptr<DocumentNode> removed_;
    // Must stay declared behind removed_, which its initializer reads. It keeps the direction when
    // removed_ is emptied later.
    const bool wasRemoved_;
};

// Doesn't own the node, unlike EntryStep: a list does. So the step is of no use once the node is
// destroyed.
class DocumentNodeListBase::MoveStep : public Step {
public:
    // Must be built before the move, for it reads the node and its neighbour from the source. At
    // index 0, index - 1 wraps to 0xFFFFFFFF, where GetNode gives null: the front.
    MoveStep(DocumentNodeListBase& source, uint32_t index, DocumentNodeListBase& target,
             DocumentNode* targetPredecessor)
        : Step(source), source_(source), target_(target), targetOwner_(&target.GetOwner()),
          node_(source.GetNode(index)), sourcePredecessor_(source.GetNode(index - 1)),
          targetPredecessor_(targetPredecessor) {}

    bool IsAlive() const override { return Step::IsAlive() && targetOwner_ && node_; }
    void Undo() override { Move(target_, source_, sourcePredecessor_); }
    void Redo() override { Move(source_, target_, targetPredecessor_); }

private:
    void Move(DocumentNodeListBase& from, DocumentNodeListBase& to, const DocumentNodePointer& predecessor) {
        const uint32_t index = from.IndexOf(node_.Get());
        if (index != End)
            from.PassTo(to, index, predecessor.Get(), {.byUndo = true});
    }

    DocumentNodeListBase& source_;
    DocumentNodeListBase& target_;
    // The base class watches only the source's owner; without this, target_ could dangle.
    const DocumentNodePointer targetOwner_;
    const DocumentNodePointer node_;
    const DocumentNodePointer sourcePredecessor_;
    const DocumentNodePointer targetPredecessor_;
};

uint32_t DocumentNodeListBase::IndexOf(const DocumentNode* node) const {
    const uint32_t index =
        nodes_.FindIndex([node](const std::unique_ptr<DocumentNode>& entry) { return entry.get() == node; });
    return index < GetCount() ? index : End;
}

// A predecessor that is no longer in this list counts as none. In A, B, C the index after B is 1 +
// 1 = 2.
uint32_t DocumentNodeListBase::GetIndexAfter(const DocumentNode* predecessor) const {
    return predecessor ? IndexOf(predecessor) + 1 : 0; // End + 1 is 0.
}

void DocumentNodeListBase::InsertNode(uint32_t index, std::unique_ptr<DocumentNode> node, bool undo) {
    const DocumentWriteTransactionLock transaction(GetOwner().GetDocument());
    DocumentNode* const inserted = node.get();
    // End, like any index past the count, appends: with three nodes it becomes 3.
    index = std::min(index, GetCount());
    nodes_.Insert(index, std::move(node));
    const bool recorded = MayRecord(undo);
    if (recorded)
        Record(std::make_unique<EntryStep>(*this, inserted, GetNode(index - 1), nullptr));
    if (IsAttached())
        inserted->Attach(&GetOwner(), false, false);
    Announce(recorded);
}

void DocumentNodeListBase::RemoveAt(uint32_t index) {
    if (index >= GetCount())
        return;
    const DocumentWriteTransactionLock transaction(GetOwner().GetDocument());
    if (!MayRecord(true)) {
        RemoveNodeWithoutUndo(index);
        return;
    }
    DocumentNode* const predecessor = GetNode(index - 1);
    std::unique_ptr<DocumentNode> node = nodes_.Remove(index);
    DocumentNode& removed = *node;
    // The step takes the node over before it is detached, so the steps that references record when
    // they are cleared follow this one. `removed` stays valid, as the step keeps the node alive.
    Record(std::make_unique<EntryStep>(*this, &removed, predecessor, std::move(node)));
    if (IsAttached())
        removed.Detach(false);
    Announce(true);
}

std::unique_ptr<DocumentNode> DocumentNodeListBase::RemoveNodeWithoutUndo(uint32_t index) {
    if (index >= GetCount())
        return nullptr;
    const DocumentWriteTransactionLock transaction(GetOwner().GetDocument());
    std::unique_ptr<DocumentNode> node = nodes_.Remove(index);
    // True although nothing is being undone: with false, references to the node would record steps
    // for a removal that has none.
    if (IsAttached())
        node->Detach(true);
    Announce(false);
    return node;
}

void DocumentNodeListBase::MoveNode(uint32_t index, DocumentNodeListBase& target, uint32_t targetIndex) {
    if (index >= GetCount())
        return;
    const DocumentWriteTransactionLock transaction(GetOwner().GetDocument());
    // Found as a node before anything moves, because taking the node out shifts the indexes behind
    // it.
    DocumentNode* const predecessor = target.FindPredecessor(targetIndex, &target == this ? index : End);
    const bool recorded = MayRecord(true);
    if (recorded)
        Record(std::make_unique<MoveStep>(*this, index, target, predecessor));
    PassTo(target, index, predecessor, {.recorded = recorded});
}

// Example with A, B, C, D and `without` 1 (B): index 2 means between C and D, and as 2 > 1 it
// gives GetNode(2), C. Index 1 gives GetNode(0), A. End is cut to 3 and gives D.
DocumentNode* DocumentNodeListBase::FindPredecessor(uint32_t index, uint32_t without) const {
    index = std::min(index, without == End ? GetCount() : GetCount() - 1);
    if (index == 0)
        return nullptr;
    return GetNode(index <= without ? index - 1 : index);
}

void DocumentNodeListBase::PassTo(DocumentNodeListBase& target, uint32_t index,
                                  const DocumentNode* predecessor, ChangeFlags flags) {
    // Between two attached lists the node isn't detached, and Attach learns from its last argument
    // that it only changes its owner.
    const bool staysAttached = IsAttached() && target.IsAttached();
    std::unique_ptr<DocumentNode> node = nodes_.Remove(index);
    DocumentNode& moved = *node;
    if (IsAttached() && !staysAttached)
        moved.Detach(flags.byUndo);
    // Here the node is in neither list. A move within one list announces it twice, first without
    // the node.
    GetOwner().PropertyChanged(GetId(), flags);
    // The index is looked up only now, since the removal may have shifted the predecessor in the
    // same list.
    target.nodes_.Insert(target.GetIndexAfter(predecessor), std::move(node));
    if (target.IsAttached())
        moved.Attach(&target.GetOwner(), flags.byUndo, staysAttached);
    target.GetOwner().PropertyChanged(target.GetId(), flags);
}

void DocumentNodeListBase::Clear() {
    const DocumentWriteTransactionLock transaction(GetOwner().GetDocument());
    {
        // The list is already empty while the nodes are detached, so whoever looks at it then
        // finds none that is about to be destroyed.
        auto nodes = std::exchange(nodes_, {});
        while (nodes.GetCount()) { // One by one: what was just detached is still in the processor's cache.
            const std::unique_ptr<DocumentNode> node = nodes.Remove(0);
            if (IsAttached())
                node->Detach(true);
        }
    }
    Announce(false);
}

void DocumentNodeListBase::Attach(bool byUndo) {
    if (IsAttached())
        return;
    // The flag is set before the nodes are attached, and the check above keeps a second call from
    // attaching them again.
    DocumentStructuralPropertyBase::Attach(byUndo);
    for (uint32_t i = 0; i < GetCount(); ++i)
        nodes_[i]->Attach(&GetOwner(), byUndo, false);
}

void DocumentNodeListBase::Detach(bool byUndo) {
    if (!IsAttached())
        return;
    DocumentStructuralPropertyBase::Detach(byUndo);
    for (uint32_t i = 0; i < GetCount(); ++i)
        nodes_[i]->Detach(byUndo);
}

DocumentNode* DocumentNodeListBase::FindNode(const Core::Types::Uuid& identity) const {
    for (uint32_t i = 0; i < GetCount(); ++i) {
        // A node is compared before those below it, and its whole subtree before the next node.
        if (nodes_[i]->GetIdentity() == identity)
            return nodes_[i].get();
        if (DocumentNode* const found = nodes_[i]->FindNode(identity))
            return found;
    }
    return nullptr;
}

} // namespace Model::Base
