// Enlarges a picture without smearing it over edges: of four texels those count most that are as far away as the pixel.
#include "Gx/Source/Distance.glsl"

uniform fcb3 { vec2 ratio, size; } source; // its texels for each pixel; of the part that is used
uniform sampler2D t6; // the picture, with the distance in alpha,
uniform sampler2D t7; // and the depth of the target

layout(location = 0) out vec4 color; // is added

void main() {
    float distance = GetDistance(texelFetch(t7, ivec2(gl_FragCoord.xy), 0).r);
    vec2 place = gl_FragCoord.xy * source.ratio - 0.5;
    ivec2 first = ivec2(floor(place));
    vec2 part = place - vec2(first);
    vec4 sum = vec4(0);
    for (int i = 0; i < 4; ++i) {
        ivec2 corner = ivec2(i & 1, i >> 1);
        vec4 light = texelFetch(t6, clamp(first + corner, ivec2(0), ivec2(source.size) - 1), 0);
        vec2 weight = mix(1 - part, part, vec2(corner));
        sum += vec4(light.rgb, 1) * ((weight.x * weight.y + 1e-4) / (0.02 + GetStep(distance, light.a)));
    }
    color = vec4(sum.rgb / sum.a, 0);
}
