#define USE_FRAMING // doors that are open change nothing
#include "Gx/Source/Scene/Heatmap.glsl"
#include "Gx/Source/Lighting/Beam.glsl"
#include "Gx/Source/Lighting/Shadow.glsl"

void main() {
    vec3 toEye = GetDirectionToEye(place);
    Surface surface = GetPlane(toEye);
    vec3 across, down;
    GetPixelSides(surface, place, toEye, across, down);
    vec3 sum = vec3(0);
    LightRange range = GetClusterLights(gl_FragCoord.xy / fragment.view.viewport, GetDepth(place));
    for (; range.first < range.end; ++range.first) {
        int i = GetLight(range.first);
        vec3 toLight = beams.lights[i].apex - place;
        if (!IsNearBeam(beams.lights[i], place))
            continue;
        vec3 light = GetBeamIntensity(beams.lights[i], place, GetFootprint(beams.lights[i], place, across, down), 2);
        light *= GetLitPart(t26_s0_shadowMaps, beams.lights[i], place) / dot(toLight, toLight);
        sum += Measure(surface, normalize(toLight), light);
    }
    color = vec4(CutLight(sum), 0);
}
