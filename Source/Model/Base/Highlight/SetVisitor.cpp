/*
 * Stores the wanted highlight in the objects it visits and notifies only those whose state
 * differs.
 */
#include "Model/Base/Highlight/SetVisitor.h"

#include "Model/Base/Scenery/Object.h"

namespace Model::Base::Highlight {

void SetVisitor::Visit(Object& object) {
    if (object.highlighted.Get() == highlight_)
        return;
    object.highlighted.Store(highlight_);
    object.PropertyChanged(Object::HighlightedId, {});
}

} // namespace Model::Base::Highlight
