/*
 * Turns mouse, keys and buttons over a view into camera moves, selections and drags of the
 * selection, and draws what belongs to them. `mode_` says what the current drag does: Press or
 * OnDragBegun tells the handler to begin, and SetMode tells it when the old mode ends. The
 * selection is kept in the world, in `frame_`; UpdateFromView projects it with the camera into
 * `selectionBox_` and `ring_`. Grips, strips and drawing all work on these projections, so
 * UpdateFromView has to follow a change of the camera, the pivot or the size of the view.
 */
#include "UI/Support/View/Navigator.h"

#include "Core/Phrases.h"
#include "Core/Types/Composite/Angles.h"
#include "Core/Types/PackedColor.h"
#include "Core/Windows/KeyBinding.h"
#include "UI/Support/View/SnapIndicator.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace UI::Support {

using Core::Types::Color;
using Core::Types::MakeRef;
using Core::Types::String;
using Platform::Windows::ModifierAlt;
using Platform::Windows::ModifierCtrl;
using Platform::Windows::ModifierShift;

namespace {

String GetText(NavigationType type) {
    // The type's value is the index, so the keys have to stand in the order of NavigationType.
    const String keys[] = {U"FreeFlightNavigation", U"OrbitNavigation", U"LookAroundNavigation"};
    return Core::GetPhrase(U"Navigator", keys[static_cast<size_t>(type)]);
}

Rectangle PlaceAt(int32_t right, int32_t bottom, Vector2i size) {
    // `right` and `bottom` are the last pixels covered: with `right` at 799 and a width of 40, the
    // rectangle begins at 760.
    return Rectangle::FromSize({right - size.x + 1, bottom - size.y + 1}, size);
}

} // namespace

// Works out the tints and images once and hands them to the other constructor, whose initialisers
// need them for one button after another.
Navigator::Navigator(GxUiSpace& space, NavigatorHandler& handler,
                     const Application::Configuration& configuration, SelectionDragHandler* dragHandler)
    : Navigator(space, handler, configuration, dragHandler,
                NavigatorButton::GetIconTint(configuration.drawingInformationColor.GetValue()),
                NavigatorButton::GetIconTint(configuration.navigatorColor.GetValue()),
                space.GetResources().images) {}

Navigator::Navigator(GxUiSpace& space, NavigatorHandler& handler,
                     const Application::Configuration& configuration, SelectionDragHandler* dragHandler,
                     Color viewTint, Color selectionTint, const Gx::RenderImages& images)
    : GxUiWindow(space), handler_(handler), configuration_(configuration), dragHandler_(dragHandler),
      viewStrip_(MakeRef<NavigatorStrip>(*this, 8)),
      navigate_(viewStrip_->Add<NavigatorDragButton>(images.navigationPan, viewTint, *this)),
      zoom_(viewStrip_->Add<NavigatorDragButton>(images.navigationZoom, viewTint, *this)),
      viewOptions_(viewStrip_->Add<NavigatorButton>(images.viewOptions, viewTint, *this)),
      selectionStrip_(MakeRef<NavigatorStrip>(*this, 0)),
      selectionMenu_(selectionStrip_->Add<NavigatorButton>(images.selectionChange, selectionTint, *this)),
      selectionEditing_(selectionStrip_->Add<NavigatorButton>(images.selectionModify, selectionTint, *this)),
      selectionControl_(selectionStrip_->Add<NavigatorButton>(images.selectionControl, selectionTint, *this)),
      selectionDragOut_(
          selectionStrip_->Add<NavigatorDragButton>(images.selectionDrag, selectionTint, *this)),
      selectionInformation_(
          selectionStrip_->Add<NavigatorButton>(images.selectionInformation, selectionTint, *this)),
      selectionExit_(selectionStrip_->Add<NavigatorButton>(images.selectionExit, selectionTint, *this)),
      insertionPoint_(
          selectionStrip_->Add<NavigatorButton>(images.selectionInsertionPoint, selectionTint, *this)),
      optionStrip_(MakeRef<NavigatorStrip>(*this, 0)),
      plotAdjustment_(optionStrip_->Add<NavigatorOptionsButton>(std::vector{images.paperOff, images.paperOn},
                                                                selectionTint, *this)),
      focusPlanes_(optionStrip_->Add<NavigatorOptionsButton>(
          std::vector{images.focusPlaneOff, images.focusPlaneGrid, images.focusPlaneSolid,
                      images.focusPlaneHeatmap},
          selectionTint, *this)) {
    // The index of the chosen image is also a FocusPlaneDisplay, which GetFocusPlaneDisplay casts
    // back. The images of this button therefore have to stand in the order of that enum.
    focusPlanes_->chosen = static_cast<uint32_t>(Gx::FocusPlaneDisplay::Grid);
    ClearSelection();
}

