// The light of lamps that shine to all sides, on glass.
#include "Gx/Source/Scene/GlassLight.glsl"
#include "Gx/Source/Lighting/Omni.glsl"
#include "Gx/Source/Lighting/Shadow.glsl"

layout(location = 0) out vec4 color;

void main() {
    Glass glass;
    if (!ReadGlass(glass))
        discard;
    vec3 toEye = GetDirectionToEye(place);
    vec3 seen = vec3(0);
    LightRange range = GetClusterLights(gl_FragCoord.xy / fragment.view.viewport, GetDepth(place));
    for (; range.first < range.end; ++range.first) {
        int i = GetLight(range.first);
        Arrival arrival = GetOmniLight(omnis.lights[i], place);
        if (!IsLit(glass, arrival.toLight))
            continue;
        arrival.light *= GetLitPart(t26_s0_shadowMaps, omnis.lights[i], GetPlaceBefore(arrival.toLight));
        seen += LightGlass(glass, toEye, arrival.toLight, arrival.light);
    }
    color = vec4(CutLight(seen), 1);
}
