#pragma once

#include "Model/Base/Project/Visitor.h"

namespace Model::Base {
class DocumentWriteTransactionLock;
}

namespace Model::Base::Selection {

/// Selects what it visits, or clears the selection.
class SetVisitor : public Visitor {
public:
    /// Special kinds, such as cameras and smoke, are deselected unless they are included.
    SetVisitor(const DocumentWriteTransactionLock& context, bool select, bool includeSpecialKinds)
        : context_(context), select_(select), includeSpecialKinds_(includeSpecialKinds) {}

protected:
    void Visit(Object& object) override;

private:
    const DocumentWriteTransactionLock& context_;
    const bool select_;
    const bool includeSpecialKinds_;
};

} // namespace Model::Base::Selection
