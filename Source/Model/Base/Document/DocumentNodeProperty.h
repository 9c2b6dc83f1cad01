#pragma once

#include "Model/Base/Document/DocumentChildBase.h"

namespace Model::Base {

/// Owns one node, or none.
template <typename T>
class DocumentNodeProperty : public DocumentChildBase {
public:
    DocumentNodeProperty(DocumentNode* owner, uint32_t id) : DocumentChildBase(owner, id) {}

    T* Get() const { return static_cast<T*>(GetNode()); }
    T* operator->() const { return Get(); }
    /// Without undo, the node that was there is destroyed.
    void Set(std::unique_ptr<T> child, bool undo) { SetNode(std::move(child), undo); }
    /// Without a transaction, a step or a notice: for nodes that nobody knows yet.
    void Store(std::unique_ptr<T> child) { StoreNode(std::move(child)); }
    /// With undo. The node stays attached all the while and keeps its observers; what the other property held
    /// is removed.
    void MoveTo(DocumentNodeProperty& target) { MoveNode(target); }
};

} // namespace Model::Base
