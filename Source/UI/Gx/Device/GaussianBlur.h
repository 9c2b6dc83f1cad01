#pragma once

#include "UI/Gx/Device/RenderCommandEncoder.h"

#include <cstdint>

namespace UI::Gx {

class RenderResources;

/// A blur in two passes: along the rows into a texture between, and then along the columns.
struct GaussianBlur {
    enum class Kind {
        Color,        ///< red, green and blue. It stops at edges in the depth; alpha becomes the distance.
        ClampedColor, ///< the same without a depth, and safe from broken texels; alpha becomes 1
    };

    Kind kind = Kind::Color;
    Ref<TextureHandle> source = {};
    Ref<TextureHandle> between = {};
    Ref<TextureHandle> destination = {};
    Ref<TextureHandle> depth = {};                    ///< laid out like the source,
    const RenderCommandEncoder::View* view = nullptr; ///< and what it was drawn with
    uint32_t width = 0;                               ///< of the source
    uint32_t height = 0;
    uint32_t radius = 0; ///< texels; 0 copies
    /// Only this part, from the upper left corner, is drawn; beside it lies black. 0: everything.
    uint32_t usedWidth = 0;
    uint32_t usedHeight = 0;
};

void GaussianBlurPass(CommandBuffer& buffer, const RenderResources& resources, const GaussianBlur& blur);

} // namespace UI::Gx
