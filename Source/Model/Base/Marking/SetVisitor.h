#pragma once

#include "Model/Base/Project/Visitor.h"

namespace Model::Base::Marking {

/// Marks what it visits, or takes the mark away.
class SetVisitor : public Visitor {
public:
    /// Special kinds, such as cameras and smoke, lose their mark unless they are included.
    SetVisitor(bool mark, bool includeSpecialKinds)
        : mark_(mark), includeSpecialKinds_(includeSpecialKinds) {}

protected:
    void Visit(Object& object) override;

private:
    const bool mark_;
    const bool includeSpecialKinds_;
};

} // namespace Model::Base::Marking
