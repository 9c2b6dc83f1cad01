/*
 * Derives the light look from the dark defaults, whose sizes and intensities it keeps, and weakens
 * colours by drawing them towards black or white.
 */
#include "UI/Support/Widgets/GxUiStyle.h"

#include <algorithm>

namespace UI::Support {

using Core::Types::Color;

GxUiStyle GxUiStyle::CreateLight() {
    GxUiStyle style;
    style.hoverColor = 0x10000000;
    style.foregroundColor = 0xFF000000;
    style.fillColor = 0xFFE5E5E5;
    style.trackColor = 0xFFFFFFFF;
    style.selectionColor = 0xFFEDE9ED;
    style.invalidTextColor = 0xFFFF0000;
    style.backgroundColor = 0xAAFFFFFF;
    style.isLight = true;
    return style;
}

Color GxUiStyle::Dim(Color color, float intensity) const {
    const float ground = isLight ? 255 : 0;
    const auto dim = [&](uint8_t channel) {
        // At an intensity of 0.4, a channel of 255 falls to 102 on a dark ground, and one of 0
        // rises to 153 on a light one.
        const float value = ground + (static_cast<float>(channel) - ground) * intensity;
        return static_cast<uint8_t>(std::clamp(value + 0.5f, 0.0f, 255.0f));
    };
    return Color::FromBytes(dim(color.GetRed()), dim(color.GetGreen()), dim(color.GetBlue()),
                            color.GetAlpha());
}

} // namespace UI::Support
