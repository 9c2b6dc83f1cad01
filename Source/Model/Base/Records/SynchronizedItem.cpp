/*
 * Carries an edit of one copy over to the others in its project. UpdateItems gives the edited copy
 * a fresh identity and sends a CopyVisitor through the project with the old one; where that
 * matches, the visitor passes on the fresh identity and repeats the edit. When the edit is
 * recorded, each change of identity adds a step to the project's undo.
 */
#include "Model/Base/Records/SynchronizedItem.h"

#include "Model/Base/Document/DocumentNodePointer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"

#include <memory>

namespace Model::Base {

using Core::Types::Uuid;

/// Holds the other identity: undo and redo are the same exchange.
class SynchronizedItem::IdentityStep : public DocumentUndo::Step {
public:
    IdentityStep(SynchronizedItem& item, const Uuid& identity) : item_(&item), identity_(identity) {}

    void Undo() override {
        const Uuid present = item_.Get()->GetIdentity();
        item_.Get()->SetIdentity(identity_);
        identity_ = present;
    }
    void Redo() override { Undo(); }
    bool IsAlive() const override { return item_.Get(); }

private:
    const DocumentNodePointer item_;
    Uuid identity_;
};

class SynchronizedItem::CopyVisitor : public ProjectVisitor {
public:
    CopyVisitor(const SynchronizedItem& source, const Uuid& identity, bool undo,
                const std::function<void(SynchronizedItem& copy)>& repeatEdit)
        : source_(source), identity_(identity), undo_(undo), repeatEdit_(repeatEdit) {}

    void VisitSynchronizedItem(SynchronizedItem& item) override {
        if (item.GetIdentity() != identity_ || item.GetTypeValue() != source_.GetTypeValue() ||
            &item == &source_)
            return;
        // Setting values in the copy makes it announce changes of its own. The flag makes
        // UpdateItems return there, or the copy would start another round of updates.
        item.isUpdating_ = true;
        item.ChangeIdentity(source_.GetIdentity(), undo_);
        repeatEdit_(item);
        item.isUpdating_ = false;
    }

private:
    const SynchronizedItem& source_;
    const Uuid& identity_;
    const bool undo_;
    const std::function<void(SynchronizedItem& copy)>& repeatEdit_;
};

void SynchronizedItem::UpdateItems(ChangeFlags flags,
                                   const std::function<void(SynchronizedItem& copy)>& repeatEdit) {
    if (!IsAttached() || !GetProject() || flags.byUndo || isUpdating_)
        return;
    // Kept first, because the visitor finds the other copies by the identity that this one is
    // about to lose.
    const Uuid oldIdentity = GetIdentity();
    ChangeIdentity(Uuid::Create(), flags.recorded);
    CopyVisitor visitor(*this, oldIdentity, flags.recorded, repeatEdit);
    GetProject()->Accept(visitor);
}

void SynchronizedItem::ChangeIdentity(const Uuid& identity, bool undo) {
    // The step is made before SetIdentity, so that it holds the identity to go back to.
    if (undo)
        GetProject()->GetUndo().AddStep(std::make_unique<IdentityStep>(*this, GetIdentity()));
    SetIdentity(identity);
}

} // namespace Model::Base
