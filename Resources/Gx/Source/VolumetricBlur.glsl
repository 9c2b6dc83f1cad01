// Light in haze as a whole picture, out of one or two dealt ones of which each has a size of its own. Each pixel takes
// from its neighbours, too, which have looked at other points of their rays; not from those that are nearer or farther.
#include "Gx/Source/Dealt.glsl"

uniform fcb3 {
    DealtPicture pictures[2]; // the first has the size of the whole one
    int count;
} haze;
uniform sampler2D t6_behindPane; // light behind the nearest pane, and the distance,
uniform sampler2D t7_beforePane; // and light before it

layout(location = 0) out vec4 color; // with the distance in alpha
#ifdef TRANSP
layout(location = 1) out vec4 colorBeforePane;
#endif

void main() {
    ivec2 pixel = ivec2(gl_FragCoord.xy);
    float distance = texelFetch(t6_behindPane, Deal(haze.pictures[0], pixel), 0).a;
    float sharpness = 10 / max(abs(distance), 1e-3);
    vec3 behind = vec3(0);
    vec3 before = vec3(0);
    int i = 0;
    do {
        DealtPicture picture = haze.pictures[i];
        vec2 place = (vec2(pixel) + 0.5) * vec2(picture.size) / vec2(haze.pictures[0].size) - 0.5;
        ivec2 middle = ivec2(place + 0.5);
        vec4 sum = vec4(0);
        vec3 sumBefore = vec3(0);
        for (int neighbour = 0; neighbour < 9; ++neighbour) {
            ivec2 texel = middle + ivec2(neighbour % 3, neighbour / 3) - 1;
            ivec2 dealt = Deal(picture, clamp(texel, ivec2(0), picture.size - 1));
            vec4 light = texelFetch(t6_behindPane, dealt, 0);
            vec2 nearness = 2 - abs(vec2(texel) - place);
            float weight = nearness.x * nearness.y * max(1 - sharpness * abs(light.a - distance), 1e-4);
            sum += vec4(light.rgb, 1) * weight;
#ifdef TRANSP
            sumBefore += texelFetch(t7_beforePane, dealt, 0).rgb * weight;
#endif
        }
        behind += sum.rgb / sum.a;
        before += sumBefore / sum.a;
    } while (++i < haze.count);
    color = vec4(behind, distance);
#ifdef TRANSP
    colorBeforePane = vec4(before, distance);
#endif
}
