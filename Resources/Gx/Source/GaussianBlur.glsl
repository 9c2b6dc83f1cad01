// One direction of a blur that stops at edges: what lies nearer or farther is left out. Alpha becomes the distance of the
// texel, which the second direction takes from there.
#include "Gx/Source/Distance.glsl"
#include "Gx/Source/Taps.glsl"

uniform sampler2D t7; // depth, laid out like the source

layout(location = 0) out vec4 color;

#ifdef HAS_DISTANCE
vec4 Read(ivec2 texel) { return texelFetch(t6_s0, texel, 0); }
#else
vec4 Read(ivec2 texel) { return vec4(texelFetch(t6_s0, texel, 0).rgb, GetDistance(texelFetch(t7, texel, 0).r)); }
#endif

void main() {
    ivec2 direction = ivec2(greaterThan(blur.texel, vec2(0)));
    ivec2 last = ivec2(fragment.view.viewport) - 1;
    ivec2 middle = ivec2(gl_FragCoord.xy);
    float distance = Read(middle).a;
    vec4 sum = vec4(0);
    int i = 0;
    do {
        vec4 light = Read(clamp(middle + direction * int(blur.taps[i].offset), ivec2(0), last));
        float likeness = max(1 - 10 * GetStep(distance, light.a), 0);
        sum += vec4(light.rgb, 1) * (blur.taps[i].weight * likeness);
    } while (++i < blur.count);
    color = vec4(sum.rgb / sum.a, distance);
}
