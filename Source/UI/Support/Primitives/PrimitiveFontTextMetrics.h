#pragma once

#include "Model/Base/Scenery/TextMetrics.h"
#include "UI/Support/Primitives/PrimitiveFont.h"

namespace UI::Support {

/// Tells the model how wide the texts are that views draw with a font.
class PrimitiveFontTextMetrics : public Model::Base::TextMetrics {
public:
    /// The scale makes a line 1 high: 1/128 for a font of 128 pixels.
    PrimitiveFontTextMetrics(Core::Types::Ref<PrimitiveFont> font, float scale)
        : font_(std::move(font)), scale_(scale) {}

    float MeasureText(const Core::Types::String& text) const override {
        return font_->MeasureText(text, scale_);
    }

private:
    const Core::Types::Ref<PrimitiveFont> font_;
    const float scale_;
};

} // namespace UI::Support
