// The light of lamps on glass.
#define USE_FRAMING // doors that are open change nothing
#include "Gx/Source/Scene/GlassLight.glsl"
#include "Gx/Source/Lighting/Beam.glsl"
#include "Gx/Source/Lighting/Shadow.glsl"

layout(location = 0) out vec4 color;

void main() {
    Glass glass;
    if (!ReadGlass(glass))
        discard;
    vec3 toEye = GetDirectionToEye(place);
    vec3 across, down;
    GetPixelSides(glass.surface, place, toEye, across, down);
    vec3 seen = vec3(0);
    LightRange range = GetClusterLights(gl_FragCoord.xy / fragment.view.viewport, GetDepth(place));
    for (; range.first < range.end; ++range.first) {
        int i = GetLight(range.first);
        vec3 toLight = beams.lights[i].apex - place;
        if (!IsLit(glass, toLight) || !IsNearBeam(beams.lights[i], place))
            continue;
        vec3 light = GetBeamIntensity(beams.lights[i], place, GetFootprint(beams.lights[i], place, across, down), 2);
        light *= GetLitPart(t26_s0_shadowMaps, beams.lights[i], GetPlaceBefore(toLight)) / dot(toLight, toLight);
        seen += LightGlass(glass, toEye, normalize(toLight), light);
    }
    color = vec4(CutLight(seen), 1);
}