Navigator::~Navigator() {
    // Ending a drag calls the handler, which has to be alive still when the navigator goes.
    EndDrag();
}

// What the view says

void Navigator::SetViewportSize(Vector2i size) {
    SetBounds(Rectangle::FromSize({0, 0}, size));
    // Places the view's own buttons alone. The strips of the selection depend on the size as well,
    // but wait for the next UpdateFromView.
    viewStrip_->SetBounds(PlaceAt(size.x - 1, size.y - 1, viewStrip_->GetPreferredSize()));
}

void Navigator::SetNavigationMode(NavigationType plain, NavigationType withShift) {
    // When both types are the same, Shift changes nothing and DrawHints leaves its hint out.
    plainType_ = plain;
    shiftType_ = withShift;
    const Gx::RenderImages& images = GetSpace().GetResources().images;
    navigate_->icon = plain == NavigationType::FreeFlight ? images.navigationOrtho : images.navigationPan;
}

void Navigator::UpdateFromView(const SelectionBox::Camera& camera) {
    // Kept without a selection, too: Draw needs it for the cube, and SetSelection for placing a
    // selection that comes later.
    camera_ = camera;
    if (!hasSelection_)
        return;
    // The box goes first, because the radius of the ring and the places of the strips are taken
    // from it.
    selectionBox_.Place(frame_.extent, camera_, isSelectionFlat, GetSpace().GetScale());
    ring_.Place(GetRingShape(frame_.pivot));
    PlaceStrips();
}

// May be called in the middle of a drag: the drag goes on with the new extent, and ShowStrips
// keeps the buttons hidden until it ends. The pivot isn't touched.
void Navigator::SetSelection(const Extent& extent, const SelectionTools& tools) {
    hasSelection_ = true;
    frame_.extent = extent;
    tools_ = tools;
    selectionMenu_->SetVisible(tools.hasMenu);
    selectionEditing_->SetVisible(tools.hasEditing);
    selectionControl_->SetVisible(tools.hasControl);
    selectionDragOut_->SetVisible(tools.hasDragOut);
    selectionInformation_->SetVisible(tools.hasInformation);
    selectionExit_->SetVisible(tools.hasExit);
    insertionPoint_->SetVisible(tools.hasInsertionPoint);
    plotAdjustment_->SetVisible(tools.hasPlotAdjustment);
    focusPlanes_->SetVisible(tools.hasFocusPlanes);
    ShowStrips();
    UpdateFromView(camera_);
}

void Navigator::ClearSelection() {
    // The drag is dropped here with neither Finish nor Revert.
    if (mode_ == Mode::Drag)
        EndDrag();
    hasSelection_ = false;
    tools_ = {};
    ShowStrips();
}

void Navigator::SetPivot(const Vector3f& pivot) {
    if (mode_ == Mode::Drag)
        EndDrag();
    frame_.pivot = pivot;
    // The ring's angle belongs to the old pivot, so it starts from 0 again.
    frame_.angle = 0;
    isPivotPlaced_ = false;
}

void Navigator::PlacePivot(const Vector3f& pivot) {
    SetPivot(pivot);
    // Has to follow SetPivot, which clears the flag.
    isPivotPlaced_ = true;
}

void Navigator::ReleaseSelection() {
    if (!selectionDrag_)
        return;
    // Finish comes before EndDrag, which destroys the drag. OnMouse calls this on the release of
    // any button, and without a drag it does nothing.
    selectionDrag_->Finish();
    EndDrag();
}

const Matrix4f* Navigator::GetSnapCorrection() const {
    const bool isMoved = selectionDrag_ && selectionDrag_->GetGrip().kind == SelectionDrag::Kind::Move;
    // Points into the running drag, so it must not be kept beyond its end. Null while the
    // selection is turned or scaled, while the pivot moves, and when there is no target.
    return isMoved && selectionDrag_->GetSnap().HasTarget() ? &selectionDrag_->GetSnap().correction : nullptr;
}

