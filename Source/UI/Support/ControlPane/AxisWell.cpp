/*
 * Builds a slider for each axis that the fixtures have, and keeps a position from 0 to 1 for each
 * fixture beside it. Update finds the limits in degrees and then calls Refresh, which reads the
 * positions and shows them as one value or as a range. Moving a slider goes the other way: the
 * handlers work out new positions, and SendPositions requests them from the fixtures. Positions
 * are matched to fixtures by their index, so both lists must have the same order.
 */
#include "UI/Support/ControlPane/AxisWell.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Fixtures/LightingFixture.h"

#include <algorithm>
#include <cmath>

namespace UI::Support::ControlPane {

using Core::Types::MakeRef;
using Model::Base::LightingFixture;
using Model::Base::LightingFixturePart;

AxisWell::AxisWell(FixtureWindow& column) : Well(column) {
    AddTitle(GetStyle().axis, Core::GetPhrase(U"Control", U"PanTilt"));
    const FixtureFeatures& features = column.GetFeatures();
    uint16_t last = 0;
    // The lists are sorted, as the binary search in AddAxis needs, so the last element is the
    // highest number.
    for (const FixtureFeatures::Cells& axes : {features.panAxes, features.tiltAxes, features.pitchAxes})
        last = axes.empty() ? last : std::max(last, axes.back());
    // Going by number keeps the axes of one joint together: Pan 1, Tilt 1, Pitch 1, then Pan 2.
    for (uint16_t number = 1; number <= last; ++number) {
        AddAxis(features.panAxes, number, Fixture::PanFeature, U"Pan");
        AddAxis(features.tiltAxes, number, Fixture::TiltFeature, U"Tilt");
        AddAxis(features.pitchAxes, number, Fixture::PitchFeature, U"Pitch");
    }
}

void AxisWell::AddAxis(const FixtureFeatures::Cells& axes, uint16_t number, uint32_t feature,
                       const String& title) {
    if (!std::ranges::binary_search(axes, number))
        return;
    // The number is shown only where there are several axes of this kind.
    const Ref<GxUiLayout> row =
        AddRow(axes.size() == 1 ? title : Core::Types::Format(U"{0} {1}", title, uint32_t{number}));
    // Numbers start at 1, the index for the features at 0.
    const Axis& added =
        axes_.emplace_back(feature, number - 1u, MakeRef<GxUiLabel>(*this, U"-", GxUiLabel::Alignment::Right),
                           Ref<GxUiSlider>(new GxUiSlider(*this, *this)));
    row->AddWindow(*added.text, 2);
    GetLayout().AddWindow(*added.slider);
}

AxisWell::Axis& AxisWell::GetAxis(const GxUiSlider& slider) {
    // The slider must belong to this well, as the result of the search is used unchecked.
    return *std::ranges::find(axes_, &slider, [](const Axis& axis) { return axis.slider.Get(); });
}

// What the fixtures do

std::optional<SliderRange> AxisWell::FindLimits(const Axis& axis) const {
    using Kind = LightingFixturePart::AxisKind;
    const Kind kind = axis.feature == Fixture::PanFeature    ? Kind::Pan
                      : axis.feature == Fixture::TiltFeature ? Kind::Tilt
                                                             : Kind::Pitch;
    CommonValue<SliderRange> common;
    for (const Fixture* const fixture : GetColumn().GetFixtures()) {
        if (fixture->GetFixtureKind() != Fixture::FixtureKind::Lighting)
            continue;
        const auto& lamp = static_cast<const LightingFixture&>(*fixture);
        for (const LightingFixturePart* const part : lamp.parts) {
            // The joints count their axes from 1, unlike the index here.
            if (part->joint.axis != kind || part->joint.axisIndex != axis.index + 1)
                continue;
            // The range lies evenly around 0, and the fixture's own limits narrow it from both
            // ends. A pan range of 540 gives -270 to 270; with limits of 30 at the start and 40 at
            // the end, -240 to 230 remain. Pitch has no such limits.
            SliderRange own{-part->joint.range / 2, part->joint.range / 2};
            if (kind == Kind::Pan)
                own = {own.low + lamp.limitPanStart.Get(), own.high - lamp.limitPanEnd.Get()};
            else if (kind == Kind::Tilt)
                own = {own.low + lamp.limitTiltStart.Get(), own.high - lamp.limitTiltEnd.Get()};
            common.Add(own);
        }
    }
    return common.Get();
}

void AxisWell::Update() {
    // Limits are found only here, so a changed limit or joint shows after Update, not after
    // Refresh alone.
    for (Axis& axis : axes_)
        axis.limits = FindLimits(axis);
    Refresh();
}

void AxisWell::Refresh() {
    for (Axis& axis : axes_) {
        axis.positions.clear();
        // A fixture without this axis counts as standing in the middle. Leaving it out would shift
        // the positions of those after it.
        for (const Fixture* const fixture : GetColumn().GetFixtures())
            axis.positions.push_back(fixture->GetFeatureValue(axis.feature, axis.index).value_or(0.5f));
        if (axis.positions.empty()) {
            axis.slider->Clear();
            continue;
        }
        const auto [low, high] = std::ranges::minmax(axis.positions);
        if (low == high)
            axis.slider->SetValue(low);
        else
            axis.slider->SetRange({low, high});
    }
    UpdateTexts();
}

void AxisWell::EnableSliders(bool areEnabled) {
    EnableTitles(areEnabled);
    for (const Axis& axis : axes_)
        axis.slider->isEnabled = areEnabled;
}

void AxisWell::UpdateTexts() {
    for (const Axis& axis : axes_) {
        axis.text->text = U"-";
        if (!axis.slider->HasValue() || !axis.limits)
            continue;
        // Of a range, the text tells the lower end. Limits of -270 and 270 with a position of 0.75
        // give 135 degrees.
        const float angle = std::lerp(axis.limits->low, axis.limits->high, axis.slider->GetRange().low);
        axis.text->text = Core::Types::Format(U"{0}\u00B0", static_cast<int32_t>(std::lround(angle)));
    }
}

// What the user does

void AxisWell::SendPositions(const Axis& axis, const std::vector<float>& positions) {
    Send([&](Model::Base::DmxUniverseFeedbackBuffer& levels) {
        const FixtureWindow::Fixtures fixtures = GetColumn().GetFixtures();
        // Features are requested from -1 to 1, so 0.75 becomes 0.5 and the middle becomes 0. If
        // the lists differ in length, the surplus is left alone.
        for (size_t i = 0; i < std::min(fixtures.size(), positions.size()); ++i)
            fixtures[i]->RequestFeature(axis.feature, axis.index, 2 * positions[i] - 1, false, &levels);
    });
}

void AxisWell::OnSliderValueChanged(GxUiSlider& slider, float value, bool) {
    Axis& axis = GetAxis(slider);
    std::ranges::fill(axis.positions, value);
    SendPositions(axis, axis.positions);
}

bool AxisWell::OnSliderRangeRequested(GxUiSlider& slider, const SliderRange& range, bool isDecreasing, bool) {
    const std::vector<uint32_t> order = GetColumn().GetFanningFixtureIndexes();
    // One fixture can't be spread, and the division below needs at least two.
    if (order.size() < 2)
        return false;
    Axis& axis = GetAxis(slider);
    axis.positions.resize(order.size());
    for (size_t i = 0; i < order.size(); ++i) {
        // Five fixtures get the ways 0, 0.25, 0.5, 0.75 and 1. From 0.2 to 0.6 that makes 0.2,
        // 0.3, 0.4, 0.5 and 0.6, or the reverse when decreasing. The order tells which fixture
        // gets which.
        const float way = static_cast<float>(i) / static_cast<float>(order.size() - 1);
        axis.positions[order[i]] = std::lerp(range.low, range.high, isDecreasing ? 1 - way : way);
    }
    slider.SetRange(range); // The text speaks of it.
    SendPositions(axis, axis.positions);
    return true;
}

// Scales the stored positions into the new range but doesn't overwrite them. If it did, a range
// dragged down to nothing would lose the proportions for good. Positions 0.2, 0.3 and 0.6 in a
// range from 0 to 1 become 0, 0.25 and 1; when all are equal, they go to the lower end.
void AxisWell::OnSliderRangeChanged(GxUiSlider& slider, const SliderRange& range, bool) {
    const Axis& axis = GetAxis(slider);
    const auto [low, high] = std::ranges::minmax(axis.positions);
    std::vector<float> positions;
    for (const float position : axis.positions)
        positions.push_back(
            std::lerp(range.low, range.high, high > low ? (position - low) / (high - low) : 0));
    SendPositions(axis, positions);
}

} // namespace UI::Support::ControlPane
