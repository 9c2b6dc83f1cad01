#pragma once

#include "Core/Types/Color.h"

#include <cstdint>

namespace UI::Support {

/// What all widgets of a space look like. Lengths are for 96 DPI.
struct GxUiStyle {
    using Color = Core::Types::Color;

    /// For light grounds. The first values are for dark ones.
    static GxUiStyle CreateLight();

    int32_t textSize = 16; ///< of a line
    int32_t sliderTrackThickness = 7;
    int32_t sliderThumbWidth = 6;
    int32_t sliderThumbHeight = 17;
    int32_t scrollbarThickness = 14;

    Color hoverColor = 0x10FFFFFF; ///< added below what the pointer is over
    Color foregroundColor = 0xFFFFFFFF;
    Color fillColor = 0xFF808080;  ///< of a slider's track, up to the value
    Color trackColor = 0xFF000000; ///< of sliders, and around thumbs
    Color selectionColor = 0xFF6E776E;
    Color invalidTextColor = 0xFFFF5C5C;
    Color backgroundColor = 0xD2000000; ///< of edit boxes

    float disabledIntensity = 0.4f;
    float normalIntensity = 0.75f;
    float activeIntensity = 1; ///< pressed or dragged

    bool isLight = false;

    /// The colour with less contrast to the ground: darker on a dark one, lighter on a light one.
    Color Dim(Color color, float intensity) const;
};

} // namespace UI::Support
