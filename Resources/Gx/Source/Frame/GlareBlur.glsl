// One direction of the blur of one of both pictures of the glare, which lie side by side.
#include "Gx/Source/Device/Taps.glsl"

uniform fcb4 {
    ivec2 first, last; // texels of the picture
    ivec2 larger;      // first texel of the larger one that it is made of
} source;

layout(location = 0) out vec4 color;

void main() {
    ivec2 direction = ivec2(greaterThan(blur.texel, vec2(0)));
    vec3 sum = vec3(0);
    int i = 0;
    do {
        ivec2 texel = ivec2(gl_FragCoord.xy) + direction * int(blur.taps[i].offset);
#ifdef HALVE
        // Where four texels of the larger picture meet.
        vec2 corner = vec2(source.larger + 2 * (clamp(texel, source.first, source.last) - source.first) + 1);
        vec3 light = textureLod(t6_s0_source, corner / vec2(textureSize(t6_s0_source, 0)), 0).rgb;
#else
        vec3 light = texelFetch(t6_s0_source, clamp(texel, source.first, source.last), 0).rgb;
#endif
        sum += light * blur.taps[i].weight;
    } while (++i < blur.count);
    color = vec4(sum, 1);
}
