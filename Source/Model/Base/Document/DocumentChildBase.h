#pragma once

#include "Model/Base/Document/DocumentStructuralPropertyBase.h"

#include <memory>

namespace Model::Base {

/// The part of an owning property that doesn't depend on the class of its node.
class DocumentChildBase : public DocumentStructuralPropertyBase {
public:
    void Attach(bool byUndo) override;
    void Detach(bool byUndo) override;
    DocumentNode* FindNode(const Core::Types::Uuid& identity) const override;

protected:
    DocumentChildBase(DocumentNode* owner, uint32_t id) : DocumentStructuralPropertyBase(owner, id) {}

    DocumentNode* GetNode() const { return child_.get(); }
    void SetNode(std::unique_ptr<DocumentNode> child, bool undo);
    /// For a property that isn't attached.
    void StoreNode(std::unique_ptr<DocumentNode> child) { child_ = std::move(child); }
    void MoveNode(DocumentChildBase& target);

private:
    class ReplaceStep;
    class MoveStep;

    // Nothing without a child, or while the property itself is detached.

    void AttachChild(bool byUndo, bool reparentOnly);
    void DetachChild(bool byUndo);

    /// The child changes hands, and both owners hear of it.
    void PassTo(DocumentChildBase& target, ChangeFlags flags);

    std::unique_ptr<DocumentNode> child_;
};

} // namespace Model::Base
