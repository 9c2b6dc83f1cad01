/*
 * Lays out a column of buttons and sliders for the whole pane and passes clicks and drags on to
 * PaneWindow. The constructor adds the rows from top to bottom, so the order of its calls is the
 * order on screen. OnButtonClicked tells the buttons apart by their addresses, while the camera
 * sliders are bound straight to the camera's properties. Dragging the grip between the top buttons
 * changes the pane's height, with drag_ holding the starting point from press to release.
 */
#include "UI/Support/ControlPane/OptionsWindow.h"

#include "Core/Phrases.h"
#include "UI/Support/ControlPane/PaneWindow.h"
#include "UI/Support/ControlPane/Well.h"
#include "UI/Support/Widgets/GxUiDocumentPropertyExpressionLabel.h"
#include "UI/Support/Widgets/GxUiDocumentPropertySlider.h"

#include <utility>

namespace UI::Support::ControlPane {

using Core::GetPhrase;
using Core::Types::MakeRef;
using Core::Types::String;
using Core::Types::Expression::Kind;
using Platform::Windows::Cursor;

namespace {

/// A line across the column, which looks like a groove.
class Divider : public GxUiWindow {
public:
    Divider(GxUiWindow& parent, const PaneStyle& style) : GxUiWindow(parent, Plain), style_(style) {}

