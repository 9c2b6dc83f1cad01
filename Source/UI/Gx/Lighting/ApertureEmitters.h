#pragma once

namespace UI::Gx {

class LightSources;
class RenderCommandEncoder;
class RenderResources;
struct ViewState;

// The openings of lamps, as bodies of their own: lenses, the cells of bars, tubes.

/// As surfaces: they are glass, whether the lamp is on or off.
void RenderApertureGBuffer(RenderCommandEncoder& encoder, const ViewState& view, RenderResources& resources,
                           const LightSources& lights);
/// What shines out of them, on top of the lit picture.
void RenderApertureEmitters(RenderCommandEncoder& encoder, const ViewState& view, RenderResources& resources,
                            const LightSources& lights);

} // namespace UI::Gx
