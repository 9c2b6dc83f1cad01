#pragma once

#include "Model/Base/Project/Visitor.h"

namespace Model::Base::Highlight {

/// Counts what is highlighted.
class GetVisitor : public Visitor {
public:
    uint32_t highlighted = 0;
    uint32_t highlightedAtTop = 0;   ///< Not part of another object.
    uint32_t highlightedObjects = 0; ///< Neither a label nor a handle.
    uint32_t highlightedMotionFixtures = 0;

protected:
    void Visit(Object& object) override;
};

} // namespace Model::Base::Highlight
