/*
 * Turns the steps of a drag into changes of the selection, the camera or the pivot, and tells the
 * user about them in the status text. BeginDrag must come first, for it resets the way and the
 * flag of the first change and notes the count of undo groups that RevertDrag compares. Moves,
 * turns, sizes and snap corrections all pass through Transform, and the caller's SelectionFrame is
 * then changed to match, without measuring the objects again. Placed pivots are kept by the count
 * of undo groups, so that one can be found again when the history returns to that count.
 */
#include "UI/Windows/Dragging/SimulatorViewDragHandler.h"

#include "Core/Types/Composite/Angles.h"
#include "Core/Types/Expression.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/Placement/TransformOperation.h"
#include "Model/Operations/Placement/ViewAxes.h"
#include "UI/Windows/SimulatorViewWindow.h"

#include <cmath>

namespace UI::Windows {

using Core::Types::Format;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Core::Types::Expression::Kind;
using Model::Operations::ViewAxes;

namespace {

String FormatLength(float length) {
    return FormatValue(length, Kind::Position, false, false);
}

/// Null where the view doesn't show what has changed.
String FormatPlace(const std::optional<ViewAxes>& axes, const String& prefix, const Vector3f& place) {
    // Indexed by the axis, so the order must be that of its enumeration.
    const String names[] = {U"X", U"Y", U"Z"};
    if (!axes)
        return {};
    // The prefix is used twice: for the axes X and Z, the text has X and its length, then Z and
    // its length, each with the prefix in front.
    return Format(U"{0}{1} {2}, {0}{3} {4}", prefix, names[static_cast<size_t>(axes->horizontal)],
                  FormatLength(GetCoordinate(place, axes->horizontal)),
                  names[static_cast<size_t>(axes->vertical)],
                  FormatLength(GetCoordinate(place, axes->vertical)));
}

} // namespace

void SimulatorViewDragHandler::BeginDrag() {
    window_.BeginInteraction();
    const Model::Base::Camera& camera = *window_.GetView().camera.Get();
    // SlideView pans this copy and writes it to the camera, so the steps add up here.
    pose_ = {camera.GetTransformation(), camera.focalDistance};
    way_ = {};
    hasChanged_ = false;
    // Taken before anything changes, so that RevertDrag can tell whether the drag has made a
    // group.
    groupsBefore_ = window_.GetProject().GetUndo().GetGroupCount();
    RememberPivot();
}

void SimulatorViewDragHandler::EndDrag() {
    window_.EndInteraction();
}

void SimulatorViewDragHandler::RememberPivot() {
    const Support::Navigator& navigator = window_.GetNavigator();
    const Model::Base::DocumentUndo& history = window_.GetProject().GetUndo();
    if (!navigator.IsPivotPlaced()) {
        placedPivots_.clear();
        return;
    }
    // Must come before rememberedGroups_ is renewed. Say an undo went from 3 groups to 2 and
    // RestorePivot noted the 2: a new change makes 3 again, with nothing to redo, and the old
    // entry for 3 has to go, for it belongs to a lost state.
    if (!history.CanRedo()) // What was undone last is lost by now.
        placedPivots_.erase(placedPivots_.upper_bound(rememberedGroups_), placedPivots_.end());
    rememberedGroups_ = history.GetGroupCount();
    placedPivots_[rememberedGroups_] = navigator.GetPivot();
}

void SimulatorViewDragHandler::RestorePivot() {
    rememberedGroups_ = window_.GetProject().GetUndo().GetGroupCount();
    // Without an entry for this count, the pivot stays as it is.
    const auto found = placedPivots_.find(rememberedGroups_);
    if (found != placedPivots_.end())
        window_.GetNavigator().PlacePivot(found->second);
}

void SimulatorViewDragHandler::RevertDrag() {
    using Model::Base::Document;
    Model::Base::Project& project = window_.GetProject();
    // Counts on all steps of a drag being one group: with 4 before, a count of 5 is rolled back,
    // while 4 or 6 is left alone.
    if (project.GetUndo().GetGroupCount() != groupsBefore_ + 1)
        return; // Nothing has moved, or somebody else has changed something since then.
    project.BeginWriteTransaction(Document::BeginMode::LastGroup);
    project.EndWriteTransaction(Document::EndMode::RollBack);
}

void SimulatorViewDragHandler::SlideView(Vector2i way) {
    const float scale = window_.GetPixelSize();
    // Pixels count downwards and the view upwards, hence the minus: a way of 10 and 4 at a scale
    // of 0.5 pans by 5 and -2.
    pose_.Pan({static_cast<float>(way.x) * scale, -static_cast<float>(way.y) * scale});
    window_.GetView().camera->SetTransformation(pose_.transformation, false);
    window_.Redraw();
}

/// The first change has where everything stood before. With the others the history would only grow.
void SimulatorViewDragHandler::Transform(const Matrix4f& matrix, TransformMode mode) {
    using EditMode = SimulatorViewWindow::EditMode;
    if (window_.HasNewSelection())
        return; // The drag of the old one is about to end.
    Model::Base::Project& project = window_.GetProject();
    const Dialogs::EditedView view = window_.GetEditedView();
    const bool undo = !hasChanged_;
    // While material is mapped, the drag changes the pictures and not the objects. Space and mode
    // don't matter to them.
    if (window_.GetEditMode() == EditMode::MapMaterial)
        window_.GetPictures().Transform(matrix, undo);
    else
        Model::Operations::TransformOperation::Run(
            project, {.space = view.space,
                      .matrix = matrix,
                      .mode = mode,
                      .undo = undo,
                      .isMoved = view.request.mode == Model::Base::BoundsMode::Moved});
    // Set after the change and not at the early return, so that the first one that really happens
    // is the one with undo.
    hasChanged_ = true;
    window_.Redraw();
}

// Moves

/// Nothing where the plane is seen from its edge, or so flat that it is out of sight.
std::optional<Vector3f> SimulatorViewDragHandler::FindOnPlane(Vector2i point, const Plane& plane) const {
    constexpr float FarDistance = 2000;
    const Vector2i size = window_.GetClientSize();
    const Model::Base::SimulatorView& view = window_.GetView();
    const auto [origin, ray] = view.GetViewRay(static_cast<float>(point.x), static_cast<float>(point.y),
                                               {static_cast<float>(size.x), static_cast<float>(size.y)});
    // With a length of 1, the distance along the ray is a true length and can be compared with
    // FarDistance.
    const Vector3f direction = ray.GetNormalized();
    const float approach = direction.Dot({plane.a, plane.b, plane.c});
    // A ray along the plane would lead to a division by almost zero below.
    if (std::abs(approach) < 1e-6f)
        return std::nullopt;
    // An eye 10 above the plane that looks straight down has an approach of -1, which gives -10 /
    // -1 = 10. In perspective, a negative distance lies behind the eye; a parallel view has no
    // eye, so there it counts as well.
    const float distance = -plane.GetDistance(origin) / approach;
    if (std::abs(distance) > FarDistance || (view.IsPerspective() && distance < 0))
        return std::nullopt;
    return origin + direction * distance;
}

void SimulatorViewDragHandler::Move(const Vector3f& way, SelectionFrame& frame) {
    Transform(Matrix4f::CreateTranslation(way), TransformMode::AboutOrigin);
    // way_ sums up the steps since BeginDrag, so the text shows the whole way: after two steps of
    // 0.5 it is 1. Box and pivot go along, ready for the next step.
    for (Vector3f* const point : {&frame.extent.minimum, &frame.extent.maximum, &frame.pivot, &way_})
        *point += way;
    window_.GetNavigator().SetStatusText(
        FormatPlace(ViewAxes::Find(window_.GetView().GetPlotView()), U"\u0394", way_));
}

bool SimulatorViewDragHandler::MoveSelectionOnPlane(Vector2i from, Vector2i to, const Plane& plane,
                                                    SelectionFrame& frame) {
    const std::optional<Vector3f> start = FindOnPlane(from, plane);
    const std::optional<Vector3f> end = FindOnPlane(to, plane);
    // Both points must hit the plane, or there is no way between them. Then nothing moves, and the
    // caller learns it from the result.
    if (start && end)
        Move(*end - *start, frame);
    return start && end;
}

void SimulatorViewDragHandler::MoveSelectionInView(Vector2i way, SelectionFrame& frame) {
    Move(window_.ScreenDeltaToWorld(way), frame);
}

void SimulatorViewDragHandler::MovePivot(Vector2i way, SelectionFrame& frame) {
    // Just the frame changes, not the project, so there is no undo here and the redraw has to be
    // asked for. The text shows the place itself, not the way.
    frame.pivot += window_.ScreenDeltaToWorld(way);
    window_.GetNavigator().SetStatusText(
        FormatPlace(ViewAxes::Find(window_.GetView().GetPlotView()), U"", frame.pivot));
    window_.Redraw();
}

// Snapping

Support::SnapOrchestrator::Snap SimulatorViewDragHandler::SnapMoveSelection() {
    // Pictures have no snapping, and neither have views that don't face a plane: both get an empty
    // snap.
    const bool areObjects = window_.GetEditMode() != SimulatorViewWindow::EditMode::MapMaterial;
    return areObjects && window_.IsFacingPlane()
               ? window_.GetDrafterHandler().SnapObjects(Model::Base::FilterMode::Selected)
               : Snap();
}

Support::SnapOrchestrator::Snap SimulatorViewDragHandler::SnapPivot(const Vector3f& pivot) {
    return window_.IsFacingPlane() ? window_.GetDrafterHandler().SnapPoint(pivot, {}) : Snap();
}

void SimulatorViewDragHandler::CommitMoveSnap(const Matrix4f& correction, SelectionFrame& frame) {
    // Goes the same way as the steps of the drag, so it gets an undo of its own only if nothing
    // has changed before.
    Transform(correction, TransformMode::AboutOrigin);
    frame.pivot = correction.TransformPoint(frame.pivot);
}

// Turns and sizes

void SimulatorViewDragHandler::Rotate(float angle, bool eachAboutItself, SelectionFrame& frame) {
    // The axis of the turn points away from the viewer. With X to the right and Y upwards, up
    // cross right is -Z, the look from above. A free view takes the camera's third axis, which
    // points backwards, and reverses it.
    const auto axes = ViewAxes::Find(window_.GetView().GetPlotView());
    const Vector3f forwards = axes ? axes->GetUp().Cross(axes->GetRight())
                                   : window_.GetView().camera->GetTransformation().GetAxis(2) * -1;
    const Matrix4f turn = Matrix4f::CreateRotation(forwards, angle);
    // Objects that turn about themselves need no pivot. Otherwise the pivot is brought to the
    // origin, turned there and brought back: with a pivot at 5, half a turn takes 7 to 2, then to
    // -2, and at last to 3.
    if (eachAboutItself)
        Transform(turn, TransformMode::AboutObject);
    else
        Transform(Matrix4f::CreateTranslation(frame.pivot * -1) * turn *
                      Matrix4f::CreateTranslation(frame.pivot),
                  TransformMode::AboutOrigin);
    // The frame holds the sum of all steps in radians, while the text shows degrees.
    frame.angle += angle;
    window_.GetNavigator().SetStatusText(
        FormatValue(frame.angle / Core::Types::Composite::Degree, Kind::Angle, false, false));
}

/// The objects keep their size and go apart. Pictures grow.
void SimulatorViewDragHandler::Scale(Support::SelectionBox::Corner corner, Vector2f factors,
                                     SelectionFrame& frame) {
    using Corner = Support::SelectionBox::Corner;
    const auto axes = ViewAxes::Find(window_.GetView().GetPlotView());
    if (!axes)
        return;
    // These are references into the frame, so the loop below changes the caller's box.
    auto& [minimum, maximum, isValid] = frame.extent;
    const Vector3f right = axes->GetRight();
    const Vector3f up = axes->GetUp();
    const bool isLeft = corner == Corner::TopLeft || corner == Corner::BottomLeft;
    const bool isTop = corner == Corner::TopLeft || corner == Corner::TopRight;
    // Points from the dragged corner to the one that stays fixed. For the top left corner, with X
    // to the right and Z upwards, it is (1, 0, -1), so the anchor has the greatest x and the least
    // z. The signs also serve views whose right is a negative axis.
    const Vector3f opposite = right * (isLeft ? 1.0f : -1.0f) + up * (isTop ? -1.0f : 1.0f);
    const Vector3f anchor{opposite.x > 0 ? maximum.x : minimum.x, opposite.y > 0 ? maximum.y : minimum.y,
                          opposite.z > 0 ? maximum.z : minimum.z};
    // The axis along the line of sight is in neither direction and keeps the factor 1, so it
    // doesn't matter which side the anchor takes there.
    const auto getFactor = [&](float Vector3f::*axis) {
        return right.*axis != 0 ? factors.x : up.*axis != 0 ? factors.y : 1;
    };
    const Vector3f scale{getFactor(&Vector3f::x), getFactor(&Vector3f::y), getFactor(&Vector3f::z)};
    const Matrix4f matrix = Matrix4f::CreateTranslation(anchor * -1) *
                            Matrix4f{{scale.x, 0, 0, 0, 0, scale.y, 0, 0, 0, 0, scale.z, 0, 0, 0, 0, 1}} *
                            Matrix4f::CreateTranslation(anchor);
    // The anchor itself doesn't move. With an anchor at 10 and a factor of 2, a position of 4 goes
    // to -6, then -12, and ends at -2, twice as far away.
    Transform(matrix, TransformMode::PositionOnly);
    for (Vector3f* const point : {&minimum, &maximum, &frame.pivot})
        *point = matrix.TransformPoint(*point);
    // Measured after the loop, so the text shows the new size of the box.
    const Vector3f size = maximum - minimum;
    window_.GetNavigator().SetStatusText(Format(U"{0} x {1}",
                                                FormatLength(GetCoordinate(size, axes->horizontal)),
                                                FormatLength(GetCoordinate(size, axes->vertical))));
}

} // namespace UI::Windows
