#include "Gx/Source/Scene/Drafting.glsl"

uniform sampler2D t6_s0_picture;

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

void main() {
    vec4 texel = texture(t6_s0_picture, texCoord);
    color = Output(texel.rgb, texel.a * draft.alpha);
}
