/*
 * Lays the heatmap over a finished picture in two passes. The first draws the heatmap phase of the
 * bodies into a target borrowed from the frame, and the second carries that to `output` along with
 * the limits of the colours. What the reflections' target held is lost, and `view.phase` stays
 * changed, so whoever draws next has to set its own.
 */
#include "UI/Gx/Frame/Heatmap.h"

#include "Model/Base/Cameras/RenderingSettings.h"
#include "Model/Base/Project/Project.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/View/ViewState.h"

#include <algorithm>

namespace UI::Gx {

namespace {

/// What the colours span. Both ends may be equal, or the other way round.
std::pair<float, float> GetRange(const Model::Base::RenderingSettings& settings) {
    // Limits of 500 and 100 give 100 to 500. Equal ones, say 300 and 300, are spread to 299.5 and
    // 300.5, so that the range has a width.
    const auto [least, most] = std::minmax({settings.heatmapMinimum.Get(), settings.heatmapMaximum.Get()});
    return least == most ? std::pair(least - 0.5f, most + 0.5f) : std::pair(least, most);
}

} // namespace

void RenderHeatmap(CommandBuffer& buffer, const RenderResources& resources, ProjectRenderer& objects,
                   const RenderTargets& targets, ViewState& view, const RenderTargets::Size& used,
                   const Ref<TextureHandle>& output) {
    {
        RenderPassDescriptor pass;
        pass.colors[0].texture = targets[Target::Reflections];
        pass.depth.texture = targets[Target::Depth];
        pass.depth.loadAction = LoadAction::Load;
        RenderCommandEncoder encoder(buffer, pass);
        encoder.SetViewport(0, 0, static_cast<float>(used.width), static_cast<float>(used.height));
        const RenderCommandEncoder::View eye{view.view, view.projection};
        encoder.SetViews({&eye, 1});
        view.phase = DrawPhase::Heatmap;
        objects.GetBodies().DrawHeatmap(encoder, view, objects.GetLights());
    }
    const auto [least, most] = GetRange(*objects.GetProject().renderingSettings.Get());
    const RenderTargets::Size full = targets.GetFrameSize();
    // Only a corner of the targets is drawn: 960 by 540 of 1920 by 1080 gives 0.5 and 0.5.
    const float block[4] = {static_cast<float>(used.width) / static_cast<float>(full.width),
                            static_cast<float>(used.height) / static_cast<float>(full.height), least, most};
    RenderPassDescriptor pass;
    pass.colors[0].texture = output;
    // The picture is there already and has to stay where no focus plane covers it.
    pass.colors[0].loadAction = LoadAction::Load;
    RenderCommandEncoder encoder(buffer, pass);
    encoder.state.vertexProgram = resources.programs.screenspaceVS;
    encoder.state.fragmentProgram = resources.programs.heatmapProcessingFS;
    encoder.state.textures = {targets[Target::Reflections]};
    encoder.state.fragmentParametersA = encoder.AddParameters(block, sizeof(block));
    encoder.Draw(Primitive::TriangleList, 3, 0);
}

} // namespace UI::Gx
