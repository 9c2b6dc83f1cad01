/*
 * Turns the mouse and keys over an orthographic view into a measuring tool. Mouse events and most
 * keys lead to UpdateTip, which casts the pointer into the world, lets the drafter handler snap
 * it, and leaves the result in `tip_`. Clicks, the readout and the drawing all read `tip_`, so it
 * has to be up to date before them. Pans and zooms go to the navigator handler between a Begin and
 * an End call, which `drag_` keeps in pairs. Points are kept in the world and projected anew for
 * each frame, so the lines follow the camera.
 */
#include "UI/Support/View/Drafter.h"

#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Types/Expression.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/KeyBinding.h"
#include "Model/Base/Project/Project.h"
#include "UI/Support/View/SnapIndicator.h"

#include <algorithm>
#include <cmath>

namespace UI::Support {

using Core::Types::Color;
using Core::Types::MakeRef;
using Core::Types::String;
using Model::Base::PlotSpace;
using Platform::Windows::ModifierAlt;
using Platform::Windows::ModifierCtrl;
using Platform::Windows::ModifierShift;

namespace {

// Stands before the settings that Close writes. The constructor ignores data with another number,
// so raise it whenever the layout changes.
constexpr uint32_t SettingsVersion = 1;

// At 96 DPI

constexpr int32_t LineWidth = 2;
constexpr int32_t MarkerSize = 8;
constexpr int32_t TextSize = 14;

Vector2f ToFloat(Vector2i point) {
    return {static_cast<float>(point.x), static_cast<float>(point.y)};
}

} // namespace

Drafter::Drafter(GxUiSpace& space, const Handlers& handlers, Model::Base::SimulatorView& view,
                 const Application::Configuration& configuration)
    : GxUiWindow(space, Clip | HoverEvents), handlers_(handlers), view_(view), configuration_(configuration),
      pointer_(GetMousePosition()), strip_(MakeRef<NavigatorStrip>(*this, 8)),
      pan_(AddButton<NavigatorDragButton>(space.GetResources().images.navigationOrtho)),
      zoom_(AddButton<NavigatorDragButton>(space.GetResources().images.navigationZoom)),
      options_(AddButton<NavigatorButton>(space.GetResources().images.viewOptions)),
      exit_(AddButton<NavigatorButton>(space.GetResources().images.selectionExit)) {
    Model::Base::UISettings::Bytes bytes;
    if (!view_.GetProject()->uiSettings.GetData(GetSettingsName(), bytes))
        return;
    Core::IO::MemoryStreamReader reader(bytes);
    const auto version = reader.Read<uint32_t>();
    const auto isDim = reader.Read<bool>();
    // Taken over only when both reads succeeded; data that are too short or of another version
    // leave the default.
    if (version == SettingsVersion && !reader.IsFailed())
        isBackgroundDim = isDim;
}

Drafter::~Drafter() {
    // Otherwise a drag that is still going on would leave the navigator handler without its End
    // call.
    EndDrag();
}

template <typename Button>
Ref<Button> Drafter::AddButton(const Ref<Core::Imaging::Image>& icon) {
    return strip_->Add<Button>(
        icon, NavigatorButton::GetIconTint(configuration_.drawingInformationColor.GetValue()), *this);
}

String Drafter::GetSettingsName() const {
    // Each view number has its own entry: view 2 keeps its settings under "Drafter[2]".
    return Core::Types::Format(U"Drafter[{0}]", view_.number);
}

void Drafter::SetViewportSize(Vector2i size) {
    SetBounds(Rectangle::FromSize({0, 0}, size));
    const Vector2i strip = strip_->GetPreferredSize();
    // Puts the strip into the lower right corner: in a view of 800 by 600, a strip of 40 by 120
    // begins at 760, 480.
    strip_->SetBounds(Rectangle::FromSize({size.x - strip.x, size.y - strip.y}, strip));
    UpdateTip();
}

void Drafter::Close() {
    Model::Base::UISettings::Bytes bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    writer.Write<uint32_t>(SettingsVersion);
    writer.Write<bool>(isBackgroundDim);
    view_.GetProject()->uiSettings.SetData(GetSettingsName(), bytes);
    Platform::Windows::SetCursor({});
    // Has to stay last, because the drafter may be gone when this returns.
    handlers_.editor.EditorClosed();
}

// Input

void Drafter::UpdateTip() {
    const Vector2f size = ToFloat({GetWidth(), GetHeight()});
    const Vector2f pointer = ToFloat(pointer_);
    tip_ = view_.IntersectViewRay(pointer.x, pointer.y, {size.x, size.y}, view_.camera->GetFocusPoint());
    // Cleared first, so that with Ctrl held no earlier target is left for Draw to show.
    snap_ = {};
    if (!(modifiers_ & ModifierCtrl))
        snap_ = handlers_.drafter.SnapPoint(tip_, points_);
    tip_ = snap_.correction.TransformPoint(tip_);
    GetSpace().Invalidate();
}

bool Drafter::OnMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) {
    const Vector2i last = pointer_;
    // Beyond the edge the pointer stays on the last pixel: in a view 800 wide, 950 becomes 799.
    // The inner max keeps the upper limit from falling below 0 in a view without a size, which
    // std::clamp doesn't allow.
    pointer_ = {std::clamp(point.x, 0, std::max(GetWidth() - 1, 0)),
                std::clamp(point.y, 0, std::max(GetHeight() - 1, 0))};
    modifiers_ = modifiers;
    if (kind == MouseKind::MiddleDown || (IsLeftPress(kind) && modifiers & ModifierAlt))
        BeginDrag(Drag::Pan);
    else if (kind == MouseKind::Move && drag_ == Drag::Pan)
        handlers_.navigator.Navigate(NavigationType::FreeFlight, {pointer_.x - last.x, pointer_.y - last.y});
    else if (kind == MouseKind::Wheel)
        TurnWheel(wheel.y);
    // A pan or a turn of the wheel may just have moved the camera, so the tip is found again
    // before AddPoint takes it.
    UpdateTip();
    // A left press with Alt has set `drag_`, so its release ends the pan and adds no point.
    if (kind == MouseKind::LeftUp && drag_ == Drag::None)
        AddPoint(modifiers & ModifierShift);
    else if (kind == MouseKind::LeftUp || kind == MouseKind::MiddleUp)
        EndDrag();
    if (IsPointerHere())
        Platform::Windows::SetCursor({Platform::Windows::Cursor::Kind::Cross, nullptr});
    return true;
}

