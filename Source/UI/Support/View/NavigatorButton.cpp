/*
 * Paints a button as a stack of layers in one tint, and finds tints light enough to be seen on
 * black. Draw turns the button's state into a look, and DrawPlate paints that look. Neither checks
 * contrast: they take the tint as it comes, so it has to go through GetIconTint beforehand.
 */
#include "UI/Support/View/NavigatorButton.h"

#include "Core/Types/PackedColor.h"

#include <cmath>

namespace UI::Support {

using Core::Types::Color;
using Core::Types::Composite::Vector3f;

namespace {

/// Relative luminance, 0 to 1.
float GetLuminance(Color color) {
    // The weights hold for linear light only, so each sRGB byte goes through the table first.
    const auto& linear = Core::Types::GetSrgbToLinearTable();
    return 0.2126f * linear[color.GetRed()] + 0.7152f * linear[color.GetGreen()] +
           0.0722f * linear[color.GetBlue()];
}

} // namespace

// Mixes in white step by step and returns the first tint that reaches the contrast even when
// dimmed, so a colour that is light enough stays unchanged. The luminance needed is 5.5 * 0.05 -
// 0.05 = 0.225.
Color NavigatorButton::GetIconTint(Color color) {
    constexpr float Contrast = 5.5f; ///< of an icon at rest, on black
    constexpr float AtRest = 0.75f;
    constexpr float Flare = 0.05f;
    for (uint32_t white = 0;; ++white) {
        const auto mix = [white](uint32_t channel) {
            // Rounds to nearest: channel 155 with white 51 gives 155 + 5227 / 255 = 175.
            return static_cast<uint8_t>(channel + ((255 - channel) * white + 127) / 255);
        };
        const Color tint = Color::FromBytes(mix(color.GetRed()), mix(color.GetGreen()), mix(color.GetBlue()));
        // At 255 the tint is pure white, which ends the loop whatever the contrast.
        if (white == 255 || (GetLuminance(Dim(tint, AtRest)) + Flare) / Flare >= Contrast)
            return tint;
    }
}

void NavigatorButton::DrawPlate(const GxUiRenderContext& context, DrawingState state, const Rectangle& place,
                                const Image* plate, const Image* icon, const Look& look) {
    constexpr uint8_t RestingAlpha = 6;
    constexpr uint8_t LitAlpha = 22;
    const auto draw = [&](const Image* texture, Color color, PrimitiveBlending blending) {
        state.texture = texture;
        state.color = color;
        state.blending = blending;
        context.buffer.AddRectangle(state, static_cast<float>(place.left), static_cast<float>(place.top),
                                    static_cast<float>(place.GetWidth()),
                                    static_cast<float>(place.GetHeight()));
        // Puts the next rectangle above this one; the state is a copy, so the caller's layer
        // stays.
        ++state.layer;
    };
    draw(plate, 0xFF000000, PrimitiveBlending::Alpha);
    const uint32_t alpha = look.isLit ? LitAlpha : RestingAlpha;
    // Swaps the tint's own alpha for the faint one, and adds light to the black beneath.
    draw(plate, (look.tint.value & 0xFFFFFF) | alpha << 24, PrimitiveBlending::Additive);
    if (icon)
        draw(icon, Dim(look.tint, look.iconIntensity), PrimitiveBlending::Alpha);
}

void NavigatorButton::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    const GxUiStyle& style = GetSpace().style;
    const bool isHovered = IsMouseInside();
    // Pressed with the pointer moved off, it looks at rest again.
    const float intensity = !isEnabled                 ? style.disabledIntensity
                            : IsPressed() && isHovered ? style.activeIntensity
                                                       : style.normalIntensity;
    DrawPlate(context, state, GetLocalRect(), context.resources.images.roundPlate.Get(), icon.Get(),
              {.tint = tint_, .isLit = isEnabled && isHovered && !IsPressed(), .iconIntensity = intensity});
}

} // namespace UI::Support