    // A width of 0 leaves the length to the layout, and Draw fills whatever width it got. The
    // height is that of two lines, a dark one above a light one.
    Vector2i GetPreferredSize() const override { return {0, 2 * GetSpace().GetLineWidth()}; }
    void Draw(const GxUiRenderContext& context, const DrawingState& state) override {
        DrawingState content = state;
        const int32_t line = GetSpace().GetLineWidth();
        DrawRectangle(context, content, Rectangle::FromSize({0, 0}, {GetWidth(), line}),
                      style_.Fade(style_.darkEdgeColor));
        DrawRectangle(context, content, Rectangle::FromSize({0, line}, {GetWidth(), line}),
                      style_.Fade(style_.lightEdgeColor));
    }

private:
    // Only referred to, so the state that owns the style has to outlive the divider.
    const PaneStyle& style_;
};

} // namespace

// The rows

OptionsWindow::OptionsWindow(GxUiWindow& parent, PaneWindow& pane, PaneState& state,
                             Model::Base::Camera& camera)
    : GxUiWindow(parent, HoverEvents), pane_(pane), state_(state),
      layout_(MakeRef<GxUiLayout>(GetSpace(), Orientation::Vertical)),
      close_(MakeButton(16, state.style.closeButton)), collapse_(MakeButton(16, state.style.collapseButton)),
      byType_(MakeButton(18, state.style.checkBoxChecked)),
      lightOff_(MakeButton(24, state.style.lightOffButton)),
      lightOn_(MakeButton(24, state.style.lightOnButton)), home_(MakeButton(24, state.style.homeButton)),
      homeAll_(MakeButton(24, state.style.homeAllButton)) {
    layout_->margin = state.style.margin;
    layout_->spacing = state.style.spacing;
    SetLayout(layout_);

    const Ref<GxUiLayout> top = AddRow(3);
    top->AddWindow(*close_);
    // This gap stretches and pushes the collapse button to the right edge.
    top->AddSpacing(0, 1);
    top->AddWindow(*collapse_);
    layout_->AddSpacing(0);
    const Ref<GxUiLayout> grouping = AddRow(6);
    grouping->AddWindow(*byType_);
    grouping->AddWindow(*Make<GxUiLabel>(U"By Type"), 1);
    layout_->AddSpacing(10);
    AddButtons(GetPhrase(U"Control", U"Light"), lightOff_, lightOn_);
    layout_->AddSpacing(0);
    AddButtons(GetPhrase(U"Control", U"Home"), home_, homeAll_);
    // Takes up the height left over, so camera and transparency sit at the bottom.
    layout_->AddSpacing(0, 1);

    layout_->AddWindow(*Make<Divider>(state.style));
    AddCameraSlider(GetPhrase(U"Camera", U"ExposureAdjustment"), camera.exposure, Kind::Exposure, -3, 3);
    layout_->AddSpacing(0);
    AddCameraSlider(GetPhrase(U"Camera", U"HueClamp"), camera.effectLevel, Kind::Percentage, 0, 1);
    layout_->AddSpacing(0);
    AddCameraSlider(GetPhrase(U"Camera", U"AmbientLighting"), camera.ambientLighting, Kind::Percentage, 0, 1);
    layout_->AddSpacing(1);
    // Make forwards its arguments with their exact types. The conversion to the base is done here,
    // inside the class, where it is allowed even if the base is private.
    GxUiLinkButtonHandler& links = *this;
    const Ref<GxUiLinkButton> more = Make<GxUiLinkButton>(GetPhrase(U"Common", U"More"), links);
    more->isEnabled = false;
    layout_->AddWindow(*more);

    layout_->AddWindow(*Make<Divider>(state.style));
    layout_->AddWindow(*Make<GxUiLabel>(GetPhrase(U"Control", U"Transparency")));
    GxUiSliderHandler& sliders = *this;
    const Ref<GxUiSlider> transparency = Make<GxUiSlider>(sliders);
    // The slider shows the opposite of what is stored: an opacity of 0.8 puts it at 0.2.
    transparency->SetValue(1 - state.style.opacity);
    layout_->AddWindow(*transparency);
    // Light and home buttons stay disabled until EnableCommands(true) is called.
    EnableCommands(false);
}

OptionsWindow::~OptionsWindow() {
    // A drag may still be going on, and the cursor would keep its resize shape.
    EndDrag();
}

template <typename T, typename... Arguments>
Ref<T> OptionsWindow::Make(Arguments&&... arguments) {
    const Ref<T> widget = MakeRef<T>(*this, std::forward<Arguments>(arguments)...);
    // Keeps widgets that have no member of their own alive as long as the window.
    widgets_.push_back(widget);
    return widget;
}

// Called while the members are still being initialised, so it may use only the base class and its
// arguments.
Ref<GxUiButton> OptionsWindow::MakeButton(int32_t size, const PaneStyle::Image& icon) {
    GxUiButtonHandler& handler = *this;
    return MakeRef<GxUiButton>(*this, Vector2i{size, size}, icon, handler);
}

Ref<GxUiLayout> OptionsWindow::AddRow(int32_t spacing) {
    const auto row = MakeRef<GxUiLayout>(GetSpace(), Orientation::Horizontal);
    row->spacing = spacing;
    layout_->AddLayout(row);
    return row;
}

void OptionsWindow::AddButtons(const String& title, const Ref<GxUiButton>& first,
                               const Ref<GxUiButton>& second) {
    layout_->AddWindow(*Make<GxUiLabel>(title));
    const Ref<GxUiLayout> row = AddRow(6);
    row->AddWindow(*first);
    row->AddWindow(*second);
}

// Label and slider share one property, so both stand for the same value. The kind only decides how
// the label is written and how wide it gets; the limits only concern the slider.
void OptionsWindow::AddCameraSlider(const String& title, Model::Base::DocumentProperty<float>& property,
                                    Kind kind, float minimum, float maximum) {
    const Ref<GxUiLayout> row = AddRow(3);
    const bool isExposure = kind == Kind::Exposure; // Its values are longer.
    row->AddWindow(*Make<GxUiLabel>(title), isExposure ? 5 : 3);
    row->AddWindow(*Make<GxUiDocumentPropertyExpressionLabel>(property, kind), isExposure ? 4 : 2);
    layout_->AddWindow(*Make<GxUiDocumentPropertySlider>(property, minimum, maximum));
}

void OptionsWindow::EnableCommands(bool areEnabled) {
    for (const Ref<GxUiButton>& button : {lightOff_, lightOn_, home_, homeAll_})
        button->isEnabled = areEnabled;
}

void OptionsWindow::ShowCollapseButton(bool isShown, bool isCollapsed) {
    collapse_->SetVisible(isShown);
    // The icon says what a click will do, not how things are.
    collapse_->icon = isCollapsed ? state_.style.expandButton : state_.style.collapseButton;
}

Vector2i OptionsWindow::GetPreferredSize() const {
    return {GetSpace().Scale(state_.style.optionsWidth), GxUiWindow::GetPreferredSize().y};
}

// Input

void OptionsWindow::OnButtonClicked(GxUiButton& button) {
    if (&button == close_.Get()) {
        pane_.SetOpen(false);
    } else if (&button == collapse_.Get()) {
        pane_.SetFixtureAreaShown(!pane_.IsFixtureAreaShown());
    } else if (&button == byType_.Get()) {
        pane_.SetGroupedByType(!state_.isGroupedByType);
        // Read after the call, so the box shows the state that the pane has really taken on.
        byType_->icon =
            state_.isGroupedByType ? state_.style.checkBoxChecked : state_.style.checkBoxUnchecked;
    } else {
        const std::pair<const Ref<GxUiButton>&, PaneCommand> commands[] = {{lightOff_, PaneCommand::LightOff},
                                                                           {lightOn_, PaneCommand::LightOn},
                                                                           {home_, PaneCommand::Home},
                                                                           {homeAll_, PaneCommand::HomeAll}};
        for (const auto& [known, command] : commands)
            if (&button == known.Get())
                return pane_.ApplyCommand(command);
    }
}

Rectangle OptionsWindow::GetGripRectangle() const {
    const auto scale = [this](int32_t length) { return GetSpace().Scale(length); };
    // Leaves room for the buttons at both ends: in a width of 200 at 96 DPI, the grip goes from 28
    // to 176.
    return Rectangle::FromSize({scale(28), scale(6)}, {GetWidth() - scale(52), scale(5)});
}

bool OptionsWindow::OnMouse(MouseKind kind, Vector2i point, Vector2f, uint32_t) {
    // In screen coordinates, since a position relative to the window would shift if the window
    // moves as the height changes.
    const int32_t y = GetScreenRect().top + point.y;
    if (IsLeftPress(kind) && GetGripRectangle().Contains(point)) {
        drag_ = {y, pane_.GetHeight()};
        Platform::Windows::SetCursor({Cursor::Kind::SizeVertical, nullptr});
    } else if (kind == MouseKind::LeftUp) {
        EndDrag();
    } else if (kind == MouseKind::Move && drag_) {
        // Counted from the start of the drag, so no errors add up. Pressed at 500 with a height of
        // 300, a move up to 450 asks for 350.
        pane_.SetHeight(drag_->height + drag_->start - y);
    }
    return false;
}

void OptionsWindow::EndDrag() {
    // Each release of the left button comes here, so the cursor is only reset if a drag had
    // changed it.
    if (drag_)
        Platform::Windows::SetCursor({});
    drag_.reset();
}

// Drawing

void OptionsWindow::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    DrawingState content = state;
    Well::DrawFrame(*this, context, content, state_.style);
    const GxUiStyle& style = GetSpace().style;
    const Rectangle grip = GetGripRectangle();
    // Stays lit during a drag, even when the mouse has left the grip.
    if (drag_ || grip.Contains(GetMousePosition())) {
        const int32_t frame = GetSpace().Scale(5) / 2;
        DrawRectangle(context, content, grip.GetInner(-frame), style.hoverColor);
    }
    const auto left = static_cast<float>(grip.left);
    const auto right = static_cast<float>(grip.right + 1);
    const auto top = static_cast<float>(grip.top);
    const auto bottom = static_cast<float>(grip.bottom + 1);
    const float middle = (top + bottom) / 2;
    const auto tip = static_cast<float>(GetSpace().Scale(2));
    // A flat hexagon with its tips at the left and right. The corners follow its outline in order,
    // as a triangle fan needs them.
    const Vector3f corners[] = {{left + tip, top, 0},     {right - tip, top, 0},   {right, middle, 0},
                                {right - tip, bottom, 0}, {left + tip, bottom, 0}, {left, middle, 0}};
    content.blending = PrimitiveBlending::Alpha;
    content.color = style.Dim(style.foregroundColor, drag_ ? style.activeIntensity : style.normalIntensity);
    context.buffer.AddTriangleFan(content, corners);
}

} // namespace UI::Support::ControlPane
