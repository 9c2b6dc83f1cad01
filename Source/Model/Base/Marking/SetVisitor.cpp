/*
 * Stores one mark state in what it visits and reports a property change only where the stored
 * value really differs.
 */
#include "Model/Base/Marking/SetVisitor.h"

#include "Model/Base/Scenery/Object.h"

namespace Model::Base::Marking {

void SetVisitor::Visit(Object& object) {
    const bool state = mark_ && (includeSpecialKinds_ || !object.IsOfSpecialKind());
    if (object.marked.Get() == state)
        return;
    object.marked.Store(state);
    object.PropertyChanged(Object::MarkedId, {});
}

} // namespace Model::Base::Marking
