// Light in haze as a whole picture, out of one or two dealt ones of which each has a size of its own. Each pixel takes
// from its neighbours, too, which have looked at other points of their rays; not from those that are nearer or farther.
#include "Gx/Source/Lighting/Dealt.glsl"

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

float GetNearness(vec2 way) {
    vec2 nearness = 2 - abs(way);
    return nearness.x * nearness.y;
}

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
        // Each neighbour with the opposite one: with light from one side only, beams would bend at edges. The last is the
        // middle, twice.
        for (int neighbour = 0; neighbour < 5; ++neighbour) {
            ivec2 offset = ivec2(neighbour % 3, neighbour / 3) - 1;
            ivec2 texel = Deal(picture, clamp(middle + offset, ivec2(0), picture.size - 1));
            ivec2 opposite = Deal(picture, clamp(middle - offset, ivec2(0), picture.size - 1));
            vec4 light = texelFetch(t6_behindPane, texel, 0);
            vec4 oppositeLight = texelFetch(t6_behindPane, opposite, 0);
            float step = max(abs(light.a - distance), abs(oppositeLight.a - distance));
            float match = max(1 - sharpness * step, 1e-4) * (neighbour == 4 ? 0.5 : 1);
            float weight = match * GetNearness(vec2(middle + offset) - place);
            float oppositeWeight = match * GetNearness(vec2(middle - offset) - place);
            sum += vec4(light.rgb, 1) * weight + vec4(oppositeLight.rgb, 1) * oppositeWeight;
#ifdef TRANSP
            sumBefore += texelFetch(t7_beforePane, texel, 0).rgb * weight +
                         texelFetch(t7_beforePane, opposite, 0).rgb * oppositeWeight;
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
