// Light from all of a panorama, on what is the same from every side.
#include "Gx/Source/Device/Light.glsl"

uniform fcb3 { float strength; } panorama;
uniform samplerCube t6_s0_diffuse; // seen by matt surfaces

layout(location = 0) out vec4 color;

void main() {
    const float LastLevel = 100; // one texel for each side
    vec3 light = vec3(0);
    for (int axis = 0; axis < 3; ++axis) {
        vec3 side = vec3(0);
        side[axis] = 1;
        light += textureLod(t6_s0_diffuse, side, LastLevel).rgb + textureLod(t6_s0_diffuse, -side, LastLevel).rgb;
    }
    color = vec4(CutLight(light * (panorama.strength / 6)), 1);
}
