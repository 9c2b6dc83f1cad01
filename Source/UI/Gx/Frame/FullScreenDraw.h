#pragma once

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Frame/RenderTargets.h"

#include <array>

namespace UI::Gx {

class RenderResources;

/// One draw that covers the target or a part of it, in a pass of its own.
struct FullScreenDraw {
    using Size = RenderTargets::Size;
    using View = RenderCommandEncoder::View;

    Ref<TextureHandle> target; ///< for colour or depth
    Ref<ProgramHandle> program;
    std::array<Ref<TextureHandle>, 8> textures = {};
    Size size = {};    ///< of the part; 0: everything
    uint32_t left = 0; ///< corner of the part
    uint32_t top = 0;
    bool adds = false;                     ///< to what is there, instead of replacing it
    bool writesCodes = false;              ///< of colours, and not linear light
    const View* view = nullptr;            ///< for programs that ask for places
    Ref<ProgramHandle> vertexProgram = {}; ///< other than "ScreenspaceVS"
};

void DrawFullScreen(CommandBuffer& buffer, const RenderResources& resources, const FullScreenDraw& draw,
                    const void* parameters = nullptr, uint32_t parametersSize = 0);

template <typename Parameters>
void DrawFullScreen(CommandBuffer& buffer, const RenderResources& resources, const FullScreenDraw& draw,
                    const Parameters& parameters) {
    DrawFullScreen(buffer, resources, draw, &parameters, sizeof(parameters));
}

} // namespace UI::Gx
