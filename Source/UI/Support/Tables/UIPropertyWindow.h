#pragma once

#include "UI/Support/Tables/UIProperty.h"
#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

/// Shows the value of a property in a table that lies in a view.
class UIPropertyWindow : public GxUiWindow {
public:
    /// What all cells of a row share.
    struct Look {
        Core::Types::Color textColor;
        Core::Types::Color selectedTextColor;
        int32_t textSize = 16; ///< of a line, at 96 DPI
        bool isSelected = false;
    };

    /// The row keeps the look and the property, and outlives the window.
    UIPropertyWindow(GxUiWindow& parent, const UIProperty& property, const Look& look)
        : GxUiWindow(parent, Plain), property_(property), look_(look) {}

    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

private:
    const UIProperty& property_;
    const Look& look_;
};

} // namespace UI::Support
