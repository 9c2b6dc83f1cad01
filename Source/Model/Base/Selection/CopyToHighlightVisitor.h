#pragma once

#include "Model/Base/Project/Visitor.h"

namespace Model::Base::Selection {

/// Highlights exactly what is selected.
class CopyToHighlightVisitor : public Visitor {
protected:
    void Visit(Object& object) override;
};

} // namespace Model::Base::Selection
