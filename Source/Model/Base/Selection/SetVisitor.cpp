/*
 * Sets the selection state of each visited object alone: the last argument keeps it from cascading
 * to parts.
 */
#include "Model/Base/Selection/SetVisitor.h"

#include "Model/Base/Scenery/Object.h"

namespace Model::Base::Selection {

void SetVisitor::Visit(Object& object) {
    const bool state = select_ && (includeSpecialKinds_ || !object.IsOfSpecialKind());
    object.SetSelected(context_, state, false);
}

} // namespace Model::Base::Selection
