#pragma once

#include "UI/Gx/Device/ShaderProgramCache.h"
#include "UI/Gx/Lighting/ShadowTechnique.h"

#include <vector>

namespace UI::Gx {

struct HazePass;
struct LightSourceCategory;

// Programs for the lights of a category: all of a group are drawn at once.

/// On surfaces.
Ref<ProgramHandle> GetBeamLightingProgram(ShaderProgramCache& cache, const LightSourceCategory& lights,
                                          ShadowTechnique technique);
Ref<ProgramHandle> GetOmniLightingProgram(ShaderProgramCache& cache, const LightSourceCategory& lights,
                                          ShadowTechnique technique);

/// In haze.
Ref<ProgramHandle> GetHazeProgram(ShaderProgramCache& cache, const LightSourceCategory& lights,
                                  const HazePass& pass);
Ref<ProgramHandle> GetLaserHazeProgram(ShaderProgramCache& cache, const HazePass& pass);
Ref<ProgramHandle> GetFillHazeProgram(ShaderProgramCache& cache, const HazePass& pass);
/// For the particles of jets.
Ref<ProgramHandle> GetJetLightProgram(ShaderProgramCache& cache, const LightSourceCategory& lights,
                                      ShadowTechnique technique);

/// The defines of programs that know only apertures or tubes, and shadows.
std::vector<const char*> GetLightDefines(const LightSourceCategory& lights, ShadowTechnique technique);

} // namespace UI::Gx
