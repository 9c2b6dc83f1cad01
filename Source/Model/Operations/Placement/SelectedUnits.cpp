/*
 * Decides which objects count as units, and moves a unit by handing a translation to
 * TransformOperation, whose default filter takes selected objects only.
 */
#include "Model/Operations/Placement/SelectedUnits.h"

#include "Model/Operations/Placement/TransformOperation.h"

namespace Model::Operations {

using Base::Object;
using Core::Types::Composite::Matrix4f;

bool SelectedUnits::Filter(const Object& object) const {
    if (object.GetKind() == Object::Kind::Group && groups_ == Groups::All)
        return true;
    // Members of groups are no units of their own, even when selected.
    return GetGroupDepth() == 0 && Visitor::Filter(object) && !object.IsLabelOrHandle() && !object.GetHost();
}

void SelectedUnits::MoveAlong(Object& unit, Axis axis, float distance, Base::PlotSpace space,
                              const Object::BoundsRequest& view) {
    const bool isGroup = unit.GetKind() == Object::Kind::Group;
    const Matrix4f move = Matrix4f::CreateTranslation(
        axis == Axis::X ? distance : 0, axis == Axis::Y ? distance : 0, axis == Axis::Z ? distance : 0);
    // The distance was measured as the view shows the unit, so moved bounds need a move of the
    // same sort.
    TransformOperation({.space = isGroup ? Base::PlotSpace::World : space,
                        .matrix = move,
                        .isMoved = view.mode == Base::BoundsMode::Moved})
        .VisitObject(unit);
}

} // namespace Model::Operations
