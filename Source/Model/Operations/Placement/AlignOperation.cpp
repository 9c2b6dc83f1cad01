/*
 * Aligns the selected units in two passes within one write transaction: the first joins their
 * extents and finds the common target, the second moves each unit by its distance from it. Extents
 * are measured again in the second pass, right before each move, so a unit that has moved along
 * with an outer group is taken where it is then.
 */
#include "Model/Operations/Placement/AlignOperation.h"

#include "Model/Base/Project/Project.h"
#include "Model/Operations/Placement/GetExtentOperation.h"

namespace Model::Operations {

using Base::Object;
using Core::Types::Composite::Extent;
using Side = AlignOperation::Side;

namespace {

float GetSide(const Extent& extent, Axis axis, Side side) {
    const float minimum = GetCoordinate(extent.minimum, axis);
    const float maximum = GetCoordinate(extent.maximum, axis);
    return side == Side::Minimum ? minimum : side == Side::Maximum ? maximum : (minimum + maximum) / 2;
}

} // namespace

void AlignOperation::Run(Base::Project& project, const Object::BoundsRequest& request, bool includeHidden,
                         Axis axis, Side side, Base::PlotSpace space) {
    const Base::DocumentWriteTransactionLock transaction(&project);
    // Units without a valid extent neither influence the target nor move.
    const auto forEachUnit = [&](auto function) {
        SelectedUnits(SelectedUnits::Groups::All, [&](Object& unit) {
            const Extent extent = GetExtentOperation::GetObjectExtent(unit, request, includeHidden);
            if (extent.valid)
                function(unit, extent);
        }).VisitProject(project);
    };
    Extent all;
    forEachUnit([&](Object&, const Extent& extent) { all.Include(extent); });
    const float target = GetSide(all, axis, side);
    forEachUnit([&](Object& unit, const Extent& extent) {
        // With a target of 2, a unit whose side is at 5 moves by -3.
        SelectedUnits::MoveAlong(unit, axis, target - GetSide(extent, axis, side), space, request);
    });
}

} // namespace Model::Operations
