/*
 * Averages the positions of an object and its parts, each with the same weight and regardless of
 * size: parts crowded on one side pull the result there.
 */
#include "Model/Operations/Placement/GetCenterOperation.h"

#include "Model/Base/Scenery/Object.h"
#include "Model/Base/Selection/ObjectVisitor.h"

namespace Model::Operations {

using Core::Types::Composite::Vector3f;

Vector3f GetCenterOperation::Run(Base::Object& object) {
    Vector3f sum;
    uint32_t count = 0;
    Base::Selection::ObjectVisitor([&](const Base::Object& part) {
        sum += part.GetTransformation().GetTranslation();
        ++count;
    }).VisitObject(object);
    return sum / static_cast<float>(count);
}

} // namespace Model::Operations
