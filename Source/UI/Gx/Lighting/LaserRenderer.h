#pragma once

#include "UI/Gx/Device/Handles.h"

namespace UI::Gx {

class LightSourceGroup;
class RenderCommandEncoder;
class RenderResources;
struct HazePass;

/// Draws what lasers leave in haze: thin sheets, which the samples of other beams would miss.
class LaserRenderer {
public:
    explicit LaserRenderer(RenderResources& resources);

    /// Adds the light of a group of lasers. The encoder has the view and what Haze.glsl reads.
    void Draw(RenderCommandEncoder& encoder, const LightSourceGroup& group, const HazePass& pass) const;

private:
    RenderResources& resources_;
    const Ref<VertexLayoutHandle> layout_;
};

} // namespace UI::Gx
