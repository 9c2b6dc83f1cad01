#pragma once

#include "Core/Types/Color.h"

#include <optional>

namespace UI::Support::ControlPane {

/// A colour as the sliders of the pane set it. All parts go from 0 to 1; a hue of 1 is that of 0 again.
struct HsvColor {
    static HsvColor FromRgb(const Core::Types::Composite::Vector3f& rgb);
    Core::Types::Composite::Vector3f ToRgb() const;
    Core::Types::Color ToColor() const;
    /// None for white and greys, which may have been any colour. What channels of 8 bits make of white is up
    /// to 2.5 % off.
    std::optional<float> FindHue() const { return saturation > 0.03f ? std::optional(hue) : std::nullopt; }

    float hue = 0; ///< 0 for greys.
    float saturation = 0;
    float value = 0;
};

} // namespace UI::Support::ControlPane
