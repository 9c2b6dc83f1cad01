#pragma once

#include "UI/Gx/Frame/RenderTargets.h"

namespace UI::Gx {

class ProjectRenderer;
class RenderResources;
struct ViewState;

/// Covers the focus planes in the finished picture with colours that say how many lux arrive there. It was
/// drawn from `used` of the frame's targets.
void RenderHeatmap(CommandBuffer& buffer, const RenderResources& resources, ProjectRenderer& objects,
                   const RenderTargets& targets, ViewState& view, const RenderTargets::Size& used,
                   const Ref<TextureHandle>& output);

} // namespace UI::Gx
