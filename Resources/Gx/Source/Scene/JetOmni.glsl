// The light of lamps that shine to all sides, on particles.
#include "Gx/Source/Scene/JetLight.glsl"
#include "Gx/Source/Lighting/Omni.glsl"
#include "Gx/Source/Lighting/Shadow.glsl"

void main() {
    vec3 light = vec3(0);
    for (LightRange range = GetParticleLights(); range.first < range.end; ++range.first) {
        int i = GetLight(range.first);
        light += GetOmniLight(omnis.lights[i], place).light * GetLitPart(t26_s0_shadowMaps, omnis.lights[i], place);
    }
    color = Scatter(light);
}
