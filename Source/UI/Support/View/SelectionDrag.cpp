/*
 * Turns the positions of the pointer into steps for the handler. Each event adds to the whole way
 * or angle; Apply works out from it what the drag should have done by now and passes on only the
 * difference from what the handler has already got. So a modifier can change its meaning at any
 * time. The constructor begins the drag and the destructor ends it, with Finish or Revert called
 * before that.
 */
#include "UI/Support/View/SelectionDrag.h"

#include "Core/Types/Composite/Angles.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace UI::Support {

using Platform::Windows::ModifierCtrl;
using Platform::Windows::ModifierShift;

namespace {

constexpr int32_t LeastLength = 16; ///< of a scaled selection

/// Without the margin, and never nothing.
Vector2f GetSize(const SelectionBox& box) {
    // A rectangle of 128 with margins of 14 gives 100. The least length of 1 matters because Scale
    // divides by it.
    const auto getLength = [&box](int32_t length) {
        return static_cast<float>(std::max(length - 2 * box.GetFlatMargin(), 1));
    };
    return {getLength(box.GetRectangle().GetWidth()), getLength(box.GetRectangle().GetHeight())};
}

} // namespace

// The plane and the size are those at the moment of the grip and stay so, even if the box is
// placed anew during the drag. The context holds references, which must outlive the drag.
SelectionDrag::SelectionDrag(const Context& context, const Grip& grip)
    : context_(context), frameBefore_(context.frame), grip_(grip), plane_(context.box.GetPlane(grip.side)),
      size_(GetSize(context.box)), last_(grip.point) {
    context_.handler.BeginDrag();
}

void SelectionDrag::MoveTo(Vector2i point, uint32_t modifiers) {
    const Vector2i way{point.x - last_.x, point.y - last_.y};
    // The remainder keeps the step within half a turn either way: from 3.1 to -3.1 it is about
    // 0.08, not -6.2. It needs the old last_, so it comes before last_ changes.
    if (IsRotation())
        angle_ += std::remainder(context_.ring.GetAngle(point) - context_.ring.GetAngle(last_),
                                 2 * std::numbers::pi_v<float>);
    last_ = point;
    way_ = {way_.x + way.x, way_.y + way.y};
    modifiers_ = modifiers;
    Apply();
    if (IsMove() && IsFlat() && context_.configuration.slidingEdges.GetValue())
        Slide(way);
}

void SelectionDrag::SetModifiers(uint32_t modifiers) {
    modifiers_ = modifiers;
    Apply();
}

/// A step that changes nothing would leave something to undo.
void SelectionDrag::Apply() {
    if (IsRotation()) {
        Rotate();
        return;
    }
    // A copy, so that way_ keeps both parts. If Shift is pressed after (30, 5), the next step is
    // (0, -5); released, it is (0, 5).
    Vector2i way = way_;
    if (modifiers_ & ModifierShift) {
        int32_t& shorter = std::abs(way.x) < std::abs(way.y) ? way.x : way.y;
        shorter = 0;
    }
    if (grip_.kind == Kind::Scale) {
        Scale(way);
    } else {
        Move(way);
        Snap();
    }
}

void SelectionDrag::Move(Vector2i way) {
    const Vector2i step{way.x - usedWay_.x, way.y - usedWay_.y};
    if (step == Vector2i())
        return;
    // On a plane the handler gets both points rather than their difference, because the same
    // number of pixels can mean different ways in the world.
    SelectionFrame& frame = context_.frame;
    if (!IsMove())
        context_.handler.MovePivot(step, frame);
    else if (IsFlat())
        context_.handler.MoveSelectionInView(step, frame);
    else if (!context_.handler.MoveSelectionOnPlane({grip_.point.x + usedWay_.x, grip_.point.y + usedWay_.y},
                                                    {grip_.point.x + way.x, grip_.point.y + way.y}, plane_,
                                                    frame))
        return; // The next step makes up for it.
    usedWay_ = way;
}

