/*
 * Converts between RGB and hue, saturation and value, with the hue circle counted in sixths: red
 * at 0, green at 2, blue at 4.
 */
#include "UI/Support/ControlPane/HsvColor.h"

#include "Core/Types/PackedColor.h"

#include <algorithm>
#include <cmath>

namespace UI::Support::ControlPane {

using Core::Types::Composite::Vector3f;

HsvColor HsvColor::FromRgb(const Vector3f& rgb) {
    const auto [red, green, blue] = rgb;
    const float largest = std::max({red, green, blue});
    const float range = largest - std::min({red, green, blue});
    // Greys would divide by 0.
    if (!(largest > 0) || range == 0)
        return {0, 0, largest};
    // Adding 6 keeps hues just below red from going negative: 1, 0, 0.5 gives 5.5 sixths.
    const float sixths = largest == red     ? std::fmod((green - blue) / range + 6, 6.0f)
                         : largest == green ? (blue - red) / range + 2
                                            : (red - green) / range + 4;
    return {sixths / 6, range / largest, largest};
}

Vector3f HsvColor::ToRgb() const {
    const float sixths = std::fmod(hue * 6, 6.0f);
    const auto getComponent =
        [&](float fullAt) { // It is full for a sixth to both sides, and fades in the next.
            // Measured the short way round the circle. At 1.5 sixths and full saturation, red is
            // 1.5 away and gets half, green is full and blue 0.
            const float distance = std::abs(std::remainder(sixths - fullAt, 6.0f));
            return value * (1 - saturation * std::clamp(distance - 1, 0.0f, 1.0f));
        };
    return {getComponent(0), getComponent(2), getComponent(4)};
}

Core::Types::Color HsvColor::ToColor() const {
    return Core::Types::PackColor(ToRgb());
}

} // namespace UI::Support::ControlPane
