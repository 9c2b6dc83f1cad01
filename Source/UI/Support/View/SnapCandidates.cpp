#include "UI/Support/View/SnapCandidates.h"

#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Scenery/Measure.h"
#include "Model/Base/Scenery/Snapper.h"

#include <algorithm>

namespace UI::Support {

using Core::Types::Composite::Extent;
using Model::Base::Measure;
using Model::Base::Object;
using Model::Base::Snapper;
using Kind = Object::Kind;

namespace {

/// Such a label is about to move.
bool IsLabelOfMovingMeasure(const Object& object) {
    const Model::Base::DocumentNode* const owner = object.GetOwner();
    if (object.GetKind() != Kind::Annotation || !owner ||
        owner->GetTypeValue() != Model::Base::TypeValue::Measure)
        return false;
    const auto& handles = static_cast<const Measure*>(owner)->handles;
    return std::any_of(handles.begin(), handles.end(),
                       [](const auto* handle) { return handle->IsSelected(); });
}

} // namespace

SnapCandidates::SnapCandidates(Model::Base::Project& project, const View& view)
    : view_(view), request_(view.bounds) {
    request_.handlesAsPoints = true;
    VisitProject(project);
}

void SnapCandidates::AddPoint(const Vector3f& point) {
    const Vector3f seen = view_.bounds.matrix.TransformPoint(point);
    boxes.push_back({{seen.x, seen.y}, {seen.x, seen.y}});
}

bool SnapCandidates::IsCandidate(const Object& object) const {
    if (!view_.hiddenObjects && object.IsHidden())
        return false;
    if (view_.filterSet && !object.IsInFilterSet(*view_.filterSet))
        return false;
    switch (object.GetKind()) {
    case Kind::Camera:
    case Kind::MeasureHandle: // They come with their owners.
    case Kind::SnapperHandle:
        return false;
    case Kind::Smoke:
        return object.IsSelected(); // Else its box, which fills the stage, is in nobody's mind.
    default:
        return !IsLabelOfMovingMeasure(object);
    }
}

void SnapCandidates::Visit(Object& object) {
    if (!IsCandidate(object))
        return;
    if (object.GetKind() == Kind::Measure) {
        const auto& measure = static_cast<const Measure&>(object);
        if (measure.measureType == Measure::MeasureType::Angle)
            AddBounds(measure);
        for (const Model::Base::MeasureHandle* const handle : measure.handles)
            AddBounds(*handle);
    } else if (object.GetKind() == Kind::Snapper &&
               static_cast<const Snapper&>(object).snapperType == Snapper::SnapperType::Line) {
        AddBounds(*static_cast<const Snapper&>(object).firstHandle.Get());
        AddBounds(*static_cast<const Snapper&>(object).secondHandle.Get());
    } else {
        AddBounds(object);
    }
}

void SnapCandidates::AddBounds(const Object& object) {
    const Extent bounds = object.GetBounds(request_);
    if (!bounds.valid)
        return;
    const Box box{{bounds.minimum.x, bounds.minimum.y}, {bounds.maximum.x, bounds.maximum.y}};
    const Vector2f centre = box.GetCentre();
    boxes.push_back(object.GetKind() == Kind::Group ? Box{centre, centre} : box);
}

} // namespace UI::Support
