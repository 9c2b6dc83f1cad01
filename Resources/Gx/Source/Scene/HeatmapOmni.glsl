#include "Gx/Source/Scene/Heatmap.glsl"
#include "Gx/Source/Lighting/Omni.glsl"
#include "Gx/Source/Lighting/Shadow.glsl"

void main() {
    Surface surface = GetPlane(GetDirectionToEye(place));
    vec3 sum = vec3(0);
    LightRange range = GetClusterLights(gl_FragCoord.xy / fragment.view.viewport, GetDepth(place));
    for (; range.first < range.end; ++range.first) {
        int i = GetLight(range.first);
        Arrival arrival = GetOmniLight(omnis.lights[i], place);
        sum += Measure(surface, arrival.toLight, arrival.light * GetLitPart(t26_s0_shadowMaps, omnis.lights[i], place));
    }
    color = vec4(CutLight(sum), 0);
}
