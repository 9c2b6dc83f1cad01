#include "Gx/Source/Scene/Drafting.glsl"

layout(location = 0) flat in vec2 start;
layout(location = 0) out vec4 color;

const float Dash = 4; // pixels, and as many between two dashes

void main() {
    if (mod(distance(gl_FragCoord.xy, start), 2 * Dash) >= Dash)
        discard;
    color = Output(draft.color, draft.alpha);
}
