#pragma once

#include "Model/Base/Document/DocumentReferenceBase.h"

namespace Model::Base {

/// Points at a node that somebody else owns, and passes on what it announces. It clears itself when the node
/// is removed or destroyed.
template <typename T>
class DocumentNodeReferenceProperty : public DocumentReferenceBase {
public:
    DocumentNodeReferenceProperty(DocumentNode* owner, uint32_t id) : DocumentReferenceBase(owner, id) {}

    T* Get() const { return static_cast<T*>(GetNode()); }
    void Set(T* target, bool undo) { SetNode(target, undo); }
    /// Without a transaction, a step or a notice: for nodes that nobody knows yet.
    void Store(T* target) { PointAt(target); }
};

} // namespace Model::Base
