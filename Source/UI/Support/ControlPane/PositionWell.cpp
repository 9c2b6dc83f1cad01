/*
 * Pairs a slider with an edit box for each control and keeps both in step with the column's
 * fixtures. Refresh asks the subclass for the range and position of each fixture, keeps what they
 * agree on and sets the sliders; UpdateTexts then works out the texts from slider and range. A
 * moved slider goes out as a position from 0 to 1, a typed text as a value, both through Send. The
 * handlers find their control by the address of the widget that calls them.
 */
#include "UI/Support/ControlPane/PositionWell.h"

#include <algorithm>

namespace UI::Support::ControlPane {

using Core::Types::String;

namespace Expression = Core::Types::Expression;

void PositionWell::AddControl(GxUiLayout& row, int32_t stretch, uint32_t feature) {
    // The reference holds until the next control is added, since the vector may then move its
    // elements.
    const Control& control = controls_.emplace_back(feature, Ref<GxUiEditBox>(new GxUiEditBox(*this, *this)),
                                                    Ref<GxUiSlider>(new GxUiSlider(*this, *this)));
    control.box->allowedCharacters = Expression::GetValidCharacters(kind_);
    row.AddWindow(*control.box, stretch);
    GetLayout().AddWindow(*control.slider);
}

void PositionWell::Refresh() {
    const FixtureWindow::Fixtures fixtures = GetColumn().GetFixtures();
    for (Control& control : controls_) {
        CommonValue<Range> range;
        CommonValue<float> position;
        for (const Fixture* const fixture : fixtures) {
            range.Add(GetRange(*fixture, control.feature));
            position.Add(GetPosition(*fixture, control.feature));
        }
        // Range and position are compared separately. Two fixtures at 0.5 with ranges 0 to 10 and
        // 0 to 20 put the slider in the middle, but the box says "-".
        control.range = range.Get();
        if (position.Get())
            control.slider->SetValue(std::clamp(*position.Get(), 0.0f, 1.0f));
        else
            control.slider->Clear();
    }
    UpdateTexts();
}

void PositionWell::EnableSliders(bool areEnabled) {
    EnableTitles(areEnabled);
    for (const Control& control : controls_) {
        control.slider->isEnabled = areEnabled;
        control.box->isEnabled = areEnabled;
        if (!areEnabled)
            GetSpace().EndInputIn(*control.box);
    }
}

/// A box that has just lost the focus has its old text again, and the value may be another one now.
void PositionWell::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    UpdateTexts();
    Well::Draw(context, state);
}

String PositionWell::Format(float value) const {
    return Expression::FormatValue(value, kind_, false, false);
}

void PositionWell::UpdateTexts() {
    for (const Control& control : controls_) {
        // Text that the user is typing must not be overwritten.
        if (GetSpace().GetFocus() == control.box.Get())
            continue;
        const bool hasValue = control.slider->HasValue() && control.range;
        const float position = control.slider->GetRange().low;
        // From -90 to 90, a position of 0.25 gives 0.75 * -90 + 0.25 * 90 = -45. At 0 and 1 this
        // form gives the ends themselves.
        const String text = hasValue
                                ? Format((1 - position) * control.range->from + position * control.range->to)
                                : String(U"-");
        // This runs at each drawing, so an unchanged text is left alone.
        if (control.box->GetText() != text)
            control.box->SetText(text);
    }
}

void PositionWell::OnSliderValueChanged(GxUiSlider& slider, float position, bool) {
    const auto control =
        std::ranges::find(controls_, &slider, [](const Control& c) { return c.slider.Get(); });
    // The position is sent rather than a value, so this works without a common range.
    Send([&](Levels& levels) {
        for (Fixture* const fixture : GetColumn().GetFixtures())
            SetPosition(*fixture, control->feature, position, levels);
    });
}

void PositionWell::OnEditBoxFocusGained(GxUiEditBox& box) {
    if (box.GetText() == U"-")
        box.SetText(U"");
}

bool PositionWell::IsEditBoxTextValid(GxUiEditBox& box) {
    Expression::Error error{};
    return box.GetText().GetLength() > 0 && Expression::IsValid(box.GetText(), kind_, error);
}

void PositionWell::OnEditBoxCommitted(GxUiEditBox& box) {
    Expression::Error error{};
    const float value = Expression::Evaluate(box.GetText(), kind_, Expression::GetDefaultUnit(), error);
    // The focus stays and nothing is sent, so the user can go on editing.
    if (error != Expression::Error::None)
        return;
    const auto control = std::ranges::find(controls_, &box, [](const Control& c) { return c.box.Get(); });
    // Without a common range this is 0 to 0, which clears the slider below; the value is still
    // sent.
    const Range range = control->range.value_or(Range());
    if (range.from != range.to) // The fixtures may take their time to get there.
        control->slider->SetValue(std::clamp((value - range.from) / (range.to - range.from), 0.0f, 1.0f));
    else
        control->slider->Clear();
    // Must come before Send, whose UpdateTexts skips the focused box. In a range of 0 to 50, a
    // typed 80 reaches SetValue as 80, while the slider stops at 1 and the box says 50.
    GetSpace().SetFocus(nullptr);
    Send([&](Levels& levels) {
        for (Fixture* const fixture : GetColumn().GetFixtures())
            SetValue(*fixture, control->feature, value, levels);
    });
}

} // namespace UI::Support::ControlPane
