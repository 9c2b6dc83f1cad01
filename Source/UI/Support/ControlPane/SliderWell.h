#pragma once

#include "UI/Support/ControlPane/Well.h"
#include "UI/Support/Widgets/GxUiSlider.h"

namespace UI::Support::ControlPane {

/// A well that sets features by one slider each. Most wells are of this kind: `FixtureWindow::AddWells` says
/// what tells them apart.
class SliderWell : public Well, private GxUiSliderHandler {
public:
    /// The feature, and its values at the ends of the slider.
    struct Control {
        uint32_t feature = 0;
        float from = 0;
        float to = 1;
    };
    struct Definition {
        PaneStyle::Image icon;
        String title;
        std::vector<Control> controls;    ///< Two are the horizontal and the vertical one.
        std::vector<uint32_t> indexes{0}; ///< Those that are set together, such as cells.
        float textFactor = 100;           ///< What the text says for a value of 1.
        String textFormat{U"{0}%"};
        bool followsEnabledState = true; ///< Otherwise the user may always set it.
        int32_t titleStretch = 3;        ///< The title's share of the room, of which the value has 2.
        /// When the fixtures say how far each control goes to both sides. 0 leaves nothing to set.
        std::function<std::vector<float>()> findLimits{};
    };

    SliderWell(FixtureWindow& column, Definition definition);

    void Update() override;
    void Refresh() override;
    void EnableSliders(bool areEnabled) override;

private:
    struct Slider {
        Ref<GxUiLabel> text;
        Ref<GxUiSlider> slider;
    };

    void OnSliderValueChanged(GxUiSlider& slider, float value, bool isFirst) override;
    void UpdateTexts() override;

    Definition definition_;
    std::vector<Slider> sliders_; ///< Of each control.
};

} // namespace UI::Support::ControlPane
