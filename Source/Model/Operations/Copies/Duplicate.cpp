/*
 * Copies the selected objects count times, each time by a larger multiple of one step, and leaves
 * the copies selected in place of the originals.
 */
#include "Model/Operations/Copies/Duplicate.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Selection/SetVisitor.h"
#include "Model/Operations/Copies/CloneSelectionOperation.h"
#include "Model/Operations/Placement/ViewAxes.h"

namespace Model::Operations {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

Matrix4f GetMatrix(const CopyStep& step, float count) {
    // Each copy is placed from the original, not from the copy before: an angle of 10 becomes 30
    // for the third.
    const Vector3f angles = step.angles * count;
    const Matrix4f move = Matrix4f::CreateTranslation(step.offset * count);
    if (angles == Vector3f())
        return move;
    // Read from left to right: pivot to the origin, turn, back again, then the offset.
    return Matrix4f::CreateTranslation(step.pivot * -1) * ViewAxes::CreateTurn(angles) *
           Matrix4f::CreateTranslation(step.pivot) * move;
}

} // namespace

void Duplicate(Base::Project& project, const CopyStep& step, uint32_t count) {
    const Base::DocumentWriteTransactionLock transaction(&project);
    // Collected beforehand, because Run appends to the very list that is searched here.
    std::vector<Base::Object*> selected;
    for (Base::Object* const object : project.objects) {
        if (object->selected.Get())
            selected.push_back(object);
    }
    for (Base::Object* const object : selected)
        Base::Selection::SetVisitor(transaction, false, true).VisitObject(*object);
    for (uint32_t i = 1; i <= count; ++i)
        CloneSelectionOperation::Run(selected, project, {.matrix = GetMatrix(step, static_cast<float>(i))});
}

} // namespace Model::Operations
