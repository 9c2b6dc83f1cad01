#pragma once

#include "Core/Types/Uuid.h"
#include "Model/Base/Document/DocumentPropertyBase.h"

namespace Model::Base {

/// A property that holds nodes or points at them. It takes part when its owner is attached and detached.
class DocumentStructuralPropertyBase : public DocumentPropertyBase {
public:
    virtual void Attach(bool /*byUndo*/) { attached_ = true; }
    virtual void Detach(bool /*byUndo*/) { attached_ = false; }
    /// Among the nodes that the property owns and those below them, depth first.
    virtual DocumentNode* FindNode(const Core::Types::Uuid& /*identity*/) const { return nullptr; }

protected:
    DocumentStructuralPropertyBase(DocumentNode* owner, uint32_t id);
    virtual ~DocumentStructuralPropertyBase() = default;

    bool IsAttached() const { return attached_; }

private:
    friend class DocumentNode;

    bool attached_ = false;                          ///< In front of the pointer it takes no room.
    DocumentStructuralPropertyBase* next_ = nullptr; ///< Of the same node.
};

} // namespace Model::Base
