#pragma once

#include "UI/Gx/Device/Handles.h"

#include <cstdint>

namespace UI::Gx {

class CommandBuffer;
class RenderResources;

/// A blur in two passes: along the rows into a texture between, and then along the columns. Broken texels
/// don't spread, and alpha becomes 1.
struct GaussianBlur {
    Ref<TextureHandle> source = {};
    Ref<TextureHandle> between = {};
    Ref<TextureHandle> destination = {};
    uint32_t width = 0; ///< of the source
    uint32_t height = 0;
    uint32_t radius = 0; ///< texels; 0 copies
    /// Only this part, from the upper left corner, is drawn; beside it lies black. 0: everything.
    uint32_t usedWidth = 0;
    uint32_t usedHeight = 0;
};

void GaussianBlurPass(CommandBuffer& buffer, const RenderResources& resources, const GaussianBlur& blur);

} // namespace UI::Gx