/// Not while the selection is dragged.
void Navigator::ShowStrips() {
    const bool isAtRest = hasSelection_ && mode_ != Mode::Drag;
    selectionStrip_->SetVisible(isAtRest);
    // Needs at least one of its two buttons, or an empty strip would be shown.
    optionStrip_->SetVisible(isAtRest && (tools_.hasPlotAdjustment || tools_.hasFocusPlanes));
}

void Navigator::SetViewToolsVisible(bool areVisible) {
    viewStrip_->SetVisible(areVisible);
}

Gx::FocusPlaneDisplay Navigator::GetFocusPlaneDisplay() const {
    return static_cast<Gx::FocusPlaneDisplay>(focusPlanes_->chosen);
}

Rectangle Navigator::GetCubePlace() const {
    const int32_t size = GetSpace().Scale(80);
    // In a view 800 wide at 96 DPI the cube covers x from 703 to 782, and its lower edge lies just
    // above the view's buttons.
    return PlaceAt(GetWidth() - 1 - GetSpace().Scale(17), viewStrip_->GetBounds().top - 1, {size, size});
}

void Navigator::SetAdjustingPlots(bool isAdjusting) {
    // The handler hears of real changes alone. A click on the button doesn't come this way;
    // OnOptionChosen reports it.
    if (isAdjusting == IsAdjustingPlots())
        return;
    plotAdjustment_->chosen = isAdjusting;
    handler_.HandlePlotAdjustmentChanged();
}

PivotRing::Shape Navigator::GetRingShape(const Vector3f& pivot) const {
    const Rectangle& box = selectionBox_.GetRectangle();
    const float diagonal =
        std::hypot(static_cast<float>(box.GetWidth()), static_cast<float>(box.GetHeight()));
    const float most = static_cast<float>(std::min(GetWidth(), GetHeight())) / 2;
    // The radius is three quarters of the box's diagonal, at most half of the view's shorter side,
    // but at least the configured length. A box of 300 by 400 has a diagonal of 500 and asks for
    // 375; a view of 800 by 600 allows 300. For a box of 30 by 40 that would be 37.5, so a
    // configured length of 60 wins.
    return {.centre = camera_.Project(pivot),
            .radius = std::max(configuration_.rotationAnchorLength.GetValue() * GetSpace().GetScale(),
                               std::min(0.75f * diagonal, most)),
            .start = frame_.angle,
            .width = configuration_.rotationAnchorAngle.GetValue() * Core::Types::Composite::Degree,
            .hasOuterRim = tools_.canRotateEach};
}

/// The options above the selection, the buttons below it, all within the view.
void Navigator::PlaceStrips() {
    const auto truncate = [](Vector2f point) {
        constexpr float Limit = 1e6f; // Near the camera's plane, points lie anywhere.
        // Converting a float that doesn't fit into an int is undefined, hence the limit before the
        // cast.
        return Vector2i{static_cast<int32_t>(std::clamp(point.x, -Limit, Limit)),
                        static_cast<int32_t>(std::clamp(point.y, -Limit, Limit))};
    };
    const Vector2i above = truncate(selectionBox_.GetTop());
    optionStrip_->SetBounds(PlaceAt(above.x, above.y, optionStrip_->GetPreferredSize()));

    const Vector2i below = truncate(selectionBox_.GetBottom());
    const Vector2i size = selectionStrip_->GetPreferredSize();
    // Kept within the view's height: in a view 600 high, a strip of 30 that should begin at 650
    // begins at 570.
    const int32_t top = std::min(std::max(below.y, 0), GetHeight() - size.y);
    const auto getEnd = [&](const Rectangle& corner) {
        // A corner takes away its width only when the strip reaches below its top. One that begins
        // at 500 moves a strip 30 high at 480 to the right, but leaves one at 400 where it is.
        return corner.top < top + size.y ? corner.GetWidth() : 0;
    };
    const int32_t left = std::max(getEnd(reserve_), getEnd(caption_));
    // Here `right` is one past the last pixel, hence the - 1 further down.
    int32_t right = std::min(std::max(below.x, left + size.x), GetWidth());
    if (viewStrip_->IsVisible() && GetCubePlace().top < top + size.y)
        right = std::min({right, GetCubePlace().left, viewStrip_->GetBounds().left});
    selectionStrip_->SetBounds(PlaceAt(right - 1, top + size.y - 1, size));
}

