#pragma once

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/ShaderProgramCache.h"
#include "UI/Gx/Lighting/ShadowTechnique.h"

#include <cstdint>
#include <optional>

namespace UI::Gx {

class LightSourceGroup;
struct LightSourceCategory;
struct RenderOptions;

/// What all lamps have in common that are drawn in haze.
struct HazePass {
    const RenderOptions& options;
    uint32_t width = 0; ///< in pixels
    uint32_t height = 0;
    ShadowTechnique technique = ShadowTechnique::None;
    /// Of the project, dense or not: so no program is new when a hazer opens.
    uint32_t volumes = 1;
    bool hasPanes = false;     ///< light before the nearest pane goes into a second target
    bool isReflection = false; ///< haze begins at the mirror

    /// In milliseconds, for lasers that flicker.
    std::optional<uint32_t> laserTime = {};

    // Along a ray

    int32_t beamSamples = 0;
    int32_t omniSamples = 0;
};

bool CanShineInHaze(const LightSourceCategory& lights);
/// Whether there is anything to draw now.
bool ShinesInHaze(const LightSourceGroup& group);

/// Adds the light that haze sends to the eye. The encoder has the view and what Haze.glsl reads. Lasers are
/// drawn in another way.
void DrawLightInHaze(RenderCommandEncoder& encoder, ShaderProgramCache& programs,
                     const LightSourceGroup& group, const HazePass& pass);

} // namespace UI::Gx
