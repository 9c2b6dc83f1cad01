// The stretch of a glowing tube that belongs to one cell, or a glowing ball.
#include "Gx/Source/View.glsl"
#include "Gx/Source/Light.glsl"
#define OMNI_PIXEL_TUBE 1
#include "Gx/Source/Omni.glsl"

uniform fcb0 { View view; } fragment;
#ifdef USE_REFLECTION_PLANE_FILTER
uniform fcb5 { vec4 plane; } mirror;
#endif

layout(location = 0) in vec3 place;
layout(location = 1) flat in ivec4 lamp;
layout(location = 0) out vec4 color;

void main() {
#ifdef USE_REFLECTION_PLANE_FILTER
    if (dot(mirror.plane, vec4(place, 1)) < 0)
        discard;
#endif
    uint record = texelFetch(t25, lamp.x).r;
    if (record == NoLight)
        discard;
    vec3 glow = omnis.lights[record].light / 3.14159265;
    if (lamp.y >= 0) {
        vec3 toEye = normalize(fragment.view.camera - place);
        glow = GetGlow(omnis.lights[record], toEye, intBitsToFloat(lamp.w)) * texelFetch(t4, lamp.y).rgb;
    }
    color = vec4(CutLight(glow), 1);
}