// Input

void Navigator::SetMode(Mode mode) {
    // `mode_` has its new value before the handler is called, so a handler that calls back into
    // the navigator doesn't end the old mode twice.
    switch (std::exchange(mode_, mode)) {
    case Mode::Navigate:
        handler_.EndNavigation();
        break;
    case Mode::Zoom:
        handler_.EndZoom();
        break;
    case Mode::Point:
        handler_.EndPoint();
        Platform::Windows::SetCursor({});
        break;
    case Mode::Drag:
        // Whoever wants to finish or revert the drag has to do so before the mode changes.
        selectionDrag_.reset();
        break;
    case Mode::Idle:
    case Mode::Select:
    case Mode::SelectDeeper:
        break;
    }
    // Each change of mode lets go of the old hold; Navigate and Zoom then take a new one.
    pointer_.reset();
    if (mode == Mode::Navigate || mode == Mode::Zoom)
        pointer_.emplace(*this);
    else if (mode == Mode::Point)
        Platform::Windows::SetCursor({Platform::Windows::Cursor::Kind::Cross, nullptr});
    ShowStrips();
    handler_.Invalidate();
}

NavigationType Navigator::GetNavigationType(uint32_t modifiers) const {
    const bool hasShift = modifiers & ModifierShift;
    const bool hasCtrl = modifiers & ModifierCtrl;
    // Shift and Ctrl together cancel out and give the plain type. Shift alone gives the other type
    // of the view, Ctrl alone looks around.
    return hasShift == hasCtrl ? plainType_ : hasShift ? shiftType_ : NavigationType::LookAround;
}

int32_t Navigator::GetZoom(float amount) const {
    return static_cast<int32_t>(configuration_.invertZoom.GetValue() ? -amount : amount);
}

bool Navigator::IsClick() const {
    const int32_t jitter = mode_ == Mode::SelectDeeper ? 6 : 3; // Double clicks shake the hand more.
    // Compares the present place with the first one: after a press at 100, 103 is still a click
    // and 104 is not. A pointer that went further and has come back counts as a click again.
    return std::abs(current_.x - start_.x) <= jitter && std::abs(current_.y - start_.y) <= jitter;
}

bool Navigator::OnMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) {
    modifiers_ = modifiers;
    switch (kind) {
    case MouseKind::LeftDown:
    case MouseKind::LeftDoubleClick:
    case MouseKind::MiddleDown:
    case MouseKind::RightDown:
        // A second button pressed during a drag is ignored.
        if (mode_ == Mode::Idle)
            Press(kind, point, modifiers);
        break;
    case MouseKind::Move: {
        // Taken before `current_` moves on, as the way is measured from the last event.
        const Vector2i way{point.x - current_.x, point.y - current_.y};
        current_ = point;
        Move(way, modifiers);
        break;
    }
    case MouseKind::LeftUp:
    case MouseKind::MiddleUp:
    case MouseKind::RightUp:
        current_ = point;
        // The order matters: the selection reads `mode_` and `start_`, and ReleaseSelection
        // finishes a drag that EndDrag would merely drop. The release of any button gets here,
        // whichever one began the drag.
        if (mode_ == Mode::Select || mode_ == Mode::SelectDeeper)
            SelectInRectangle(modifiers);
        ReleaseSelection();
        EndDrag();
        break;
    case MouseKind::Wheel:
        TurnWheel(point, wheel.y, modifiers);
        break;
    }
    return true;
}

void Navigator::EndDrag() {
    // Nothing to end when idle, which also spares the handler a redraw.
    if (mode_ != Mode::Idle)
        SetMode(Mode::Idle);
}

