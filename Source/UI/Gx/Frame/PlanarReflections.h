#pragma once

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Frame/RenderTargets.h"

namespace UI::Gx {

class EnvironmentLighting;
class RenderResources;
struct ViewState;

/// What the mirrors of a view show. For each of them the whole scene is drawn once more, seen through it; its
/// part of that picture is kept, and surfaces in its plane shine with it.
class PlanarReflections {
public:
    PlanarReflections(RenderResources& resources, const RenderTargets& targets)
        : resources_(resources), targets_(targets) {}

    /// Before the first mirror of a frame.
    void Begin(CommandBuffer& buffer) const;

    // Of a view that is seen through a mirror

    /// Leaves a depth at which nothing can be drawn beside the mirror.
    void Open(CommandBuffer& buffer, const ViewState& view, const RenderTargets::Size& size) const;
    /// Takes the lit picture, where no other mirror is nearer.
    void Keep(CommandBuffer& buffer, const ViewState& view, const RenderTargets::Size& size) const;

    // Of the view itself

    /// Adds to the light of surfaces, like that of lamps. The light of the environment has to be there. Soft
    /// light comes later, and only as much as alpha says: polished metals show their picture instead.
    void DrawLighting(RenderCommandEncoder& encoder, const ViewState& view,
                      const EnvironmentLighting& environment) const;

private:
    void DrawMirror(RenderCommandEncoder& encoder, const ViewState& view,
                    const RenderTargets::Size& size) const;

    RenderResources& resources_;
    const RenderTargets& targets_;
};

} // namespace UI::Gx
