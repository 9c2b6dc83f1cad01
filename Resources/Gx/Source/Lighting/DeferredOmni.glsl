// The light of lamps that shine to all sides, on surfaces.
#include "Gx/Source/Lighting/SurfaceLight.glsl"
#include "Gx/Source/Lighting/Omni.glsl"
#include "Gx/Source/Lighting/Shadow.glsl"

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

void main() {
    Surface surface;
    if (!ReadSurface(surface))
        discard;
    vec3 place = ReadPlace();
    vec3 toEye = GetDirectionToEye(place);
    vec3 shadowPlace = MoveBeforeSurface(place, toEye);
    vec3 seen = vec3(0);
    LightRange range = GetClusterLights(gl_FragCoord.xy / fragment.view.viewport, GetDepth(place));
    if (range.first >= range.end)
        discard;
    do {
        int i = GetLight(range.first);
        Arrival arrival = GetOmniLight(omnis.lights[i], place);
        if (arrival.light == vec3(0) || dot(surface.normal, arrival.toLight) <= 0)
            continue;
        arrival.light *= GetLitPart(t26_s0_shadowMaps, omnis.lights[i], shadowPlace);
        seen += ReflectLight(surface, toEye, arrival.toLight, arrival.light);
    } while (++range.first < range.end);
    color = vec4(CutLight(seen), 1);
}