void Drafter::AddPoint(bool goesOn) {
    // Click A starts a line and click B ends it, but both stay on show until click C clears them
    // and starts anew. With Shift held at B, the line goes on and C becomes its third point.
    if (!isDrawing_)
        points_.clear();
    points_.push_back(tip_);
    isDrawing_ = points_.size() == 1 || goesOn;
}

void Drafter::OnMouseLost() {
    EndDrag();
}

void Drafter::TurnWheel(float amount) {
    // One turn of the wheel is a complete zoom, with its own Begin and End.
    handlers_.navigator.BeginZoom();
    handlers_.navigator.ZoomAt(NavigationType::Orbit, pointer_,
                               GetZoom(NavigatorHandler::PixelsPerWheelUnit * amount));
    handlers_.navigator.EndZoom();
}

int32_t Drafter::GetZoom(float amount) const {
    return static_cast<int32_t>(configuration_.invertZoom.GetValue() ? -amount : amount);
}

void Drafter::BeginDrag(Drag drag) {
    // Ends what is still going on, so that a middle press during a zoom yields EndZoom before
    // BeginNavigation.
    EndDrag();
    drag_ = drag;
    if (drag == Drag::Pan)
        handlers_.navigator.BeginNavigation();
    else
        handlers_.navigator.BeginZoom();
}

void Drafter::EndDrag() {
    // `drag_` is reset before the handler is called, so a second EndDrag, as from OnMouseLost or
    // the destructor, tells it nothing.
    const Drag ended = std::exchange(drag_, Drag::None);
    if (ended == Drag::Pan)
        handlers_.navigator.EndNavigation();
    else if (ended == Drag::Zoom)
        handlers_.navigator.EndZoom();
    hold_.reset();
}

