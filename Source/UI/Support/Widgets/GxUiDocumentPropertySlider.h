#pragma once

#include "UI/Support/Widgets/GxUiBoundNumber.h"
#include "UI/Support/Widgets/GxUiSlider.h"

namespace UI::Support {

/// Shows a number of the document between two others, whoever changes it. What the user drags is written at
/// once, and a whole drag is one step of undo.
class GxUiDocumentPropertySlider : private GxUiSliderHandler, public GxUiSlider {
public:
    GxUiDocumentPropertySlider(GxUiWindow& parent, GxUiBoundNumber::Property& property, float minimum,
                               float maximum)
        : GxUiSlider(parent, *this), number_(GetSpace(), property), minimum_(minimum), maximum_(maximum) {}

    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

private:
    void OnSliderValueChanged(GxUiSlider& slider, float value, bool isFirst) override;

    GxUiBoundNumber number_;
    const float minimum_;
    const float maximum_;
};

} // namespace UI::Support
