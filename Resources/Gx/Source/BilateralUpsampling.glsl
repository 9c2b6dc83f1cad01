// Enlarges a picture without smearing it over edges: of four texels those count most that are as far away as the pixel.
#include "Gx/Source/Distance.glsl"

uniform fcb3 { vec2 ratio, size; } source; // its texels for each pixel; of the part that is used
uniform sampler2D t6; // the picture,
uniform sampler2D t7; // its depth,
uniform sampler2D t8; // and that of the target

layout(location = 0) out vec4 color;

void main() {
    float distance = GetDistance(texelFetch(t8, ivec2(gl_FragCoord.xy), 0).r);
    vec2 place = gl_FragCoord.xy * source.ratio - 0.5;
    ivec2 first = ivec2(floor(place));
    vec2 part = place - vec2(first);
    vec4 sum = vec4(0);
    for (int i = 0; i < 4; ++i) {
        ivec2 corner = ivec2(i & 1, i >> 1);
        ivec2 texel = clamp(first + corner, ivec2(0), ivec2(source.size) - 1);
        vec2 weight = mix(1 - part, part, vec2(corner));
        float likeness = 1 / (0.02 + GetStep(distance, GetDistance(texelFetch(t7, texel, 0).r)));
        sum += vec4(texelFetch(t6, texel, 0).rgb, 1) * (weight.x * weight.y + 1e-4) * likeness;
    }
    color = vec4(sum.rgb / sum.a, 1);
}
