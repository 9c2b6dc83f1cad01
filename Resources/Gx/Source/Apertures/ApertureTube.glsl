// The stretch of a glowing tube that belongs to one cell, or a glowing ball.
#include "Gx/Source/Device/FragmentView.glsl"
#include "Gx/Source/Device/Light.glsl"
#define OMNI_PIXEL_TUBE 1
#include "Gx/Source/Lighting/Omni.glsl"
#include "Gx/Source/Device/MirrorPlane.glsl"

layout(location = 0) in vec3 place;
layout(location = 1) flat in ivec4 lamp;
layout(location = 0) out vec4 color;

void main() {
    if (IsBehindMirror(place))
        discard;
    uint record = texelFetch(t25_lightOfSlot, lamp.x).r;
    if (record == NoLight)
        discard;
    vec3 glow = omnis.lights[record].light / 3.14159265;
    if (lamp.y >= 0) {
        vec3 toEye = normalize(fragment.view.camera - place);
        glow = GetGlow(omnis.lights[record], toEye, intBitsToFloat(lamp.w)) * texelFetch(t4_cellColors, lamp.y).rgb;
    }
    color = vec4(CutLight(glow), 1);
}
