#include "UI/Gx/Scene/BodyPrograms.h"

#include "UI/Gx/Lighting/LightSourceGroup.h"
#include "UI/Gx/Lighting/LightingPrograms.h"

namespace UI::Gx {

const BodyPrograms::Surface& BodyPrograms::GetSurface(bool hasTangents, bool hasTextureCoordinates,
                                                      bool hasJoints) {
    Surface& surface = surfaces_[hasTangents + 2 * hasTextureCoordinates + 4 * hasJoints];
    if (surface.vertex)
        return surface;
    const char* const tangents = hasTangents ? "USE_TANGENT_SPACE" : "DONT_USE_TANGENT_SPACE";
    const char* const coordinates = hasTextureCoordinates ? "USE_TEX_COORD_0" : "DONT_USE_TEX_COORD_0";
    const char* const joints = hasJoints ? "USE_JOINTS_0" : "DONT_USE_JOINTS_0";
    const std::vector<const char*> vertexDefines{tangents, coordinates, joints};
    surface.vertex = cache_.GetProgram({.name = "DeferredGBufferVS",
                                        .instancedName = "DeferredGBufferInstancedVS",
                                        .defines = &vertexDefines});
    for (size_t i = 0; i < surface.fragment.size(); ++i) {
        const std::vector<const char*> defines{
            i < 2 ? "DONT_USE_REFLECTION_PLANE_FILTER" : "USE_REFLECTION_PLANE_FILTER", tangents, coordinates,
            i % 2 == 0 ? "DONT_OUTPUT_COLOR" : "OUTPUT_COLOR"};
        surface.fragment[i] = cache_.GetProgram(
            {.kind = ProgramKind::Fragment, .name = "DeferredGBufferFS", .defines = &defines});
    }
    return surface;
}

const BodyPrograms::ByJoints& BodyPrograms::GetShadow(bool isCube) {
    ByJoints& programs = shadows_[isCube];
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
    const bool isOmni = lights->kind == LightListKind::Omni;
    return cache_.GetProgram({.kind = ProgramKind::Fragment,
                              .name = isOmni ? "HeatmapOmniShadingFS" : "HeatmapBeamShadingFS",
                              .defines = &defines});
}

} // namespace UI::Gx
