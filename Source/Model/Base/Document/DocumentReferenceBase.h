#pragma once

#include "Model/Base/Document/DocumentStructuralPropertyBase.h"

namespace Model::Base {

/// The part of a reference that doesn't depend on the class of its target.
class DocumentReferenceBase : public DocumentStructuralPropertyBase, private DocumentNodeHandler {
public:
    /// For callers that don't know the target's class.
    DocumentNode* GetNode() const { return target_; }

protected:
    DocumentReferenceBase(DocumentNode* owner, uint32_t id) : DocumentStructuralPropertyBase(owner, id) {}
    ~DocumentReferenceBase() override { PointAt(nullptr); }

    void SetNode(DocumentNode* target, bool undo);
    /// Moves the registration as a handler, and tells nobody.
    void PointAt(DocumentNode* target);

private:
    class UndoStep;

    void OnTargetChanged(DocumentNode& node, uint32_t propertyId, ChangeFlags flags) override;
    void ReportReferrer(const ReferrerFunction& function) override;
    void Redirect(DocumentNode& newNode, bool recorded) override { SetNode(&newNode, recorded); }
    /// A removal by the user can be undone, and then the reference comes back with the target. A node that
    /// undo has detached itself keeps its references: redo brings both back.
    void OnTargetDetached(bool byUndo) override;
    void OnTargetDestroyed() override;

    DocumentNode* target_ = nullptr;
    uint32_t slot_ = 0; ///< In the handlers of the target.
};

} // namespace Model::Base