void Navigator::Press(MouseKind kind, Vector2i point, uint32_t modifiers) {
    start_ = current_ = point;
    // The first match wins: moving the camera, then a grip of the selection, then pointing, then
    // selecting.
    if (kind == MouseKind::MiddleDown || (kind == MouseKind::LeftDown && modifiers & ModifierAlt)) {
        handler_.BeginNavigation();
        SetMode(Mode::Navigate);
        return;
    }
    // Keys and double clicks pass the grips by, so that with Shift or Ctrl one can select on top
    // of the selected box as well.
    const std::optional<SelectionDrag::Grip> grip =
        kind == MouseKind::LeftDown && modifiers == 0 ? FindGrip(point) : std::nullopt;
    if (grip) {
        statusText_ = {};
        // `dragHandler_` may be null, but then FindGrip has found nothing. The drag gets `frame_`,
        // the box and the ring from here, so it has to end before they do.
        selectionDrag_.emplace(
            SelectionDrag::Context{*this, *dragHandler_, configuration_, selectionBox_, ring_, frame_},
            *grip);
        // Other grips leave the flag as it is, so a pivot once placed stays so when the selection
        // is moved.
        isPivotPlaced_ |= grip->kind == SelectionDrag::Kind::MovePivot;
        SetMode(Mode::Drag);
    } else if (kind == MouseKind::RightDown ? handler_.BeginPoint()
                                            : tools_.canPoint && handler_.BeginPointAt(point)) {
        SetMode(Mode::Point);
        // The place of the press counts at once, without waiting for a move.
        handler_.Point(point);
    } else if (kind != MouseKind::RightDown) {
        // A right press that the handler has declined doesn't get here, and so starts nothing. A
        // double click goes deeper.
        SetMode(kind == MouseKind::LeftDown ? Mode::Select : Mode::SelectDeeper);
    }
}

std::optional<SelectionDrag::Grip> Navigator::FindGrip(Vector2i point) const {
    using Kind = SelectionDrag::Kind;
    // Without a drag handler nobody could carry out the drag, whatever the tools allow.
    if (!hasSelection_ || !tools_.canMove || !dragHandler_)
        return std::nullopt;
    // Where grips overlap, the ring goes before the corners of the box, and these before its
    // sides.
    if (const std::optional<PivotRing::Part> part = HasRing() ? ring_.Find(point) : std::nullopt) {
        // Indexed by PivotRing::Part, so the kinds have to keep the order of its values.
        const Kind kinds[] = {Kind::MovePivot, Kind::Rotate, Kind::RotateEach};
        return SelectionDrag::Grip{.kind = kinds[static_cast<size_t>(*part)], .point = point};
    }
    if (const auto corner = tools_.canScale ? selectionBox_.FindCorner(point) : std::nullopt)
        return SelectionDrag::Grip{.kind = Kind::Scale, .corner = *corner, .point = point};
    if (const auto side = selectionBox_.FindSide(point))
        return SelectionDrag::Grip{.kind = Kind::Move, .side = *side, .point = point};
    return std::nullopt;
}

void Navigator::Move(Vector2i way, uint32_t modifiers) {
    // OnMouse and OnDragged both end up here. The keys are looked at on each move, so pressing
    // Shift in the middle of a drag changes the kind of navigation at once. A zoom takes the
    // vertical way, with up as positive.
    if (mode_ == Mode::Navigate)
        handler_.Navigate(GetNavigationType(modifiers), way);
    else if (mode_ == Mode::Zoom)
        handler_.Zoom(GetNavigationType(modifiers), GetZoom(static_cast<float>(-way.y)));
    else if (mode_ == Mode::Point)
        handler_.Point(current_);
    else if (mode_ == Mode::Drag)
        selectionDrag_->MoveTo(current_, modifiers);
    else if (mode_ != Mode::Idle)
        handler_.Invalidate(); // The rubber band follows.
}

void Navigator::TurnWheel(Vector2i point, float amount, uint32_t modifiers) {
    // Otherwise the Begin and End below would cut into a zoom or another drag that is going on.
    if (mode_ != Mode::Idle)
        return;
    handler_.BeginZoom();
    handler_.ZoomAt(GetNavigationType(modifiers), point,
                    GetZoom(NavigatorHandler::PixelsPerWheelUnit * amount));
    handler_.EndZoom();
}

void Navigator::SelectInRectangle(uint32_t modifiers) {
    // Two quick clicks with a key held are two clicks, and a rectangle may begin where one has just clicked.
    const bool isDoubleClick = mode_ == Mode::SelectDeeper && IsClick();
    // Shift goes before Ctrl, and both before the double click: Shift with Ctrl adds.
    const SelectionMode mode = modifiers & ModifierShift  ? SelectionMode::Add
                               : modifiers & ModifierCtrl ? SelectionMode::Toggle
                               : isDoubleClick            ? SelectionMode::DrillDown
                                                          : SelectionMode::Replace;
    // From 10, 10 to 110, 40 the way is 100 by 30, which is wide. Equal sides count as high.
    const bool isWide = std::abs(current_.x - start_.x) > std::abs(current_.y - start_.y);
    const SelectionShape shape = IsClick() ? SelectionShape::Point
                                 : isWide  ? SelectionShape::Wide
                                           : SelectionShape::High;
    // A click passes the same point twice, so the few pixels of jitter don't become a rectangle.
    // Otherwise the corners go out unsorted and still tell in which direction the band was drawn.
    handler_.SelectInRectangle(IsClick() ? current_ : start_, current_, mode, shape, isTabHeld_);
}

