/*
 * A right-aligned label that formats a bound document number afresh in each Draw, so it needs no
 * notice when the number changes.
 */
#pragma once

#include "Core/Types/Expression.h"
#include "UI/Support/Widgets/GxUiBoundNumber.h"
#include "UI/Support/Widgets/GxUiLabel.h"

namespace UI::Support {

/// Shows a number of the document with its unit, whoever changes it.
class GxUiDocumentPropertyExpressionLabel : public GxUiLabel {
public:
    using Kind = Core::Types::Expression::Kind;

    GxUiDocumentPropertyExpressionLabel(GxUiWindow& parent, GxUiBoundNumber::Property& property, Kind kind)
        : GxUiLabel(parent, {}, Alignment::Right), number_(GetSpace(), property), kind_(kind) {}

    void Draw(const GxUiRenderContext& context, const DrawingState& state) override {
        // Overwrites the label's public text, so one set from outside lasts only until the next
        // Draw.
        text = Core::Types::Expression::FormatValue(number_.Get(), kind_, false, true);
        GxUiLabel::Draw(context, state);
    }

private:
    const GxUiBoundNumber number_;
    const Kind kind_;
};

} // namespace UI::Support
