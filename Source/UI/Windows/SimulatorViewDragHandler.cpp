/*
 * Turns the steps of a mouse drag into changes of the camera or of the selected objects. BeginDrag
 * resets what is summed up over a drag, then each step calls one of the methods below, and EndDrag
 * closes the interaction. Moves, turns and sizes all pass through Transform, which decides what is
 * changed and whether the step is recorded for undo. The caller's selection frame is changed along
 * with the objects, and the navigator's status text tells the sum so far.
 */
#include "UI/Windows/SimulatorViewDragHandler.h"

#include "Core/Types/Composite/Angles.h"
#include "Core/Types/Expression.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/Materials/MaterialMappingOperation.h"
#include "Model/Operations/Placement/TransformOperation.h"
#include "UI/Windows/SimulatorViewWindow.h"

#include <cmath>

namespace UI::Windows {

using Core::Types::Format;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Core::Types::Expression::Kind;
using Model::Base::PlotSpace;

namespace {

/// A view without depth shows two axes of the world.
struct ShownAxes {
    // Pointers to members, so that the same code can read and write the right coordinates
    // whichever way the view looks.
    float Vector3f::*horizontal;
    float Vector3f::*vertical;
    bool isDownwards; ///< The vertical one grows towards the bottom.
    String names[2];
    Vector3f forwards; ///< the third one, away from the eye
};

// Null for a view that isn't one of these three, so callers have to test. The entries are static,
// and the pointer stays valid.
const ShownAxes* FindAxes(PlotSpace view) {
    static const ShownAxes Top{&Vector3f::x, &Vector3f::z, true, {U"X", U"Z"}, {0, -1, 0}};
    static const ShownAxes Front{&Vector3f::x, &Vector3f::y, false, {U"X", U"Y"}, {0, 0, -1}};
    static const ShownAxes Side{&Vector3f::z, &Vector3f::y, false, {U"Z", U"Y"}, {1, 0, 0}};
    return view == PlotSpace::Top       ? &Top
           : view == PlotSpace::Front   ? &Front
           : view == PlotSpace::Section ? &Side
                                        : nullptr;
}

String FormatLength(float length) {
    return FormatValue(length, Kind::Position, false, false);
}

/// Null where the view doesn't show what has changed.
String FormatPlace(const ShownAxes* axes, const String& prefix, const Vector3f& place) {
    if (!axes)
        return {};
    // The prefix goes before both names: with a delta, a top view shows the changes in X and Z.
    return Format(U"{0}{1} {2}, {0}{3} {4}", prefix, axes->names[0], FormatLength(place.*axes->horizontal),
                  axes->names[1], FormatLength(place.*axes->vertical));
}

} // namespace

void SimulatorViewDragHandler::BeginDrag() {
    window_.BeginInteraction();
    const Model::Base::Camera& camera = *window_.GetView().camera.Get();
    // SlideView goes on from this copy, so it needs BeginDrag first.
    pose_ = {camera.GetTransformation(), camera.focalDistance};
    way_ = {};
    hasChanged_ = false;
}

void SimulatorViewDragHandler::EndDrag() {
    window_.EndInteraction();
}

void SimulatorViewDragHandler::SlideView(Vector2i way) {
    const float scale = window_.GetPixelSize();
    // Rows of pixels count downwards, hence the minus. A way of (10, 5) with pixels of 0.02
    // becomes (0.2, -0.1).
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
    // Read before the flag is set below, so it is true for just the first change after BeginDrag.
    const bool undo = !hasChanged_;
    if (window_.GetEditMode() == EditMode::MapMaterial)
        Model::Operations::MaterialMappingOperation(project).Transform(matrix, undo);
    else
        Model::Operations::TransformOperation::Run(
            project,
            {.space = window_.GetEditedView().space, .matrix = matrix, .mode = mode, .undo = undo});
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
    const Vector3f direction = ray.GetNormalized();
    // How fast the ray comes nearer to the plane's normal side. Close to 0 it runs along the
    // plane, and the division below would explode.
    const float approach = direction.Dot({plane.a, plane.b, plane.c});
    if (std::abs(approach) < 1e-6f)
        return std::nullopt;
    // For the plane y = 0, an origin 10 above it and a ray straight down, approach is -1 and the
    // distance -10 / -1 = 10.
    const float distance = -plane.GetDistance(origin) / approach;
    // With perspective, what lies behind the eye can't be pointed at. Without it the ray's origin
    // is no such limit, so negative distances count, too.
    if (std::abs(distance) > FarDistance || (view.IsPerspective() && distance < 0))
        return std::nullopt;
    return origin + direction * distance;
}

void SimulatorViewDragHandler::Move(const Vector3f& way, SelectionFrame& frame) {
    Transform(Matrix4f::CreateTranslation(way), TransformMode::AboutOrigin);
    // The frame is shifted instead of being measured again. way_ collects the steps, so three
    // moves of 0.5 show 1.5 and not the last 0.5.
    for (Vector3f* const point : {&frame.extent.minimum, &frame.extent.maximum, &frame.pivot, &way_})
        *point += way;
    window_.GetNavigator().SetStatusText(
        FormatPlace(FindAxes(window_.GetView().GetPlotView()), U"\u0394", way_));
}

bool SimulatorViewDragHandler::MoveSelectionOnPlane(Vector2i from, Vector2i to, const Plane& plane,
                                                    SelectionFrame& frame) {
    // Both ends are put on the same plane, so their difference lies within it and the selection
    // keeps its distance from the plane.
    const std::optional<Vector3f> start = FindOnPlane(from, plane);
    const std::optional<Vector3f> end = FindOnPlane(to, plane);
    if (start && end)
        Move(*end - *start, frame);
    // False means that an end missed the plane and nothing was moved, which leaves the caller free
    // to move in another way.
    return start && end;
}

void SimulatorViewDragHandler::MoveSelectionInView(Vector2i way, SelectionFrame& frame) {
    Move(window_.ScreenDeltaToWorld(way), frame);
}

void SimulatorViewDragHandler::MovePivot(Vector2i way, SelectionFrame& frame) {
    // Changes the frame alone: no object is transformed, so nothing goes into the history.
    frame.pivot += window_.ScreenDeltaToWorld(way);
    window_.GetNavigator().SetStatusText(
        FormatPlace(FindAxes(window_.GetView().GetPlotView()), U"", frame.pivot));
    window_.Redraw();
}

// Snapping

Support::SnapOrchestrator::Snap SimulatorViewDragHandler::SnapMoveSelection() {
    const bool areObjects = window_.GetEditMode() != SimulatorViewWindow::EditMode::MapMaterial;
    // An empty snap stands for no correction, here for material mapping and for views that look at
    // the plane aslant.
    return areObjects && window_.IsFacingPlane() ? window_.GetDrafterHandler().SnapSelection() : Snap();
}

Support::SnapOrchestrator::Snap SimulatorViewDragHandler::SnapPivot(const Vector3f& pivot) {
    return window_.IsFacingPlane() ? window_.GetDrafterHandler().SnapPoint(pivot, {}) : Snap();
}

void SimulatorViewDragHandler::CommitMoveSnap(const Matrix4f& correction, SelectionFrame& frame) {
    // Goes through Transform like a step of the drag, so it adds no undo step of its own after a
    // move.
    Transform(correction, TransformMode::AboutOrigin);
    frame.pivot = correction.TransformPoint(frame.pivot);
}

// Turns and sizes

void SimulatorViewDragHandler::Rotate(float angle, bool eachAboutItself, SelectionFrame& frame) {
    const ShownAxes* const axes = FindAxes(window_.GetView().GetPlotView());
    // A view along an axis takes the exact direction from the table; others use the camera's third
    // axis, reversed because it points towards the eye.
    const Vector3f forwards =
        axes ? axes->forwards : window_.GetView().camera->GetTransformation().GetAxis(2) * -1;
    const Matrix4f turn = Matrix4f::CreateRotation(forwards, angle);
    // For each object about itself the bare turn is enough. About the pivot, the matrices work
    // from left to right: the pivot goes to the origin, the turn follows, and then everything goes
    // back, so the pivot itself stays in place.
    if (eachAboutItself)
        Transform(turn, TransformMode::AboutObject);
    else
        Transform(Matrix4f::CreateTranslation(frame.pivot * -1) * turn *
                      Matrix4f::CreateTranslation(frame.pivot),
                  TransformMode::AboutOrigin);
    // Summed up, so that the text shows the whole turn and not just the last step.
    frame.angle += angle;
    window_.GetNavigator().SetStatusText(
        FormatValue(frame.angle / Core::Types::Composite::Degree, Kind::Angle, false, false));
}

/// The objects keep their size and go apart. Pictures grow.
void SimulatorViewDragHandler::Scale(Support::SelectionBox::Corner corner, Vector2f factors,
                                     SelectionFrame& frame) {
    using Corner = Support::SelectionBox::Corner;
    const ShownAxes* const axes = FindAxes(window_.GetView().GetPlotView());
    // Without two shown axes it isn't clear which coordinates the factors belong to, so nothing is
    // scaled.
    if (!axes)
        return;
    // These names refer to the frame's own fields, so changing them below changes the frame.
    auto& [minimum, maximum, isValid] = frame.extent;
    const bool isLeft = corner == Corner::TopLeft || corner == Corner::BottomLeft;
    const bool isTop = corner == Corner::TopLeft || corner == Corner::TopRight;
    Vector3f anchor; // The opposite corner.
    anchor.*axes->horizontal = isLeft ? maximum.*axes->horizontal : minimum.*axes->horizontal;
    // Where the vertical axis grows downwards, the maximum is at the bottom. Dragging a top corner
    // therefore anchors at the maximum of Z in a top view, but at the minimum of Y in a front
    // view.
    anchor.*axes->vertical = isTop == axes->isDownwards ? maximum.*axes->vertical : minimum.*axes->vertical;
    // The axis that isn't shown keeps the factor 1, so depth doesn't change.
    Vector3f scale{1, 1, 1};
    scale.*axes->horizontal = factors.x;
    scale.*axes->vertical = factors.y;
    // Moves the anchor to the origin, scales and moves back, so the anchor stays put. With the
    // anchor at 2 and a factor of 1.5, a point at 4 goes to (4 - 2) * 1.5 + 2 = 5.
    const Matrix4f matrix = Matrix4f::CreateTranslation(anchor * -1) *
                            Matrix4f{{scale.x, 0, 0, 0, 0, scale.y, 0, 0, 0, 0, scale.z, 0, 0, 0, 0, 1}} *
                            Matrix4f::CreateTranslation(anchor);
    Transform(matrix, TransformMode::PositionOnly);
    for (Vector3f* const point : {&minimum, &maximum, &frame.pivot})
        *point = matrix.TransformPoint(*point);
    // Taken after the corners have moved, so the text shows the new size.
    const Vector3f size = maximum - minimum;
    window_.GetNavigator().SetStatusText(
        Format(U"{0} x {1}", FormatLength(size.*axes->horizontal), FormatLength(size.*axes->vertical)));
}

} // namespace UI::Windows
