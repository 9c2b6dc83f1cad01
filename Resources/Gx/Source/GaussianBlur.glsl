// One direction of a blur that stops at edges: what lies nearer or farther is left out. Without a depth everything counts.
#include "Gx/Source/Distance.glsl"
#include "Gx/Source/Taps.glsl"

uniform sampler2D t7; // depth, laid out like the source

layout(location = 0) out vec4 color;

void main() {
    ivec2 direction = ivec2(greaterThan(blur.texel, vec2(0)));
    ivec2 last = ivec2(fragment.view.viewport) - 1;
    ivec2 middle = ivec2(gl_FragCoord.xy);
    float distance = GetDistance(texelFetch(t7, middle, 0).r);
    vec4 sum = vec4(0);
    for (int i = 0; i < blur.count; ++i) {
        ivec2 texel = middle + direction * int(blur.taps[i].offset);
        if (any(lessThan(texel, ivec2(0))) || any(greaterThan(texel, last)))
            continue;
        float likeness = max(1 - 10 * GetStep(distance, GetDistance(texelFetch(t7, texel, 0).r)), 0);
        sum += vec4(texelFetch(t6_s0, texel, 0).rgb, 1) * blur.taps[i].weight * likeness;
    }
    color = vec4(sum.rgb / sum.a, 1);
}
