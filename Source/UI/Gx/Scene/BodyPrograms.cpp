/*
 * Picks shader programs by what a body has and where it is drawn, and asks the program cache for a
 * kind when it is first needed. The choices become lists of defines; surface and shadow programs
 * stay in tables indexed by the same flags, so later calls only look them up. GetHeatmap has no
 * such table and asks anew at each call.
 */
#include "UI/Gx/Scene/BodyPrograms.h"

#include "UI/Gx/Lighting/LightSourceGroup.h"
#include "UI/Gx/Lighting/LightingPrograms.h"

namespace UI::Gx {

const BodyPrograms::Surface& BodyPrograms::GetSurface(bool hasTangents, bool hasTextureCoordinates,
                                                      bool hasJoints) {
    Surface& surface = surfaces_[hasTangents + 2 * hasTextureCoordinates + 4 * hasJoints];
    // MakeSurface fills the whole entry at once, so the vertex program alone tells whether it has
    // been made.
    if (!surface.vertex)
        surface = MakeSurface({hasTangents ? "USE_TANGENT_SPACE" : "DONT_USE_TANGENT_SPACE",
                               hasTextureCoordinates ? "USE_TEX_COORD_0" : "DONT_USE_TEX_COORD_0"},
                              hasJoints, false);
    return surface;
}

const BodyPrograms::Surface& BodyPrograms::GetPlainSurface(bool hasJoints) {
    Surface& surface = plainSurfaces_[hasJoints];
    if (!surface.vertex)
        surface = MakeSurface({"DONT_USE_TANGENT_SPACE", "DONT_USE_TEX_COORD_0"}, hasJoints, true);
    return surface;
}

BodyPrograms::Surface BodyPrograms::MakeSurface(std::vector<const char*> defines, bool hasJoints,
                                                bool isPlain) {
    Surface surface;
    // Bit 0 of the index stands for colour output and bit 1 for the filter of a mirror, as
    // DrawGBuffer counts them: a shining body in a mirror takes number 3.
    for (size_t i = 0; i < surface.fragment.size(); ++i) {
        std::vector<const char*> choices = defines;
        choices.insert(choices.begin(),
                       i < 2 ? "DONT_USE_REFLECTION_PLANE_FILTER" : "USE_REFLECTION_PLANE_FILTER");
        choices.push_back(i % 2 == 0 ? "DONT_OUTPUT_COLOR" : "OUTPUT_COLOR");
        if (isPlain)
            choices.push_back("DONT_USE_TEXTURES");
        surface.fragment[i] = cache_.GetProgram(
            {.kind = ProgramKind::Fragment, .name = "DeferredGBufferFS", .defines = &choices});
    }
    // Added after the loop, so that the fragment programs don't get a define about joints.
    defines.push_back(hasJoints ? "USE_JOINTS_0" : "DONT_USE_JOINTS_0");
    surface.vertex = cache_.GetProgram(
        {.name = "DeferredGBufferVS", .instancedName = "DeferredGBufferInstancedVS", .defines = &defines});
    return surface;
}

const BodyPrograms::ByJoints& BodyPrograms::GetShadow(bool isCube) {
    ByJoints& programs = shadows_[isCube];
    // Both variants are made together, so the first speaks for the second.
    if (programs[0])
        return programs;
    for (const bool hasJoints : {false, true}) {
        const std::vector<const char*> defines{isCube ? "SHADOW_CUBE" : "SHADOW_2D",
                                               hasJoints ? "USE_JOINTS_0" : "DONT_USE_JOINTS_0"};
        programs[hasJoints] = cache_.GetProgram(
            {.name = "ShadowMapVS", .instancedName = "ShadowMapInstancedVS", .defines = &defines});
    }
    return programs;
}

Ref<ProgramHandle> BodyPrograms::GetHeatmap(const LightSourceCategory* lights, ShadowTechnique technique) {
    if (!lights)
        return Get("HeatmapDarkFS");
    const std::vector<const char*> defines = GetLightDefines(*lights, technique);
    // Whatever isn't omni counts as a beam here; DrawHeatmap leaves out glows before it asks.
    const bool isOmni = lights->kind == LightListKind::Omni;
    return cache_.GetProgram({.kind = ProgramKind::Fragment,
                              .name = isOmni ? "HeatmapOmniShadingFS" : "HeatmapBeamShadingFS",
                              .defines = &defines});
}

} // namespace UI::Gx
