#pragma once

#include "UI/Support/View/SelectionBox.h"
#include "UI/Support/View/SnapOrchestrator.h"

namespace UI::Support {

/// Where the selection lies in the world. Each step of a drag takes it along.
struct SelectionFrame {
    Core::Types::Composite::Extent extent;
    Vector3f pivot;  ///< What turns go about: the middle of each new selection.
    float angle = 0; ///< How far it has been turned on the screen, counter-clockwise, in radians.
};

/// Changes the selection as the user drags it. Positions and ways are in pixels of the view; y grows
/// downwards.
class SelectionDragHandler {
public:
    // What happens between them is undone as one step.

    virtual void BeginDrag() = 0;
    virtual void EndDrag() = 0;
    /// Takes back what has happened since the begin.
    virtual void RevertDrag() {}

    /// From what lies in the plane under one point to what lies there under the other. False: nothing does.
    virtual bool MoveSelectionOnPlane(Vector2i from, Vector2i to, const Core::Types::Composite::Plane& plane,
                                      SelectionFrame& frame) = 0;
    virtual void MoveSelectionInView(Vector2i way, SelectionFrame& frame) = 0;
    virtual void MovePivot(Vector2i way, SelectionFrame& frame) = 0;
    /// Counter-clockwise; each object about itself, or all about the pivot.
    virtual void Rotate(float angle, bool eachAboutItself, SelectionFrame& frame) = 0;
    /// The opposite corner stays where it is. The factors are those of the width and the height on the
    /// screen.
    virtual void Scale(SelectionBox::Corner corner, Vector2f factors, SelectionFrame& frame) = 0;
    /// By so much the other way, with all that is in it.
    virtual void SlideView(Vector2i way) = 0;

    // Snapping. What is dragged only looks as if it stood there, until the button is released.

    using Snap = SnapOrchestrator::Snap;
    virtual Snap SnapMoveSelection() { return {}; }
    virtual Snap SnapPivot(const Vector3f& /*pivot*/) { return {}; }
    virtual void CommitMoveSnap(const Matrix4f& /*correction*/, SelectionFrame&) {}

protected:
    ~SelectionDragHandler() = default;
};

} // namespace UI::Support
