#pragma once

#include "UI/Gx/Frame/RenderTargets.h"

namespace UI::Gx {

class ProjectRenderer;
class RenderResources;
struct CameraViewParameters;
struct ViewState;

/// Draws everything that light passes through over the lit picture of the rest, of which `used` is drawn.
void RenderGlass(CommandBuffer& buffer, const RenderResources& resources, ProjectRenderer& objects,
                 const RenderTargets& targets, ViewState& view, const CameraViewParameters& camera,
                 const RenderTargets::Size& used);

} // namespace UI::Gx
