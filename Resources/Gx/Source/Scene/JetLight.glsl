// What light on a particle of water or gas needs. It is a small cloud, which sends light to all sides.
#include "Gx/Source/Device/FragmentView.glsl"
#include "Gx/Source/Device/Light.glsl"
#include "Gx/Source/Device/LightClusters.glsl"

layout(location = 0) in vec3 place;
layout(location = 0) out vec4 color;

// Those that may reach the particle. It is seen elsewhere than where it is drawn now.
LightRange GetParticleLights() {
    vec4 fromEye = fragment.view.view * vec4(place, 1);
    vec4 seen = fragment.view.projection * fromEye;
    return GetClusterLights(seen.xy / seen.w * vec2(0.5, -0.5) + 0.5, -fromEye.z);
}

// The luminance of a white one, from the lux that arrive.
vec4 Scatter(vec3 light) { return vec4(CutLight(light / (2 * 3.14159265)), 1); }
