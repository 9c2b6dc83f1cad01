// Openings of lamps as surfaces: dark, glossy glass, whether the lamp is on or off.
#include "Gx/Source/Lighting/Surface.glsl"
#include "Gx/Source/Apertures/ApertureMask.glsl"

uniform samplerBuffer t5_rings; // of rings: hole, start, sweep

layout(location = 0) out vec3 target0;
layout(location = 1) out vec3 target1;
layout(location = 2) out vec4 target2;
layout(location = 3) out vec3 target3;

void main() {
    if (GetMask(texelFetch(t5_rings, lamp.y)) < 0.5)
        discard;
    PackSurface(Surface(vec3(0.02), outwards, 0, 0.1, 0, 1), target0, target1, target2);
    target3 = vec3(0); // What it sends out is added later.
}
