#pragma once

#include "UI/Support/ControlPane/Well.h"
#include "UI/Support/Widgets/GxUiSlider.h"

#include <array>

namespace UI::Support::ControlPane {

/// Cuts the beam: four blades, or barn doors, which the user drags in a picture of it, and how far they turn
/// together.
class FramingWell : public Well, private GxUiSliderHandler {
public:
    explicit FramingWell(FixtureWindow& column);
    ~FramingWell() override;

    void Refresh() override;
    void EnableSliders(bool areEnabled) override;

private:
    class Picture;

    struct Blade {
        bool isKnown = false; ///< Not while the fixtures differ.
        float insertion = 0;  ///< Up to 1, in the middle of the beam.
        float angle = 0;      ///< In degrees.
    };

    Blade ReadBlade(uint32_t index) const;
    /// All that are known.
    void SendBlades();
    void OnSliderValueChanged(GxUiSlider& slider, float value, bool isFirst) override;
    void UpdateTexts() override;

    std::array<Blade, 4> blades_; ///< At the top, at the left, at the bottom, at the right.
    const Ref<Picture> picture_;
    // With a rotation
    Ref<GxUiLabel> rotationText_;
    Ref<GxUiSlider> rotation_;
};

} // namespace UI::Support::ControlPane