bool Drafter::OnKey(uint32_t keyCode, bool isPressed, uint32_t modifiers) {
    modifiers_ = modifiers;
    if (keyCode == Core::Windows::KeyCode::Escape) {
        // With no points there is nothing to clear, and Escape together with another key is left
        // to others.
        if (points_.empty() && modifiers)
            return false;
        if (points_.empty() && isPressed) {
            Close();
            return true;
        }
        // With points, the press is just noted and the release clears them. A release whose press
        // went elsewhere does nothing. The next press then finds no points and closes the drafter.
        if (std::exchange(isEscapePressed_, isPressed) && !isPressed) {
            points_.clear();
            isDrawing_ = false;
        }
    } else if (points_.size() > 1) {
        // After A and B, pressing Shift takes the line up again and releasing it ends the line. A
        // single point is left out, as its line goes on without Shift.
        isDrawing_ = modifiers & ModifierShift;
    }
    UpdateTip();
    return keyCode == Core::Windows::KeyCode::Escape;
}

// Buttons

void Drafter::OnButtonClicked(GxUiButton& button) {
    if (&button == options_.Get())
        handlers_.editor.ShowEditorOptions(button);
    else
        Close();
}

void Drafter::OnDragBegun(NavigatorDragButton& button, uint32_t) {
    // BeginDrag calls EndDrag, which drops `hold_`, so the new hold has to come after it.
    BeginDrag(&button == pan_.Get() ? Drag::Pan : Drag::Zoom);
    hold_.emplace(button);
}

void Drafter::OnDragged(NavigatorDragButton&, Vector2i way, uint32_t) {
    // A zoom takes the vertical way alone, with up as positive: 10 pixels up arrive as -10 and
    // become 10, or -10 when the zoom is inverted.
    if (drag_ == Drag::Pan)
        handlers_.navigator.Navigate(NavigationType::FreeFlight, way);
    else
        handlers_.navigator.Zoom(NavigationType::Orbit, GetZoom(static_cast<float>(-way.y)));
}

void Drafter::OnDragEnded(NavigatorDragButton&) {
    EndDrag();
}

// Drawing

/// Not on a button.
bool Drafter::IsPointerHere() const {
    return GetSpace().FindWindowAt(GetMousePosition()) == this;
}

/// Also what lies beside the view.
Vector2f Drafter::ToScreen(const Vector3f& point) const {
    const Matrix4f& place = view_.camera->GetTransformation();
    // The way from the camera, in pixels. At 0.1 metres per pixel in a view of 800 by 600, a point
    // 10 metres to the right and 5 up lands at 400 + 100 and 300 - 50, as y grows downwards on the
    // screen. Depth drops out, which holds for an orthographic view only.
    const Vector3f way = (point - place.GetTranslation()) / handlers_.drafter.GetPixelSize();
    const Vector2f size = ToFloat({GetWidth(), GetHeight()});
    return {size.x / 2 + way.Dot(place.GetAxis(0)), size.y / 2 - way.Dot(place.GetAxis(1))};
}

void Drafter::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    DrawingState drawing = state;
    if (isBackgroundDim)
        DrawRectangle(context, drawing, GetLocalRect(), GetSpace().style.isLight ? 0xAAFFFFFF : 0xD2000000);
    if (IsPointerHere())
        SnapIndicator::Draw(
            *this, context, drawing, snap_, [this](const Vector3f& point) { return ToScreen(point); },
            configuration_.highlightColor.GetValue());
    // The lines go one layer above the dimmed ground and the snap indicator, and the readout
    // another one above the lines.
    ++drawing.layer;
    DrawPoints(context, drawing);
    ++drawing.layer;
    if (IsPointerHere())
        DrawReadout(context, drawing);
}

void Drafter::DrawPoints(const GxUiRenderContext& context, const DrawingState& state) const {
    const int32_t width = GetSpace().Scale(LineWidth);
    std::vector<Vector2f> places;
    for (const Vector3f& point : points_)
        places.push_back(SnapIndicator::Align(ToScreen(point), width));
    // Counted before the tip joins `places`. With two points and the pointer here, there are three
    // markers; they get two segments while the line is being drawn, but one when it is finished.
    // An open line has its tip added below, so the count stays within `places`.
    const size_t linePoints = places.size() + isDrawing_;
    if (isDrawing_ || IsPointerHere())
        places.push_back(SnapIndicator::Align(ToScreen(tip_), width));

    DrawingState drawing = state;
    drawing.color = GetSpace().style.foregroundColor;
    drawing.blending = PrimitiveBlending::Alpha;
    for (size_t i = 1; i < linePoints; ++i)
        context.buffer.AddThickLine(drawing, places[i - 1], places[i], static_cast<float>(width));
    // Set after the lines, so that the markers alone are drawn with the dot.
    drawing.texture = context.resources.images.dot.Get();
    for (const Vector2f& place : places)
        context.buffer.AddCenteredSquare(drawing, {place.x, place.y, 0},
                                         static_cast<float>(GetSpace().Scale(MarkerSize)));
}

