#include "UI/Gx/Lighting/LightingPrograms.h"

#include "UI/Gx/Lighting/LightSourceGroup.h"

namespace UI::Gx {

namespace {

const char* GetDefine(ShadowTechnique technique) {
    return technique == ShadowTechnique::Variance ? "USE_VSM" : "USE_MSM32";
}

Ref<ProgramHandle> GetProgram(ShaderProgramCache& cache, const char* name,
                              const std::vector<const char*>& defines) {
    return cache.GetProgram({.kind = ProgramKind::Fragment, .name = name, .defines = &defines});
}

} // namespace

Ref<ProgramHandle> GetBeamLightingProgram(ShaderProgramCache& cache, const LightSourceCategory& lights,
                                          ShadowTechnique technique) {
    const bool hasPicture = lights.lightKind == LightKind::Picture;
    return GetProgram(cache, "DeferredBeamLightShadingFS",
                      {hasPicture ? "USE_SINGLE_MASKED_APERTURE" : "USE_MULTI_APERTURE",
                       lights.hasBarnDoors ? "USE_FRAMING" : "DONT_USE_FRAMING",
                       lights.spins ? "USE_VORTEX" : "DONT_USE_VORTEX", GetDefine(technique)});
}

Ref<ProgramHandle> GetOmniLightingProgram(ShaderProgramCache& cache, const LightSourceCategory& lights,
                                          ShadowTechnique technique) {
    return GetProgram(cache, "DeferredOmniLightShadingFS",
                      {GetDefine(technique), lights.hasTubes ? "OMNI_PIXEL_TUBE" : "OMNI_STANDARD"});
}

} // namespace UI::Gx
