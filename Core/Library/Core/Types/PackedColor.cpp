/*
 * Turns colour arithmetic in floating point into bytes, rounding to the nearest.
 */
#include "Core/Types/PackedColor.h"

namespace Core::Types {

Color PackColor(const Composite::Vector3f& rgb) {
    // The cast cuts off, hence the added half: 0.5 becomes 127.5, then 128. Components outside 0
    // to 1 don't fit the byte.
    const auto round = [](float component) { return static_cast<uint8_t>(component * 255 + 0.5f); };
    return Color::FromBytes(round(rgb.x), round(rgb.y), round(rgb.z));
}

Color Dim(Color color, float intensity) {
    const auto dim = [intensity](uint8_t channel) {
        return static_cast<uint8_t>(static_cast<float>(channel) * intensity + 0.5f);
    };
    return Color::FromBytes(dim(color.GetRed()), dim(color.GetGreen()), dim(color.GetBlue()),
                            color.GetAlpha());
}

} // namespace Core::Types
