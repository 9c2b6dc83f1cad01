#pragma once

#include "Application/Options/Configuration.h"
#include "UI/Support/View/PivotRing.h"
#include "UI/Support/View/SelectionDragHandler.h"
#include "UI/Support/Widgets/PointerHold.h"

#include <optional>

namespace UI::Support {

/// One drag that moves, turns or scales the selection, or moves the point about which it turns. It ends when
/// this goes. Its steps count from where it began, so that no errors add up.
class SelectionDrag {
public:
    enum class Kind { Move, MovePivot, Rotate, RotateEach, Scale };

    /// Where the user has taken hold.
    struct Grip {
        Kind kind = Kind::Move;
        SelectionBox::Side side = SelectionBox::Side::Whole;         ///< of a move
        SelectionBox::Corner corner = SelectionBox::Corner::TopLeft; ///< of scaling
        Vector2i point{};
    };

    /// What else there is in the view. The frame follows the drag.
    struct Context {
        const GxUiWindow& widget;
        SelectionDragHandler& handler;
        const Application::Configuration& configuration;
        const SelectionBox& box;
        const PivotRing& ring;
        SelectionFrame& frame;
    };

    SelectionDrag(const Context& context, const Grip& grip);
    SelectionDrag(const SelectionDrag&) = delete;
    SelectionDrag& operator=(const SelectionDrag&) = delete;
    ~SelectionDrag() { context_.handler.EndDrag(); }

    const Grip& GetGrip() const { return grip_; }
    bool IsRotation() const { return grip_.kind == Kind::Rotate || grip_.kind == Kind::RotateEach; }
    /// Where the selection or the pivot would land, when it is near something.
    const SnapOrchestrator::Snap& GetSnap() const { return snap_; }

    void MoveTo(Vector2i point, uint32_t modifiers);
    /// A key changes what the way so far means.
    void SetModifiers(uint32_t modifiers);
    /// The button is released. What has snapped stays there.
    void Finish();
    /// The user has changed his mind: everything is as it was.
    void Revert();

private:
    bool IsMove() const { return grip_.kind == Kind::Move; }
    bool IsFlat() const { return grip_.side == SelectionBox::Side::Whole; }

    void Apply();
    void Move(Vector2i way);
    void Scale(Vector2i way);
    void Rotate();
    void Snap();

    /// Pulled against the edge of a plan, the selection stays there and the view moves.
    void Slide(Vector2i way);
    bool IsLeaving(Vector2i way) const;
    bool IsReturning(Vector2i way) const;

    const Context context_;
    const SelectionFrame frameBefore_;
    const Grip grip_;
    const Core::Types::Composite::Plane plane_; ///< in which the selection moves
    const Vector2f size_;                       ///< of the flat selection, in pixels
    uint32_t modifiers_ = 0;

    Vector2i last_;
    Vector2i way_;
    float angle_ = 0;

    // What the handler has got of it

    Vector2i usedWay_;
    float usedAngle_ = 0;
    Vector2f usedFactors_{1, 1};

    SnapOrchestrator::Snap snap_;
    std::optional<PointerHold> hold_; ///< while the view slides
    Vector2i heldAt_;
};

} // namespace UI::Support
