// What an LED panel leaves of the picture behind it: there are gaps between its strips.
#include "Gx/Source/Scene/PanelFace.glsl"

uniform sampler2D t6_s0_mask; // dark where a gap is

layout(location = 0) out vec4 color;

void main() {
    vec2 led = face / panel.pitch;
    color = vec4(vec3(1 - ReadMask(t6_s0_mask, led, GetLedsPerPixel(led))), 1);
    if (IsBehindMirror(place))
        discard;
}
