/*
 * Measures one end of a line snapper, either as a bare point or as the box of the marker drawn
 * there. The type is read from the snapper at each call, so the snapper has to outlive its handle.
 */
#include "Model/Base/Scenery/SnapperHandle.h"

#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Scenery/Snapper.h"

namespace Model::Base {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;

SnapperHandle::SnapperHandle(const Snapper& snapper)
    : Handle(Kind::SnapperHandle, snapper), snapper_(snapper) {}

Extent SnapperHandle::GetMarkerBounds(const Matrix4f& place, const Plots::PlotStyle* style) {
    const float half = GetMarkerSize(style) / 2;
    Extent bounds;
    bounds.Include(place.TransformPoint({-half, -half, -half}));
    bounds.Include(place.TransformPoint({half, half, half}));
    return bounds;
}

Extent SnapperHandle::GetBounds(const BoundsRequest& request) const {
    Extent bounds;
    if (snapper_.snapperType != Snapper::SnapperType::Line)
        return bounds;
    // The handle's own place applies first, then the matrix of the request.
    const Matrix4f place = GetTransformation() * request.matrix;
    if (!request.handlesAsPoints)
        return GetMarkerBounds(place, request.style);
    bounds.Include(place.GetTranslation());
    return bounds;
}

void SnapperHandle::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitSnapperHandle(*this);
}

} // namespace Model::Base
