/*
 * Spaces the middles of the selected units evenly along one axis. All are measured first, then
 * sorted, and only then moved, so no move can change a measurement that is still to come.
 */
#include "Model/Operations/Placement/SpreadEvenOperation.h"

#include "Model/Base/Project/Project.h"
#include "Model/Operations/Placement/GetExtentOperation.h"

#include <algorithm>
#include <vector>

namespace Model::Operations {

using Base::Object;

void SpreadEvenOperation::Run(Base::Project& project, const Object::BoundsRequest& request,
                              bool includeHidden, Axis axis, Base::PlotSpace space) {
    struct Item {
        Object* unit;
        float middle;
    };
    std::vector<Item> items;
    const Base::DocumentWriteTransactionLock transaction(&project);
    SelectedUnits(SelectedUnits::Groups::Selected, [&](Object& unit) {
        const auto extent = GetExtentOperation::GetObjectExtent(unit, request, includeHidden);
        // What has no valid extent has no middle and takes no part.
        if (extent.valid)
            items.push_back({&unit, GetCoordinate((extent.minimum + extent.maximum) * 0.5f, axis)});
    }).VisitProject(project);
    if (items.size() < 3)
        return;
    std::ranges::stable_sort(items, {}, &Item::middle);
    const float first = items.front().middle;
    // Middles at 0, 1 and 10 give a step of 5, so the second moves by 4; the outermost two stay.
    const float step = (items.back().middle - first) / static_cast<float>(items.size() - 1);
    for (size_t i = 1; i + 1 < items.size(); ++i)
        SelectedUnits::MoveAlong(*items[i].unit, axis, first + step * static_cast<float>(i) - items[i].middle,
                                 space, request);
}

} // namespace Model::Operations
