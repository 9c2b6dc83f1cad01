/*
 * Adds each visited object to running totals, with a true condition counting as 1. Nothing resets
 * them, so a second visit adds to the first.
 */
#include "Model/Base/Selection/ExistsVisitor.h"

#include "Model/Base/Scenery/Object.h"

namespace Model::Base::Selection {

void ExistsVisitor::Visit(Object& object) {
    const bool isSelected = object.selected.Get();
    const bool isFocusPlane = object.GetKind() == Object::Kind::FocusPlane;
    selected += isSelected;
    selectedAtTop += isSelected && GetDepth() == 0;
    selectedFocusPlanes += isSelected && isFocusPlane;
    focusPlanes += isFocusPlane;
}

} // namespace Model::Base::Selection
