// One particle of a jet. Flames shine by themselves, and through each other. Water and gas show the light of lamps, and
// hide what lies behind them.
#include "Gx/Source/Device/MirrorPlane.glsl"
uniform fcb3 {
    float luminance; // its own, in cd/m2
    float density;   // how much of what lies behind it the particle hides
} jet;
uniform sampler2D t15_s7_baseColor;

layout(location = 0) in vec3 place;
layout(location = 1) in vec2 texCoord;
layout(location = 2) in float opacity;
layout(location = 3) in vec3 light;
layout(location = 0) out vec4 color;

void main() {
    vec4 texel = texture(t15_s7_baseColor, texCoord);
    float part = texel.a * opacity;
    color = vec4(texel.rgb * (part * (jet.luminance + light)), part * jet.density);
    if (IsBehindMirror(place))
        discard;
}
