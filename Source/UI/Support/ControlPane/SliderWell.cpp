/*
 * Builds sliders from a definition and converts between their positions and feature values by
 * linear ranges. Update may first fetch new limits from the fixtures, then Refresh reads the
 * values and places the sliders. A move sends one value to all the definition's indexes of all
 * fixtures, the same set that Refresh compares. Sliders and controls share their order, so an
 * index into one list fits the other.
 */
#include "UI/Support/ControlPane/SliderWell.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"

#include <algorithm>
#include <cmath>

namespace UI::Support::ControlPane {

using Core::Types::MakeRef;

// The argument has been moved from, so the body reads the member instead. A single slider has its
// text in the title row; otherwise each gets a row of its own.
SliderWell::SliderWell(FixtureWindow& column, Definition definition)
    : Well(column), definition_(std::move(definition)) {
    const bool isSingle = definition_.controls.size() == 1;
    Ref<GxUiLayout> row = AddTitle(definition_.icon, definition_.title, definition_.titleStretch);
    for (size_t i = 0; i < definition_.controls.size(); ++i) {
        if (!isSingle)
            row = AddRow(Core::GetPhrase(U"Common", i == 0 ? String(U"Horizontal") : U"Vertical"));
        const Slider& added =
            sliders_.emplace_back(MakeRef<GxUiLabel>(*this, U"-", GxUiLabel::Alignment::Right),
                                  Ref<GxUiSlider>(new GxUiSlider(*this, *this)));
        row->AddWindow(*added.text, 2);
        GetLayout().AddWindow(*added.slider);
    }
}

void SliderWell::Update() {
    if (definition_.findLimits) {
        // There must be at least one limit for each slider, in the same order.
        const std::vector<float> limits = definition_.findLimits();
        for (size_t i = 0; i < sliders_.size(); ++i) {
            // A limit of 45 makes the range -45 to 45. A limit of 0 makes it empty, which disables
            // the slider here and lets Refresh clear it.
            definition_.controls[i].from = -limits[i];
            definition_.controls[i].to = limits[i];
            sliders_[i].slider->isEnabled = limits[i] > 0;
        }
    }
    // Comes last, since the positions depend on the new ranges.
    Refresh();
}

void SliderWell::Refresh() {
    for (size_t i = 0; i < sliders_.size(); ++i) {
        const Control& control = definition_.controls[i];
        const bool hasRange = control.from != control.to;
        // An empty range isn't read at all, as it would divide by zero. In -45 to 45 a value of 0
        // gives 45 / 90 = 0.5.
        if (const std::optional<float> value =
                hasRange ? Read(control.feature, definition_.indexes) : std::nullopt)
            sliders_[i].slider->SetValue(
                std::clamp((*value - control.from) / (control.to - control.from), 0.0f, 1.0f));
        else
            sliders_[i].slider->Clear();
    }
    UpdateTexts();
}

void SliderWell::EnableSliders(bool areEnabled) {
    if (!definition_.followsEnabledState)
        return;
    EnableTitles(areEnabled);
    for (const Slider& slider : sliders_)
        slider.slider->isEnabled = areEnabled;
}

void SliderWell::OnSliderValueChanged(GxUiSlider& slider, float position, bool) {
    // The place in the list is what leads to the control; the slider itself doesn't know its
    // feature.
    const auto moved = std::ranges::find(sliders_, &slider, [](const Slider& s) { return s.slider.Get(); });
    const Control& control = definition_.controls[static_cast<size_t>(moved - sliders_.begin())];
    // Also works when from is the larger end: from 1 to 0, position 0.25 gives 0.75.
    const float value = control.from + position * (control.to - control.from);
    Send([&](Model::Base::DmxUniverseFeedbackBuffer& levels) {
        for (Fixture* const fixture : GetColumn().GetFixtures())
            for (const uint32_t index : definition_.indexes)
                fixture->RequestFeature(control.feature, index, value, false, &levels);
    });
}

void SliderWell::UpdateTexts() {
    for (size_t i = 0; i < sliders_.size(); ++i) {
        const Control& control = definition_.controls[i];
        const GxUiSlider& slider = *sliders_[i].slider;
        // Taken from the slider, so that after a move the text is right before the fixtures have
        // followed. With a factor of 100, a value of 0.256 is shown as 26.
        const float value = control.from + slider.GetRange().low * (control.to - control.from);
        const auto shown = static_cast<int32_t>(std::lround(value * definition_.textFactor));
        // An empty range leaves the text blank, while "-" stands for fixtures that have no common
        // value.
        sliders_[i].text->text = control.from == control.to ? String(U"")
                                 : slider.HasValue() ? Core::Types::Format(definition_.textFormat, shown)
                                                     : String(U"-");
    }
}

} // namespace UI::Support::ControlPane
