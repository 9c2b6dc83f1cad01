// Pictures that lie in drawings. On the screen they are dark, or white lines would be lost on them.
#include "Gx/Source/Scene/Drafting.glsl"

uniform sampler2D t6_s0_picture;

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

void main() {
    vec4 texel = texture(t6_s0_picture, texCoord);
    bool isPaper = draft.colorMode == 1;
    color = Output(texel.rgb * (isPaper ? 1 : 0.12), texel.a * draft.alpha);
}
