#pragma once

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Frame/RenderTargets.h"

namespace UI::Gx {

class RenderResources;

/// Fills `Target::Ssao`: how much light from all around reaches the surfaces. It is drawn in half the size,
/// from the depth and the normals of the frame, of which `used` was drawn.
void RenderAmbientOcclusion(CommandBuffer& buffer, const RenderResources& resources,
                            const RenderTargets& targets, const RenderCommandEncoder::View& view,
                            const RenderTargets::Size& used, bool isSoftware);

} // namespace UI::Gx
