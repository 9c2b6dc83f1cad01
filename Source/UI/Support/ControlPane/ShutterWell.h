#pragma once

#include "UI/Support/ControlPane/Well.h"
#include "UI/Support/Widgets/GxUiSlider.h"

namespace UI::Support::ControlPane {

/// Closes the shutters of a light source at the left end of its slider, and opens them at the right one.
/// Between these they strobe, the faster the farther right.
class ShutterWell : public Well, private GxUiSliderHandler {
public:
    ShutterWell(FixtureWindow& column, const FixtureFeatures::LightSource& light);

    void Refresh() override;
    void EnableSliders(bool areEnabled) override;

private:
    void OnSliderValueChanged(GxUiSlider& slider, float position, bool isFirst) override;
    void UpdateTexts() override;

    bool IsClosedAt(float position) const { return position < end_; }
    bool IsOpenAt(float position) const { return position > 1 - end_; }
    float GetFrequency(float position) const;
    float GetPosition(const Model::RealTime::ShutterState& shutter) const;

    const FixtureFeatures::LightSource& light_;
    const float end_; ///< The part of the slider at each end that doesn't strobe.
    const Ref<GxUiLabel> text_;
    const Ref<GxUiSlider> slider_;
};

} // namespace UI::Support::ControlPane