bool Navigator::OnKey(uint32_t keyCode, bool isPressed, uint32_t modifiers) {
    using Core::Windows::KeyCode;
    if (keyCode == KeyCode::Tab || keyCode == KeyCode::None) // The latter also says that the focus has gone.
        isTabHeld_ = isPressed && keyCode == KeyCode::Tab;
    modifiers_ = modifiers;
    const bool isSelecting = mode_ == Mode::Select || mode_ == Mode::SelectDeeper;
    if (keyCode == KeyCode::Escape && isPressed && (selectionDrag_ || isSelecting)) {
        // Revert needs the drag, which EndDrag destroys. A rubber band just goes, without
        // selecting anything.
        if (selectionDrag_)
            selectionDrag_->Revert();
        EndDrag();
        return true;
    }
    // Other keys are left to others, and so are Shift and Ctrl unless the mode is one in which
    // DrawHints may offer them.
    if (keyCode != KeyCode::Modifier ||
        (mode_ != Mode::Navigate && mode_ != Mode::Zoom && mode_ != Mode::Drag))
        return false;
    // Told at once, so that a key can take effect without the mouse having to move.
    if (selectionDrag_)
        selectionDrag_->SetModifiers(modifiers);
    handler_.Invalidate();
    return true;
}

// Buttons

void Navigator::OnButtonClicked(GxUiButton& button) {
    // The last branch stands for `selectionInformation_`; a new button needs a test of its own
    // before it.
    if (&button == viewOptions_.Get())
        handler_.ShowViewOptions(button);
    else if (&button == selectionMenu_.Get())
        handler_.ChangeSelection(button);
    else if (&button == selectionEditing_.Get())
        handler_.ModifySelection(button);
    else if (&button == selectionControl_.Get())
        handler_.ToggleControlPane();
    else if (&button == selectionExit_.Get())
        handler_.LeaveEditMode();
    else if (&button == insertionPoint_.Get())
        handler_.SetInsertionPoint(button);
    else
        handler_.ShowSelectionInformation(button);
}

void Navigator::OnOptionChosen(NavigatorOptionsButton& button) {
    if (&button == plotAdjustment_.Get())
        handler_.HandlePlotAdjustmentChanged();
    else
        handler_.Invalidate();
}

void Navigator::OnDragBegun(NavigatorDragButton& button, uint32_t modifiers) {
    dragOutWay_ = {};
    // Sets no mode: whether this becomes a drag is decided in OnDragged, by the way covered.
    if (&button == selectionDragOut_.Get())
        return;
    modifiers_ = modifiers;
    if (&button == navigate_.Get())
        handler_.BeginNavigation();
    else
        handler_.BeginZoom();
    SetMode(&button == navigate_.Get() ? Mode::Navigate : Mode::Zoom);
}

void Navigator::OnDragged(NavigatorDragButton& button, Vector2i way, uint32_t modifiers) {
    if (&button == selectionDragOut_.Get()) {
        // Single moves may be tiny, so they are added up: three moves of 2 pixels count as 6 when
        // compared with the system's drag distance.
        dragOutWay_ = {dragOutWay_.x + way.x, dragOutWay_.y + way.y};
        if (Platform::Windows::IsDrag({}, {dragOutWay_.x, dragOutWay_.y}))
            handler_.BeginSelectionDrag();
        return;
    }
    modifiers_ = modifiers;
    Move(way, modifiers);
}

void Navigator::OnDragEnded(NavigatorDragButton&) {
    SetMode(Mode::Idle);
}

// Drawing

