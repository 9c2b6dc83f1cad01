/*
 * Draws the light of one group of lamps in haze, on top of what is there. Usually a single draw
 * takes all samples along the view. Tiled stills are split into squares of the image and ranges of
 * samples instead, and blending adds the ranges up.
 */
#include "UI/Gx/Lighting/HazeLighting.h"

#include "UI/Gx/Lighting/LightSourceGroup.h"
#include "UI/Gx/Lighting/LightingPrograms.h"
#include "UI/Gx/View/ViewState.h"

#include <cstring>

namespace UI::Gx {

namespace {

/// What a single draw may do without keeping a graphics card busy for too long.
struct Tiling {
    int32_t samples;
    uint32_t side; ///< in pixels
};

/// Of stills: 0 for weak cards, 1 for strong ones.
Tiling GetTiling(const LightSourceCategory& lights, int tiling) {
    const bool isWeak = tiling == 0;
    if (lights.kind == LightListKind::Omni)
        return isWeak ? Tiling{128, 256} : Tiling{128, 512};
    // A higher cell limit gets smaller draws: strong cards take 16 samples on 1024 pixels up to a
    // limit of 1, 16 on 512 up to 63, and 8 on 256 beyond.
    if (lights.cellLimit <= 1)
        return isWeak ? Tiling{8, 256} : Tiling{16, 1024};
    if (lights.cellLimit > 63)
        return isWeak ? Tiling{4, 64} : Tiling{8, 256};
    return isWeak ? Tiling{6, 128} : Tiling{16, 512};
}

} // namespace

bool CanShineInHaze(const LightSourceCategory& lights) {
    return lights.kind != LightListKind::Glows;
}

bool ShinesInHaze(const LightSourceGroup& group) {
    return CanShineInHaze(group.category) && group.IsAnyActive();
}

void DrawLightInHaze(RenderCommandEncoder& encoder, ShaderProgramCache& programs,
                     const LightSourceGroup& group, const HazePass& pass) {
    encoder.SetLights(group.lightList);
    // The size has to match the two integers that each draw copies into the per-draw data.
    encoder.SetListOptions(false, false, 2 * sizeof(int32_t));
    encoder.SetBlendFunction(BlendFactor::One, BlendFactor::One, BlendFactor::One, BlendFactor::Zero);
    encoder.state.vertexProgram = programs.GetProgram({.name = "VolumetricLightingVS"});
    encoder.state.fragmentProgram = GetHazeProgram(programs, group.category, pass);
    const auto draw = [&](int32_t first, int32_t count) {
        const int32_t samples[] = {first, count};
        std::memcpy(encoder.perDrawData.data(), samples, sizeof(samples));
        encoder.Draw(Primitive::TriangleList, 3, 0);
    };
    const int32_t samples = group.category.kind == LightListKind::Omni ? pass.omniSamples : pass.beamSamples;
    if (!pass.options.IsTiled()) {
        draw(0, samples);
        return;
    }
    const Tiling tiling = GetTiling(group.category, pass.options.stillTiling);
    const auto side = static_cast<int32_t>(tiling.side);
    // An image of 1920 by 1080 with a side of 512 has 4 by 3 tiles. With 64 samples in steps of
    // 16, each takes 4 draws, 48 in all.
    for (uint32_t y = 0; y < pass.height; y += tiling.side) {
        for (uint32_t x = 0; x < pass.width; x += tiling.side) {
            encoder.state.scissor = {true, static_cast<int32_t>(x), static_cast<int32_t>(y), side, side};
            for (int32_t first = 0; first < samples; first += tiling.samples)
                draw(first, tiling.samples);
            // Flushed after each tile, so the work goes out in portions and not as one long piece.
            encoder.Flush();
        }
    }
    // Without this, later draws of the encoder would be cut to the last tile.
    encoder.state.scissor = {};
}

} // namespace UI::Gx
