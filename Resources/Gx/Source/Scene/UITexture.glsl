#include "Gx/Source/Scene/Drafting.glsl"

uniform sampler2D t6_s0_picture;

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

const int Text = 1;
const float Sharper = -0.8; // levels of detail

// Targets blend in linear light. There, half covered pixels make black letters thin and white ones fat. Black
// ones come out as where colours are blended as they are stored, which lists and menus do.
float Strengthen(float coverage) {
    float luminance = dot(draft.color, vec3(0.2126, 0.7152, 0.0722));
    float black = 1.0 - pow(1.0 - coverage, 2.2);
    return mix(black, pow(coverage, 1.4), sqrt(clamp(luminance, 0.0, 1.0)));
}

void main() {
    vec4 texel = texture(t6_s0_picture, texCoord, Sharper);
    color = draft.colorMode == Text ? Output(draft.color, draft.alpha * Strengthen(texel.a))
                                    : Output(draft.color * texel.rgb, draft.alpha * texel.a);
}
