/*
 * Finds the space that a handle takes up, which depends on the type of its measure and on the
 * neighbouring handles. GetMarkers places the middles of the markers, and GetBounds puts a box
 * around each, or takes the bare point where there are none.
 */
#include "Model/Base/Scenery/MeasureHandle.h"

#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Scenery/Measure.h"

namespace Model::Base {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Vector3f;

MeasureHandle::MeasureHandle(const Measure& measure)
    : Handle(Kind::MeasureHandle, measure), measure_(measure) {}

std::vector<Vector3f> MeasureHandle::GetMarkers(float distance) const {
    const Vector3f point = GetPosition();
    const auto moveTo = [&](const Vector3f& target) {
        return point + (target - point).GetNormalized() * distance;
    };
    const uint32_t index = measure_.handles.IndexOf(this);
    const MeasureHandle* const previous = index > 0 ? measure_.handles.At(index - 1) : nullptr;
    // Null behind the last handle; the checks below rely on it.
    const MeasureHandle* const next = measure_.handles.At(index + 1);
    const MeasureHandle* const other = index == 0 ? next : measure_.handles.At(0);

    std::vector<Vector3f> markers;
    switch (measure_.measureType) {
    case Measure::MeasureType::Distance:
        // Of three handles the middle one gets two markers, one towards each neighbour. A
        // cumulative measure looks back only, which leaves its first handle with none, hence the
        // marker on the point itself.
        if (!measure_.cumulative.Get() && next)
            markers.push_back(moveTo(next->GetPosition()));
        if (previous)
            markers.push_back(moveTo(previous->GetPosition()));
        if (markers.empty())
            markers.push_back(point);
        break;
    case Measure::MeasureType::Angle: { // Inside of the angle, beside its leg.
        const Vector3f leg = point - measure_.GetTransformation().GetTranslation();
        const Vector3f between =
            other ? other->GetPosition() - measure_.GetTransformation().GetTranslation() : Vector3f();
        // The double cross product is square to the leg and turned towards the other one. For legs
        // (2, 0, 0) and (0, 3, 0) it is (0, 1, 0), so at distance 0.1 the marker lies at (1.9,
        // 0.1, 0) from the vertex.
        const Vector3f inwards = leg.Cross(between).GetNormalized().Cross(leg).GetNormalized();
        markers.push_back(point + (inwards - leg.GetNormalized()) * distance);
        break;
    }
    case Measure::MeasureType::Scale:
        markers.push_back(other ? moveTo(other->GetPosition()) : point);
        break;
    default:
        break;
    }
    return markers;
}

Extent MeasureHandle::GetBounds(const BoundsRequest& request) const {
    const float half = GetMarkerSize(request.style) / 2;
    const std::vector<Vector3f> markers =
        request.handlesAsPoints ? std::vector<Vector3f>() : GetMarkers(half);
    Extent bounds;
    if (markers.empty())
        bounds.Include(request.matrix.TransformPoint(GetPosition()));
    for (const Vector3f& marker : markers) {
        // The middle is transformed before the half size is added, so a scaling matrix doesn't
        // change the marker's size.
        const Vector3f middle = request.matrix.TransformPoint(marker);
        bounds.Include(middle - Vector3f{half, half, half});
        bounds.Include(middle + Vector3f{half, half, half});
    }
    return bounds;
}

void MeasureHandle::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitMeasureHandle(*this);
}

} // namespace Model::Base
