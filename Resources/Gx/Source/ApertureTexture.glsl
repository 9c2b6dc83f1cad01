// A gobo. Light passes where its picture is transparent, and never outside of it.
#include "Gx/Source/AcesCg.glsl"
#include "Gx/Source/AperturePicture.glsl"

uniform sampler2D t6_s5;

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

void main() {
    vec2 inside = clamp((0.5 - abs(texCoord - 0.5)) / max(fwidth(texCoord), vec2(1e-6)) + 0.5, 0, 1);
    vec4 glass = texture(t6_s5, texCoord);
    vec3 light = (ToAcesCg(glass.rgb) * glass.a + 1 - glass.a) * inside.x * inside.y;
    color = RoundLight(light);
}