void Navigator::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    if (hasSelection_)
        DrawSelection(context, state);
    // A running drag goes first, even if its snap has no target; `droppedSnap` counts only without
    // one, and may be null.
    if (const auto* const snap = selectionDrag_ ? &selectionDrag_->GetSnap() : droppedSnap) {
        DrawingState above = state;
        // Asked for after the selection has been drawn, so that the indicator lies above all of
        // its layers.
        above.layer = context.buffer.GetHighestLayer() + 1;
        SnapIndicator::Draw(
            *this, context, above, *snap, [this](const Vector3f& point) { return camera_.Project(point); },
            configuration_.highlightColor.GetValue());
    }
    if (viewStrip_->IsVisible())
        cube_.Draw(context, state, GetCubePlace(), camera_.view,
                   configuration_.drawingInformationColor.GetValue(), GetSpace().GetLineWidth());
    // The band appears once the pointer has left the range of a click, as a smaller one would
    // select like a point.
    if ((mode_ == Mode::Select || mode_ == Mode::SelectDeeper) && !IsClick())
        DrawRubberBand(context.buffer, state);
    DrawHints(context, state);
}

void Navigator::DrawSelection(const GxUiRenderContext& context, const DrawingState& state) const {
    using Kind = SelectionDrag::Kind;
    const std::optional<Kind> drag =
        selectionDrag_ ? std::optional(selectionDrag_->GetGrip().kind) : std::nullopt;
    const Color color = configuration_.navigatorColor.GetValue();
    const bool isLight = GetSpace().style.isLight;
    selectionBox_.Draw(
        context.buffer, state,
        {.color = color,
         .isOnPaper = isLight,
         .faces = selectionFaces,
         .isMovable = tools_.canMove,
         .isScalable = tools_.canScale,
         .held = drag == Kind::Move ? std::optional(selectionDrag_->GetGrip().side) : std::nullopt});
    DrawingState above = state;
    ++above.layer;
    // An empty `drag` differs from every kind, so the ring is shown at rest, too. It goes while
    // the selection is moved or scaled.
    if (HasRing() && drag != Kind::Move && drag != Kind::Scale) {
        // A second ring, in the highlight colour, shows where the snap would put the pivot.
        if (drag == Kind::MovePivot && selectionDrag_->GetSnap().HasTarget()) {
            PivotRing target;
            target.Place(GetRingShape(selectionDrag_->GetSnap().correction.TransformPoint(frame_.pivot)));
            target.Draw(context.buffer, above, configuration_.highlightColor.GetValue(), isLight);
        }
        ring_.Draw(context.buffer, above, color, isLight);
    }
    if (drag && isSelectionFlat && !statusText_.IsNullOrEmpty())
        DrawStatusText(context, above);
}

/// Below the selection, as far as that is in the view.
void Navigator::DrawStatusText(const GxUiRenderContext& context, DrawingState state) const {
    const GxUiSpace& space = GetSpace();
    const int32_t height = space.Scale(space.style.textSize);
    const float scale = static_cast<float>(height) / static_cast<float>(context.font.GetPixelSize());
    const auto width = static_cast<int32_t>(std::ceil(context.font.MeasureText(statusText_, scale)));
    const Rectangle& box = selectionBox_.GetRectangle();
    const int32_t frame = space.Scale(4);
    // In a view 800 wide, a text of 100 beside a box at 750 moves from 754 to 696. The outer max
    // wins, so a text wider than the view keeps its beginning visible.
    const int32_t left = std::max(std::min(box.left + frame, GetWidth() - width - frame), frame);
    const int32_t top = std::max(std::min(box.bottom + 2 * frame, GetHeight() - height - frame), frame);
    DrawRectangle(context, state,
                  {left - frame, top - frame, left + width + frame - 1, top + height + frame - 1, true},
                  GetSpace().style.isLight ? 0xFFFFFFFF : 0xD9000000);
    state.color = GetSpace().style.isLight ? 0xFF000000 : 0xFFFFFFFF;
    state.blending = PrimitiveBlending::Alpha;
    context.font.DrawText(context.buffer, state, statusText_,
                          {static_cast<float>(left), static_cast<float>(top)}, scale);
}

