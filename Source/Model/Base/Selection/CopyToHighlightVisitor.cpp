/*
 * Brings the highlight of each visited object in line with its selection, and announces a change
 * only where the two differed.
 */
#include "Model/Base/Selection/CopyToHighlightVisitor.h"

#include "Model/Base/Scenery/Object.h"

namespace Model::Base::Selection {

void CopyToHighlightVisitor::Visit(Object& object) {
    if (object.highlighted.Get() == object.selected.Get())
        return;
    object.highlighted.Store(object.selected.Get());
    object.PropertyChanged(Object::HighlightedId, {});
}

} // namespace Model::Base::Selection