void SelectionDrag::Scale(Vector2i way) {
    using Corner = SelectionBox::Corner;
    const bool isLeft = grip_.corner == Corner::TopLeft || grip_.corner == Corner::BottomLeft;
    const bool isTop = grip_.corner == Corner::TopLeft || grip_.corner == Corner::TopRight;
    const auto getFactor = [](float length, int32_t growth) {
        // Stops shrinking at 16 pixels, or at the starting length if that is less: 100 pulled in
        // by 95 gives 0.16, and 10 pulled in by 4 stays at 1. The factor thus remains above zero,
        // and the division below is possible.
        const float least = std::min(length, static_cast<float>(LeastLength));
        return std::max(length + static_cast<float>(growth), least) / length;
    };
    const Vector2f factors{getFactor(size_.x, isLeft ? -way.x : way.x),
                           getFactor(size_.y, isTop ? -way.y : way.y)};
    if (factors == usedFactors_)
        return;
    // The handler scales what is already scaled: after 1.2, a whole factor of 1.5 is passed on as
    // 1.25.
    context_.handler.Scale(grip_.corner, {factors.x / usedFactors_.x, factors.y / usedFactors_.y},
                           context_.frame);
    usedFactors_ = factors;
}

void SelectionDrag::Rotate() {
    float angle = angle_;
    // Rounds the whole angle towards zero, not the single step: with 15 degrees, 50 becomes 45 and
    // -50 becomes -45.
    if (modifiers_ & ModifierShift)
        angle -= std::fmod(angle, context_.configuration.rotationSnapAngle.GetValue() *
                                      Core::Types::Composite::Degree);
    if (angle == usedAngle_)
        return;
    context_.handler.Rotate(angle - usedAngle_, grip_.kind == Kind::RotateEach, context_.frame);
    usedAngle_ = angle;
}

// Snapping

void SelectionDrag::Snap() {
    // Back at the start, nothing snaps either, and an earlier target is dropped, so that Finish
    // leaves the selection there.
    const bool isWanted = !(modifiers_ & (ModifierShift | ModifierCtrl)) && !(usedWay_ == Vector2i());
    snap_ = !isWanted  ? SnapOrchestrator::Snap()
            : IsMove() ? context_.handler.SnapMoveSelection()
                       : context_.handler.SnapPivot(context_.frame.pivot);
}

void SelectionDrag::Finish() {
    SelectionFrame& frame = context_.frame;
    if (!snap_.HasTarget())
        return;
    // The pivot lies in the frame alone, so it is corrected here; the objects are the handler's to
    // move.
    if (IsMove())
        context_.handler.CommitMoveSnap(snap_.correction, frame);
    else
        frame.pivot = snap_.correction.TransformPoint(frame.pivot);
}

void SelectionDrag::Revert() {
    context_.frame = frameBefore_;
    context_.handler.RevertDrag();
}

// The edges of the view

bool SelectionDrag::IsLeaving(Vector2i way) const {
    const int32_t reach = context_.widget.GetSpace().Scale(25);
    const Vector2i size{context_.widget.GetWidth(), context_.widget.GetHeight()};
    return (last_.x < reach && way.x < 0) || (last_.y < reach && way.y < 0) ||
           (last_.x >= size.x - reach && way.x > 0) || (last_.y >= size.y - reach && way.y > 0);
}

// Reaches twice as far in as IsLeaving: in a width of 800 at a scale of 1, leaving to the right
// starts at 775, returning counts from 750. Steps along the edge do neither.
bool SelectionDrag::IsReturning(Vector2i way) const {
    const int32_t reach = context_.widget.GetSpace().Scale(50);
    const Vector2i size{context_.widget.GetWidth(), context_.widget.GetHeight()};
    return (last_.x < reach && way.x > 0) || (last_.y < reach && way.y > 0) ||
           (last_.x >= size.x - reach && way.x < 0) || (last_.y >= size.y - reach && way.y < 0);
}

// The first step outwards only takes hold of the pointer; later ones slide the view until one
// leads back. Apply has by then moved the selection by the same step, so without Shift it stays in
// place on the screen.
void SelectionDrag::Slide(Vector2i way) {
    if (!hold_) {
        if (!IsLeaving(way))
            return;
        heldAt_ = last_;
        hold_.emplace(context_.widget, heldAt_);
    } else if (!IsReturning(way)) {
        context_.handler.SlideView(way);
    } else {
        hold_->MoveBy(way);
        hold_.reset();
        // Counting goes on from where the pointer was held, or the next step would contain the way
        // made during the hold.
        last_ = {heldAt_.x + way.x, heldAt_.y + way.y};
    }
}

} // namespace UI::Support
