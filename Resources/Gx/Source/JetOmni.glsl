// The light of lamps that shine to all sides, on particles.
#include "Gx/Source/JetLight.glsl"
#include "Gx/Source/Omni.glsl"
#include "Gx/Source/Shadow.glsl"

void main() {
    vec3 light = vec3(0);
    for (LightRange range = GetParticleLights(); range.first < range.end; ++range.first) {
        int i = GetLight(range.first);
        light += GetOmniLight(omnis.lights[i], place).light * GetLitPart(t26_s0_shadowMaps, omnis.lights[i], place);
    }
    color = Scatter(light);
}
