/*
 * Chooses the fragment programs that light surfaces, haze and jets. Each function turns a light
 * category, a haze pass or both into a program name and a list of defines, and asks the cache for
 * that pair. Most choices have a define for either answer, so a variant is always named in full.
 * Lights of one category get the same program, which is what lets a group be drawn at once.
 */
#include "UI/Gx/Lighting/LightingPrograms.h"

#include "UI/Gx/Lighting/HazeLighting.h"
#include "UI/Gx/Lighting/LightSourceGroup.h"
#include "UI/Gx/View/ViewState.h"

#include <algorithm>

namespace UI::Gx {

namespace {

const char* GetDefine(ShadowTechnique technique) {
    // Any technique other than `Variance` ends up with the moments variant.
    return technique == ShadowTechnique::Variance ? "USE_VSM" : "USE_MSM32";
}

Ref<ProgramHandle> GetProgram(ShaderProgramCache& cache, const char* name,
                              const std::vector<const char*>& defines) {
    // Only a pointer to the defines is passed. The callers' lists are temporaries, so it is good
    // for the length of this call and no longer.
    return cache.GetProgram({.kind = ProgramKind::Fragment, .name = name, .defines = &defines});
}

const char* GetVolumesDefine(const HazePass& pass) {
    static constexpr const char* defines[] = {"SMOKE_BOX_COUNT_1", "SMOKE_BOX_COUNT_2", "SMOKE_BOX_COUNT_3",
                                              "SMOKE_BOX_COUNT_4"};
    // The clamp keeps the index inside the table: no volumes use the program for one, and seven
    // use that for four.
    return defines[std::clamp(pass.volumes, 1u, 4u) - 1];
}

const char* GetPanesDefine(const HazePass& pass) {
    return pass.hasPanes ? "TRANSP" : "NO_TRANSP";
}

const char* GetReflectionDefine(const HazePass& pass) {
    return pass.isReflection ? "REFLECTION" : "NO_REFLECTION";
}

const char* GetFramingDefine(const LightSourceCategory& lights) {
    return lights.hasBarnDoors ? "USE_FRAMING" : "DONT_USE_FRAMING";
}

const char* GetVortexDefine(const LightSourceCategory& lights) {
    return lights.spins ? "USE_VORTEX" : "DONT_USE_VORTEX";
}

const char* GetOmniDefine(const LightSourceCategory& lights) {
    return lights.hasTubes ? "OMNI_PIXEL_TUBE" : "OMNI_STANDARD";
}

} // namespace

Ref<ProgramHandle> GetBeamLightingProgram(ShaderProgramCache& cache, const LightSourceCategory& lights,
                                          ShadowTechnique technique) {
    // A laser with a picture has a program of its own, which knows neither barn doors nor spin. A
    // laser without one falls through to the common beam program with `USE_MULTI_APERTURE`.
    const bool hasPicture = lights.lightKind == LightKind::Picture;
    if (hasPicture && lights.sourceKind == LightSourceCategory::SourceKind::Laser)
        return GetProgram(cache, "DeferredLaserShadingFS", {GetDefine(technique)});
    return GetProgram(cache, "DeferredBeamLightShadingFS",
                      {hasPicture ? "USE_SINGLE_MASKED_APERTURE" : "USE_MULTI_APERTURE",
                       GetFramingDefine(lights), GetVortexDefine(lights), GetDefine(technique)});
}

Ref<ProgramHandle> GetOmniLightingProgram(ShaderProgramCache& cache, const LightSourceCategory& lights,
                                          ShadowTechnique technique) {
    return GetProgram(cache, "DeferredOmniLightShadingFS", {GetDefine(technique), GetOmniDefine(lights)});
}

Ref<ProgramHandle> GetHazeProgram(ShaderProgramCache& cache, const LightSourceCategory& lights,
                                  const HazePass& pass) {
    // Reflection, volumes and quality have no say for lights to all sides, so passes that differ
    // only in these share a program.
    if (lights.kind == LightListKind::Omni)
        return GetProgram(cache, "VolumetricOmniLightingFS",
                          {GetPanesDefine(pass), GetDefine(pass.technique), GetOmniDefine(lights)});
    // A picture always takes the masked aperture, and a bar always the separate openings. For the
    // others it depends on the pass: quality 4 gives separate openings, but 3, or 5 with simple
    // apertures, gives `USE_ANY_APERTURE`.
    const bool isDetailed = pass.options.quality >= 4 && !pass.options.simpleApertures;
    const char* const openings = lights.lightKind == LightKind::Picture ? "USE_SINGLE_MASKED_APERTURE"
                                 : lights.lightKind == LightKind::Bar || isDetailed ? "USE_MULTI_APERTURE"
                                                                                    : "USE_ANY_APERTURE";
    return GetProgram(cache, "VolumetricBeamLightingFS",
                      {GetPanesDefine(pass), GetReflectionDefine(pass), openings, GetFramingDefine(lights),
                       GetVortexDefine(lights), GetVolumesDefine(pass), GetDefine(pass.technique)});
}

Ref<ProgramHandle> GetLaserHazeProgram(ShaderProgramCache& cache, const HazePass& pass) {
    // The number of volumes and the quality make no difference here.
    return GetProgram(cache, "VolumetricLaserLightingFS",
                      {GetPanesDefine(pass), GetReflectionDefine(pass), GetDefine(pass.technique)});
}

Ref<ProgramHandle> GetFillHazeProgram(ShaderProgramCache& cache, const HazePass& pass) {
    // Takes no light category and no shadow technique, so one variant serves whatever lamps there
    // are.
    return GetProgram(cache, "VolumetricFillLightingFS", {GetPanesDefine(pass), GetVolumesDefine(pass)});
}

Ref<ProgramHandle> GetJetLightProgram(ShaderProgramCache& cache, const LightSourceCategory& lights,
                                      ShadowTechnique technique) {
    // The name hangs on the same test as the defines in `GetLightDefines`. Both have to change
    // together, or a program would get defines meant for the other kind.
    return GetProgram(cache, lights.kind == LightListKind::Omni ? "JetOmniLightFS" : "JetBeamLightFS",
                      GetLightDefines(lights, technique));
}

std::vector<const char*> GetLightDefines(const LightSourceCategory& lights, ShadowTechnique technique) {
    // Barn doors and spin are left out even if the category has them. The strings are literals, so
    // a caller may keep the list.
    if (lights.kind == LightListKind::Omni)
        return {GetDefine(technique), lights.hasTubes ? "OMNI_PIXEL_TUBE" : "OMNI_STANDARD"};
    const bool hasPicture = lights.lightKind == LightKind::Picture;
    return {hasPicture ? "USE_SINGLE_MASKED_APERTURE" : "USE_MULTI_APERTURE", GetDefine(technique)};
}

} // namespace UI::Gx
