// A gobo. Light passes where its picture is transparent, and never outside of it.
#include "Gx/Source/Device/AcesCg.glsl"

uniform sampler2D t6_s5_gobo;

vec3 GetGobo(vec2 texCoord) {
    vec2 inside = clamp((0.5 - abs(texCoord - 0.5)) / max(fwidth(texCoord), vec2(1e-6)) + 0.5, 0, 1);
    vec4 glass = texture(t6_s5_gobo, texCoord, -0.5); // sharp, and from one level where the gobo is hardly smaller
    return (ToAcesCg(glass.rgb) * glass.a + 1 - glass.a) * inside.x * inside.y;
}
