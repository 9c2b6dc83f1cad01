#include "UI/Support/Widgets/GxUiDocumentPropertySlider.h"

#include <algorithm>

namespace UI::Support {

/// A number beyond the limits is shown at the nearer one, where the thumb can still be reached.
void GxUiDocumentPropertySlider::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    const float width = maximum_ - minimum_;
    SetValue(width != 0 ? std::clamp((number_.Get() - minimum_) / width, 0.0f, 1.0f) : 0);
    GxUiSlider::Draw(context, state);
}

void GxUiDocumentPropertySlider::OnSliderValueChanged(GxUiSlider&, float value, bool isFirst) {
    number_.Set(minimum_ + value * (maximum_ - minimum_), isFirst);
}

} // namespace UI::Support
