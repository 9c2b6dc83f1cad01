#pragma once

#include "Model/Base/Project/Visitor.h"

namespace Model::Base::Selection {

/// Counts what is selected.
class ExistsVisitor : public Visitor {
public:
    uint32_t selected = 0;
    uint32_t selectedAtTop = 0; ///< Not part of another object.
    uint32_t selectedFocusPlanes = 0;
    uint32_t focusPlanes = 0;

protected:
    void Visit(Object& object) override;
};

} // namespace Model::Base::Selection
