/*
 * Reads the slider values from every cell of every fixture, compares them, and sends the requests
 * of the derived class when a slider moves. The derived class adds the sliders and translates
 * between their values and features. The stored values exist beside the sliders because a slider
 * is cleared where fixtures differ, while its value is still needed for sending.
 */
#include "UI/Support/ControlPane/ColourWell.h"

#include <algorithm>

namespace UI::Support::ControlPane {

void ColourPreviewWindow::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    if (!color)
        return GxUiLabel::Draw(context, state);
    const int32_t inset = GetSpace().Scale(2);
    const Rectangle field = Rectangle::FromSize({0, inset}, {GetWidth(), GetHeight() - 2 * inset});
    DrawingState content = state;
    // The outer field remains visible as a frame around the colour.
    DrawRectangle(context, content, field, GetSpace().style.trackColor);
    DrawRectangle(context, content, field.GetInner(GetSpace().GetLineWidth()), *color);
}

ColourWell::ColourWell(FixtureWindow& column, const PaneStyle::Image& icon, const String& title, Place place)
    : Well(column), place_(std::move(place)), preview_(new ColourPreviewWindow(*this)) {
    AddTitle(icon, title)->AddWindow(*preview_, 2);
}

GxUiSlider& ColourWell::AddSlider(GxUiSlider::Look look) {
    GxUiSlider& slider = *sliders_.emplace_back(new GxUiSlider(*this, *this, look));
    // Sliders and values share their indexes, so they must grow together.
    values_.push_back(0);
    GetLayout().AddWindow(slider);
    return slider;
}

void ColourWell::Refresh() {
    std::vector<CommonValue<float>> common(sliders_.size());
    for (const Fixture* const fixture : GetColumn().GetFixtures())
        for (const uint16_t cell : place_.cells) {
            // Places count cells from 1, the fixtures from 0.
            const Values values = ReadValues([&](uint32_t feature) {
                return fixture->GetFeatureValueInGroup(feature, place_.group, cell - 1u);
            });
            // The list may be shorter than that of the sliders, even empty, but not longer.
            for (size_t i = 0; i < values.size(); ++i)
                common[i].Add(values[i]);
        }
    const bool isAnyMixed = std::ranges::any_of(common, &CommonValue<float>::IsMixed);
    const bool isAnyThere =
        std::ranges::any_of(common, [](const auto& value) { return value.GetFirst().has_value(); });
    for (size_t i = 0; i < sliders_.size(); ++i) {
        // When no fixture has a value, the former one stays.
        values_[i] = std::clamp(common[i].GetFirst().value_or(values_[i]), 0.0f, 1.0f);
        // With joined values, one difference clears all sliders. Hue 0.1 for both fixtures but
        // saturation 0.5 and 0.9 leaves both sliders empty, while 0.1 and 0.5 are kept for
        // sending. A slider without any value still shows its former one if another has been read.
        if (AreValuesJoined() ? isAnyThere && !isAnyMixed : common[i].Get().has_value())
            sliders_[i]->SetValue(values_[i]);
        else
            sliders_[i]->Clear();
    }
    // Must come last, as the preview depends on which sliders have a value now.
    UpdateTexts();
}

void ColourWell::EnableSliders(bool areEnabled) {
    EnableTitles(areEnabled);
    for (const Ref<GxUiSlider>& slider : sliders_)
        slider->isEnabled = areEnabled;
}

// The other sliders get their stored values back, so a cleared colour is complete again with the
// first move. The requests are made after that, from the new values.
void ColourWell::OnSliderValueChanged(GxUiSlider& moved, float value, bool) {
    for (size_t i = 0; i < sliders_.size(); ++i) {
        if (sliders_[i].Get() == &moved)
            values_[i] = value;
        else
            sliders_[i]->SetValue(values_[i]);
    }
    Send([&](Model::Base::DmxUniverseFeedbackBuffer& levels) {
        const std::vector<Request> requests = GetRequests();
        for (Fixture* const fixture : GetColumn().GetFixtures())
            for (const uint16_t cell : place_.cells)
                for (const auto& [feature, wanted] : requests)
                    fixture->RequestFeatureInGroup(feature, place_.group, cell - 1u, wanted, false, &levels);
    });
}

void ColourWell::UpdateTexts() {
    // Called even when the preview stays empty, because it colours the sliders as well.
    const Color color = UpdateColors();
    const bool isKnown = std::ranges::all_of(sliders_, [](const auto& slider) { return slider->HasValue(); });
    preview_->color = isKnown ? std::optional(color) : std::nullopt;
}

} // namespace UI::Support::ControlPane
