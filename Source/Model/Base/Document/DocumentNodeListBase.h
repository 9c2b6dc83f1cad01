#pragma once

#include "Core/Types/Collections/GapBuffer.h"
#include "Model/Base/Document/DocumentStructuralPropertyBase.h"

#include <cstdint>
#include <memory>

namespace Model::Base {

/// The part of a list that doesn't depend on the class of its nodes.
class DocumentNodeListBase : public DocumentStructuralPropertyBase {
public:
    static constexpr uint32_t End = 0xFFFFFFFF;

    uint32_t GetCount() const { return nodes_.GetCount(); }
    bool IsEmpty() const { return GetCount() == 0; }
    /// `End` when the node isn't in the list. Quick for nodes near the last change.
    uint32_t IndexOf(const DocumentNode* node) const;

    /// With undo: the history keeps the node.
    void RemoveAt(uint32_t index);
    /// Destroys all nodes.
    void Clear();

    void Attach(bool byUndo) override;
    void Detach(bool byUndo) override;
    DocumentNode* FindNode(const Core::Types::Uuid& identity) const override;

protected:
    DocumentNodeListBase(DocumentNode* owner, uint32_t id) : DocumentStructuralPropertyBase(owner, id) {}

    DocumentNode* GetNode(uint32_t index) const {
        return index < nodes_.GetCount() ? nodes_[index].get() : nullptr;
    }
    void InsertNode(uint32_t index, std::unique_ptr<DocumentNode> node, bool undo);
    std::unique_ptr<DocumentNode> RemoveNodeWithoutUndo(uint32_t index);
    void MoveNode(uint32_t index, DocumentNodeListBase& target, uint32_t targetIndex);

private:
    class EntryStep;
    class MoveStep;

    /// Behind this node; at the front without it.
    uint32_t GetIndexAfter(const DocumentNode* predecessor) const;
    /// Of what stands, or would stand, at the index. The node at the index `without` doesn't count.
    DocumentNode* FindPredecessor(uint32_t index, uint32_t without) const;
    /// The node changes hands, and both owners hear of it.
    void PassTo(DocumentNodeListBase& target, uint32_t index, const DocumentNode* predecessor,
                ChangeFlags flags);

    Core::Types::Collections::GapBuffer<std::unique_ptr<DocumentNode>> nodes_;
};

} // namespace Model::Base