void Drafter::DrawReadout(const GxUiRenderContext& context, DrawingState state) const {
    const std::vector<String> lines = GetReadout();
    if (lines.empty())
        return;
    const int32_t lineHeight = GetSpace().Scale(TextSize);
    const int32_t margin = GetSpace().Scale(4);
    const float scale = static_cast<float>(lineHeight) / static_cast<float>(context.font.GetPixelSize());
    float width = 0;
    for (const String& line : lines)
        width = std::max(width, context.font.MeasureText(line, scale));

    // Two lines at 96 DPI take 2 * 14 + 2 * 4 = 36 pixels in height.
    const Rectangle place = PlaceReadout({static_cast<int32_t>(std::ceil(width)) + 2 * margin,
                                          static_cast<int32_t>(lines.size()) * lineHeight + 2 * margin});
    DrawRectangle(context, state, place, GetSpace().style.isLight ? 0xFFFFFFFF : 0xD9000000);
    state.color = GetSpace().style.foregroundColor;
    state.blending = PrimitiveBlending::Alpha;
    int32_t top = place.top + margin;
    for (const String& line : lines) {
        context.font.DrawText(context.buffer, state, line,
                              {static_cast<float>(place.left + margin), static_cast<float>(top)}, scale);
        top += lineHeight;
    }
}

std::vector<String> Drafter::GetReadout() const {
    namespace Expression = Core::Types::Expression;
    const auto format = [](const String& axis, float value) {
        // Metric values are cut to two decimals, so 1.2345 reads 1.23; imperial ones are left to
        // FormatValue as they are.
        const float seen = Expression::IsImperial() ? value : std::round(value * 100) / 100;
        return Core::Types::Format(U"{0}: {1}", axis,
                                   Expression::FormatValue(seen, Expression::Kind::Position, false, true));
    };
    switch (view_.GetPlotView()) {
    case PlotSpace::Top:
        return {format(U"X", tip_.x), format(U"Z", tip_.z)};
    case PlotSpace::Front:
        return {format(U"X", tip_.x), format(U"Y", tip_.y)};
    case PlotSpace::Section:
        return {format(U"Z", tip_.z), format(U"Y", tip_.y)};
    default:
        return {};
    }
}

/// Beside the tip, where it fits into the view and covers no buttons.
Rectangle Drafter::PlaceReadout(Vector2i size) const {
    const Vector2f tip = ToScreen(tip_);
    const int32_t gap = GetSpace().Scale(12);
    const Vector2i after{static_cast<int32_t>(tip.x) + gap, static_cast<int32_t>(tip.y) + gap};
    const Vector2i before{static_cast<int32_t>(tip.x) - gap - size.x,
                          static_cast<int32_t>(tip.y) - gap - size.y};
    const Rectangle& buttons = strip_->GetBounds();
    // Tried in turn: below right, above right, below left, above left. With the tip at x 790 in a
    // view 800 wide, a readout 80 wide would start at 802, so it goes to the left, to 790 - 12 -
    // 80 = 698.
    for (const Vector2i place : {after, {after.x, before.y}, {before.x, after.y}, before}) {
        const bool isInView =
            place.x >= 0 && place.y >= 0 && place.x + size.x <= GetWidth() && place.y + size.y <= GetHeight();
        // The strip fills the lower right corner, so ending left of it or above it is enough to
        // keep clear.
        if (isInView && (place.x + size.x <= buttons.left || place.y + size.y <= buttons.top))
            return Rectangle::FromSize(place, size);
    }
    // Nothing fits, as in a very small view: fall back to the upper left corner.
    return Rectangle::FromSize({0, 0}, size);
}

} // namespace UI::Support