void Navigator::DrawRubberBand(PrimitiveBuffer& buffer, DrawingState state) const {
    const Color color = configuration_.navigatorColor.GetValue();
    // The band may be drawn in any direction, so its corners are sorted first.
    const Rectangle band{std::min(start_.x, current_.x), std::min(start_.y, current_.y),
                         std::max(start_.x, current_.x), std::max(start_.y, current_.y), true};
    state.color = SelectionBox::GetFill(color, GetSpace().style.isLight);
    state.blending = PrimitiveBlending::Alpha;
    buffer.AddRectangle(state, static_cast<float>(band.left), static_cast<float>(band.top),
                        static_cast<float>(band.GetWidth()), static_cast<float>(band.GetHeight()));
    ++state.layer;
    state.color = MakeOpaque(color);
    state.stipple = current_.x < start_.x; // It selects what it touches.
    buffer.AddRectangleOutline(state, band);
}

/// Which keys would do something else in the drag that is going on.
void Navigator::DrawHints(const GxUiRenderContext& context, const DrawingState& state) const {
    String withShift;
    String withCtrl;
    if (mode_ == Mode::Navigate || mode_ == Mode::Zoom) {
        // With orbiting as the plain type and free flight under Shift, a navigation shows both
        // hints and a zoom just the one for Shift.
        if (shiftType_ != plainType_)
            withShift = GetText(shiftType_);
        if (mode_ == Mode::Navigate && plainType_ != NavigationType::LookAround)
            withCtrl = GetText(NavigationType::LookAround);
    } else if (selectionDrag_) {
        // Shift means snapping in a rotation and a straight way in other drags. The hint for Ctrl
        // needs a drag that can snap, which leaves out turning and scaling.
        withShift = selectionDrag_->IsRotation() ? Core::GetPhrase(U"Navigator", U"Snapping")
                                                 : Core::GetPhrase(U"Navigator", U"Orthogonal");
        if (tools_.canSnap && !selectionDrag_->IsRotation() &&
            selectionDrag_->GetGrip().kind != SelectionDrag::Kind::Scale)
            withCtrl = Core::GetPhrase(U"Navigator", U"NoSnapping");
    }
    // Moves on only when the hint for Shift is drawn, so a lone one for Ctrl takes the first
    // place.
    int32_t top = GetSpace().Scale(12);
    if (!withShift.IsNullOrEmpty())
        top = DrawHint(context, state, top, U"Shift", withShift, modifiers_ & ModifierShift);
    if (!withCtrl.IsNullOrEmpty())
        DrawHint(context, state, top, U"Ctrl", withCtrl, modifiers_ & ModifierCtrl);
}

/// Returns the place of the next one.
int32_t Navigator::DrawHint(const GxUiRenderContext& context, DrawingState state, int32_t top,
                            const String& key, const String& text, bool isHeld) const {
    const GxUiSpace& space = GetSpace();
    // Begins to the right of `reserve_`, so that the hint doesn't cover it.
    const int32_t left = reserve_.GetWidth() + space.Scale(12);
    const Vector2i keySize{space.Scale(50), space.Scale(24)};
    const int32_t frame = space.Scale(4);
    // The key is 50 wide, which leaves a gap of 6 before the text.
    const int32_t textLeft = left + space.Scale(56);
    const auto textTop = static_cast<float>(top + space.Scale(3));
    const float scale = static_cast<float>(space.Scale(space.style.textSize)) /
                        static_cast<float>(context.font.GetPixelSize());
    const auto textWidth = static_cast<int32_t>(std::ceil(context.font.MeasureText(text, scale)));

    const bool isLight = space.style.isLight;
    DrawRectangle(
        context, state,
        {left - frame, top - frame, textLeft + textWidth + frame - 1, top + keySize.y + frame - 1, true},
        isLight ? 0xFFFFFFFF : 0xD9000000);
    state.color = isHeld ? 0xFFFF0000 : isLight ? 0xFF000000 : 0xFFFFFFFF;
    state.blending = PrimitiveBlending::Alpha;
    context.font.DrawCenteredText(context.buffer, state, key,
                                  {static_cast<float>(left + keySize.x / 2), textTop}, scale);
    context.font.DrawText(context.buffer, state, text, {static_cast<float>(textLeft), textTop}, scale);
    // Set after both texts, so that it applies to the picture of the key alone.
    state.texture = context.resources.images.key.Get();
    context.buffer.AddRectangle(state, static_cast<float>(left), static_cast<float>(top),
                                static_cast<float>(keySize.x), static_cast<float>(keySize.y));
    // The key's height of 24 and a gap of 12: at 96 DPI the first hint is at 12, the second at 48.
    return top + space.Scale(36);
}

} // namespace UI::Support
