// Enlarges a picture without smearing it over edges. Texels that aren't as far away as the pixel say little. What would be
// there is guessed from their neighbours: light that is before both sides of an edge goes on across it.
#include "Gx/Source/Distance.glsl"

uniform fcb3 { vec2 ratio, size; } source; // its texels for each pixel; of the part that is used
uniform sampler2D t6_picture; // the picture, with the distance in alpha,
uniform sampler2D t7_depth;   // and the depth of the target

layout(location = 0) out vec4 color; // is added

struct Texel {
    vec3 light;
    float match; // 1: as far away as the pixel
};

Texel Read(ivec2 place, float distance) {
    vec4 texel = texelFetch(t6_picture, clamp(place, ivec2(0), ivec2(source.size) - 1), 0);
    return Texel(texel.rgb, 0.02 / (0.02 + abs(texel.a - distance) / distance));
}

// What goes on from a neighbour and the texel beyond it, as far as the texel itself has it, too.
vec3 Continue(Texel texel, Texel neighbour, Texel beyond) {
    vec3 guess = neighbour.light + (neighbour.light - beyond.light) * beyond.match;
    return clamp(guess, min(texel.light, neighbour.light), max(texel.light, neighbour.light));
}

vec4 Weigh(Texel texel, Texel beside, Texel besideBeyond, Texel above, Texel aboveBeyond, float weight) {
    vec3 guess = Continue(texel, beside, besideBeyond) * beside.match + Continue(texel, above, aboveBeyond) * above.match;
    guess /= beside.match + above.match;
    float trust = max(texel.match, max(beside.match, above.match));
    return vec4(mix(guess, texel.light, texel.match), 1) * (trust * weight);
}

void main() {
    float distance = max(GetDistance(texelFetch(t7_depth, ivec2(gl_FragCoord.xy), 0).r), 1e-3);
    vec2 place = gl_FragCoord.xy * source.ratio - 0.5;
    vec2 part = fract(place);
    ivec2 first = ivec2(floor(place));
    Texel a = Read(first, distance);
    Texel b = Read(first + ivec2(1, 0), distance);
    Texel c = Read(first + ivec2(0, 1), distance);
    Texel d = Read(first + ivec2(1, 1), distance);
    Texel aLeft = Read(first + ivec2(-1, 0), distance);
    Texel cLeft = Read(first + ivec2(-1, 1), distance);
    Texel bRight = Read(first + ivec2(2, 0), distance);
    Texel dRight = Read(first + ivec2(2, 1), distance);
    Texel aUp = Read(first + ivec2(0, -1), distance);
    Texel bUp = Read(first + ivec2(1, -1), distance);
    Texel cDown = Read(first + ivec2(0, 2), distance);
    Texel dDown = Read(first + ivec2(1, 2), distance);
    vec4 sum = Weigh(a, b, bRight, c, cDown, (1 - part.x) * (1 - part.y)) +
               Weigh(b, a, aLeft, d, dDown, part.x * (1 - part.y)) +
               Weigh(c, d, dRight, a, aUp, (1 - part.x) * part.y) + Weigh(d, c, cLeft, b, bUp, part.x * part.y);
    color = vec4(sum.rgb / sum.a, 0);
}
