// The light of lamps on particles.
#define USE_FRAMING // doors that are open change nothing
#include "Gx/Source/Scene/JetLight.glsl"
#include "Gx/Source/Lighting/Beam.glsl"
#include "Gx/Source/Lighting/Shadow.glsl"

void main() {
    const float Size = 0.1; // What is finer in a picture melts together.
    vec3 light = vec3(0);
    for (LightRange range = GetParticleLights(); range.first < range.end; ++range.first) {
        int i = GetLight(range.first);
        if (!IsNearBeam(beams.lights[i], place))
            continue;
        vec3 toLight = beams.lights[i].apex - place;
        Footprint footprint =
            GetFootprint(beams.lights[i], place, beams.lights[i].side * Size, beams.lights[i].up * Size);
        light += GetBeamIntensity(beams.lights[i], place, footprint, 1) *
                 GetLitPart(t26_s0_shadowMaps, beams.lights[i], place) / dot(toLight, toLight);
    }
    color = Scatter(light);
}
