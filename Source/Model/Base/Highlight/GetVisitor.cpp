/*
 * Adds each highlighted object it visits to its counters, which nothing here resets, so a new
 * count takes a new visitor.
 */
#include "Model/Base/Highlight/GetVisitor.h"

#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Scenery/Object.h"

namespace Model::Base::Highlight {

void GetVisitor::Visit(Object& object) {
    if (!object.highlighted.Get())
        return;
    const Object::Kind kind = object.GetKind();
    ++highlighted;
    // A comparison adds 1 when it holds, otherwise 0.
    highlightedAtTop += GetDepth() == 0;
    highlightedObjects += kind != Object::Kind::Annotation && kind != Object::Kind::MeasureHandle &&
                          kind != Object::Kind::SnapperHandle;
    highlightedMotionFixtures += object.GetTypeValue() == TypeValue::MotionFixture;
}

} // namespace Model::Base::Highlight
