#pragma once

#include "UI/Support/ControlPane/Well.h"
#include "UI/Support/Widgets/GxUiSlider.h"

namespace UI::Support::ControlPane {

/// Where the fixtures point: a slider for each axis. One that is pulled apart spreads them over a range, from
/// one end of the rig to the other.
class AxisWell : public Well, private GxUiSliderHandler {
public:
    explicit AxisWell(FixtureWindow& column);

    void Update() override;
    void Refresh() override;
    void EnableSliders(bool areEnabled) override;

private:
    struct Axis {
        uint32_t feature = 0;
        uint32_t index = 0;
        Ref<GxUiLabel> text;
        Ref<GxUiSlider> slider;
        std::optional<SliderRange> limits{}; ///< In degrees; none when the fixtures differ.
        /// Of each fixture, from 0 to 1. While the range is dragged they keep their proportions in it.
        std::vector<float> positions{};
    };

    void AddAxis(const FixtureFeatures::Cells& axes, uint16_t number, uint32_t feature, const String& title);
    std::optional<SliderRange> FindLimits(const Axis& axis) const;
    Axis& GetAxis(const GxUiSlider& slider);
    void SendPositions(const Axis& axis, const std::vector<float>& positions);

    void OnSliderValueChanged(GxUiSlider& slider, float value, bool isFirst) override;
    bool OnSliderRangeRequested(GxUiSlider& slider, const SliderRange& range, bool isDecreasing,
                                bool isFirst) override;
    void OnSliderRangeChanged(GxUiSlider& slider, const SliderRange& range, bool isFirst) override;
    void UpdateTexts() override;

    std::vector<Axis> axes_;
};

} // namespace UI::Support::ControlPane
