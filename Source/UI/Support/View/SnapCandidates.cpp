/*
 * Gathers from a project what a drag can snap to, and the parts of the dragged objects that can
 * snap. The constructor does all the visiting: Visit sorts out the objects that don't count, and
 * the rest leave bounds, anchors or edges according to their kind. What moves goes into
 * movingExtent and movingAnchors, what stands still into boxes, anchors and edges. Anchors and
 * edges keep their positions in the world beside their places in the picture, and a key that tells
 * what belongs together.
 */
#include "UI/Support/View/SnapCandidates.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Scenery/Measure.h"
#include "Model/Base/Scenery/Snapper.h"
#include "Model/Base/Trusses/Truss.h"

#include <algorithm>

namespace UI::Support {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Model::Base::BodyModel;
using Model::Base::BoundsMode;
using Model::Base::LightingFixture;
using Model::Base::Measure;
using Model::Base::MeasureHandle;
using Model::Base::Object;
using Model::Base::Snapper;
using Model::Base::Truss;
using Kind = Object::Kind;

namespace {

// Snappers have keys of their own.

constexpr uint32_t HookKey = 0x1297FCE1; ///< Lamps hang on chords.
// Ends of trusses get it whether they move or not. Chords share HookKey with the lamps instead.
constexpr uint32_t TrussEndKey = 0x87CBF49C;

} // namespace

SnapCandidates::SnapCandidates(Model::Base::Project& project, const View& view,
                               std::optional<Model::Base::FilterMode> moving)
    : view_(view), moving_(moving), request_(view.bounds) {
    // Must be set before the visit, as AddBounds passes this request to each object.
    request_.handlesAsPoints = true;
    VisitProject(project);
}

// A point is a box whose two corners coincide.
void SnapCandidates::AddPoint(const Vector3f& point) {
    const Vector2f place = ToPicture(point);
    boxes.push_back({place, place});
}

// Which objects

void SnapCandidates::Visit(Object& object) {
    if (!IsCandidate(object))
        return;
    switch (object.GetKind()) {
    case Kind::Measure:
        // The handles of a measure are always added, but its own bounds only when it measures an
        // angle. IsCandidate refuses handles as objects of their own, so none is added twice.
        if (static_cast<const Measure&>(object).measureType == Measure::MeasureType::Angle)
            AddBounds(object);
        for (const MeasureHandle* const handle : static_cast<const Measure&>(object).handles)
            AddBounds(*handle);
        break;
    case Kind::Snapper:
        AddSnapper(object);
        break;
    case Kind::Truss:
        AddBounds(object);
        // Without anything moving there is nothing to join a truss to, and its bounds are enough.
        if (moving_)
            AddTruss(object);
        break;
    default:
        AddBounds(object);
        // Only a moving lamp looks for a pipe. One that stands still offers just its bounds.
        if (object.GetTypeValue() == Model::Base::TypeValue::LightingFixture && IsMoving(object))
            AddHook(object);
        break;
    }
}

bool SnapCandidates::IsCandidate(const Object& object) const {
    if (!view_.hiddenObjects && object.IsHidden())
        return false;
    if (view_.filterSet && !object.IsInFilterSet(*view_.filterSet))
        return false;
    switch (object.GetKind()) {
    // A camera that stands still is no target, but one that is dragged still needs its own bounds.
    case Kind::Camera:
        return IsMoving(object);
    case Kind::MeasureHandle: // They come with their owners.
    case Kind::SnapperHandle:
        return false;
    case Kind::Smoke:
        return object.IsSelected(); // Else its box, which fills the stage, is in nobody's mind.
    default:
        // What moves is kept for the extent of the drag. What merely follows is left out: it would
        // be a target that runs along with the selection.
        return IsMoving(object) || !IsTakenAlong(object);
    }
}

// True for what hangs on a moving host, and for an annotation of something that moves. With a
// measure, one selected or moving handle is enough.
bool SnapCandidates::IsTakenAlong(const Object& object) const {
    if (object.GetHost() && IsMoving(*object.GetHost()))
        return true;
    if (object.GetKind() != Kind::Annotation)
        return false;
    const Object& annotated = static_cast<const Model::Base::Annotation&>(object).GetAnnotated();
    if (annotated.GetKind() != Kind::Measure)
        return IsMoving(annotated);
    const auto& handles = static_cast<const Measure&>(annotated).handles;
    return std::ranges::any_of(
        handles, [this](const auto* handle) { return handle->IsSelected() || IsMoving(*handle); });
}

// What of them

Matrix4f SnapCandidates::GetPlace(const Object& object) const {
    // Uses the view and the mode of the bounds request, so that anchors and bounds of an object
    // agree on where it is during the drag.
    const Matrix4f place = object.GetPlotTransformation(request_.view, request_.mode, true);
    return request_.mode == BoundsMode::Moved ? place * object.GetRelativeTransformation() : place;
}

Vector2f SnapCandidates::ToPicture(const Vector3f& point) const {
    const Vector3f seen = view_.bounds.matrix.TransformPoint(point);
    return {seen.x, seen.y};
}

void SnapCandidates::AddBounds(const Object& object) {
    Extent bounds = object.GetBounds(request_);
    if (!bounds.valid)
        return;
    // A group counts only with its middle: from (0, 0, 0) to (4, 2, 0) it becomes the point (2, 1,
    // 0).
    if (object.GetKind() == Kind::Group)
        bounds.minimum = bounds.maximum = (bounds.minimum + bounds.maximum) * 0.5f;
    // All that moves shares one extent, as it snaps as a whole; each still object keeps a box of
    // its own.
    if (IsMoving(object))
        movingExtent.Include(bounds);
    else
        boxes.push_back({{bounds.minimum.x, bounds.minimum.y}, {bounds.maximum.x, bounds.maximum.y}});
}

// The place in the picture is filled in here, so callers give only the position in the world.
void SnapCandidates::AddAnchor(bool isMoving, Anchor anchor) {
    anchor.place = ToPicture(anchor.position);
    (isMoving ? movingAnchors : anchors).push_back(anchor);
}

void SnapCandidates::AddEdge(uint32_t matchKey, const Vector3f& start, const Vector3f& end) {
    // An edge without length has no direction and is left out.
    if (!(start == end))
        edges.push_back({matchKey, start, end, ToPicture(start), ToPicture(end)});
}

/// Above the lamp, where its clamp holds a pipe.
void SnapCandidates::AddHook(const Object& fixture) {
    constexpr float Clamp = 0.05f;
    const auto& lamp = static_cast<const LightingFixture&>(fixture);
    const Extent body = lamp.GetBodyBounds({});
    // A lamp that already has a host gets no hook.
    if (!body.valid || lamp.GetHost())
        return;
    const Matrix4f place = GetPlace(lamp);
    const float top = body.maximum.y + Clamp;
    // The hook of a moving mirror sits over the middle of the body, that of a moving head over its
    // origin and with directions; both turn with the lamp. For the others it is straight above in
    // the world, however the lamp is turned: with a body up to 0.3, a lamp at (1, 4, 0) has its
    // hook at (1, 4.35, 0).
    switch (lamp.GetType()) {
    case LightingFixture::FixtureTypes::MovingMirror: {
        const Vector3f middle = (body.minimum + body.maximum) * 0.5f;
        AddAnchor(true, {.matchKey = HookKey, .position = place.TransformPoint({middle.x, top, middle.z})});
        break;
    }
    case LightingFixture::FixtureTypes::MovingHead:
        AddAnchor(true, {.matchKey = HookKey,
                         .position = place.TransformPoint({0, top, 0}),
                         .front = place.GetAxis(1) * -1,
                         .side = place.GetAxis(2)});
        break;
    default:
        AddAnchor(true, {.matchKey = HookKey, .position = place.GetTranslation() + Vector3f{0, top, 0}});
        break;
    }
}

void SnapCandidates::AddTruss(const Object& truss) {
    // Without a model, the truss still counts with the bounds that Visit has added.
    const auto* const model = static_cast<const Truss&>(truss).body->model.Get().Get();
    if (!model)
        return;
    const bool isMoving = IsMoving(truss);
    const Matrix4f place = GetPlace(truss);
    for (const auto& [end, outwards] : model->GetModel().guideLines)
        AddAnchor(isMoving, {.matchKey = TrussEndKey,
                             .position = place.TransformPoint(end),
                             .front = place.TransformDirection(outwards)});
    // Edges are targets only, so a moving truss brings its ends but not its chords.
    if (isMoving)
        return;
    for (const auto& [start, end] : model->GetModel().chordSegments)
        AddEdge(HookKey, place.TransformPoint(start), place.TransformPoint(end));
}

void SnapCandidates::AddSnapper(const Object& object) {
    const auto& snapper = static_cast<const Snapper&>(object);
    if (snapper.snapperType == Snapper::SnapperType::Line) {
        const Object& first = *snapper.firstHandle.Get();
        const Object& second = *snapper.secondHandle.Get();
        AddBounds(first);
        AddBounds(second);
        // One moving end would take the line along with the drag, so both ends and the snapper
        // itself must stand still.
        if (moving_ && !IsMoving(snapper) && !IsMoving(first) && !IsMoving(second))
            AddEdge(snapper.GetMatchKey(), GetPlace(first).GetTranslation(),
                    GetPlace(second).GetTranslation());
        return;
    }
    AddBounds(snapper);
    if (!moving_)
        return;
    // Points and directions become anchors, the latter with their x axis as front and their y axis
    // as side. Other types have only their bounds and the ring.
    const Matrix4f place = GetPlace(snapper);
    const bool isMoving = IsMoving(snapper);
    if (snapper.snapperType == Snapper::SnapperType::Point)
        AddAnchor(isMoving, {.matchKey = snapper.GetMatchKey(), .position = place.GetTranslation()});
    else if (snapper.snapperType == Snapper::SnapperType::Direction)
        AddAnchor(isMoving, {.matchKey = snapper.GetMatchKey(),
                             .position = place.GetTranslation(),
                             .front = place.GetAxis(0),
                             .side = place.GetAxis(1)});
    // A ring of four points gives three edges, so it is closed only if the last point repeats the
    // first. An empty one, as for a moving snapper, gives none.
    const std::vector<Vector3f> ring = isMoving ? std::vector<Vector3f>() : snapper.GetRingPoints();
    for (size_t i = 1; i < ring.size(); ++i)
        AddEdge(snapper.GetMatchKey(), place.TransformPoint(ring[i - 1]), place.TransformPoint(ring[i]));
}

} // namespace UI::Support
