// Enlarges a picture without smearing it over edges: of four texels those count most that are as far away as the pixel.
#include "Gx/Source/Frame/Distance.glsl"

uniform fcb3 { vec2 ratio, size; } source; // its texels for each pixel; of the part that is used
uniform sampler2D t6_picture; // the picture, with the distance in alpha,
uniform sampler2D t7_depth;   // and the depth of the target

layout(location = 0) out vec4 color; // is added

void main() {
    float distance = max(GetDistance(texelFetch(t7_depth, ivec2(gl_FragCoord.xy), 0).r), 1e-3);
    vec2 place = gl_FragCoord.xy * source.ratio - 0.5;
    vec2 part = fract(place);
    ivec2 first = max(ivec2(floor(place)), ivec2(0));
    ivec2 next = min(ivec2(floor(place)) + 1, ivec2(source.size) - 1);
    vec4 a = texelFetch(t6_picture, first, 0);
    vec4 b = texelFetch(t6_picture, ivec2(next.x, first.y), 0);
    vec4 c = texelFetch(t6_picture, ivec2(first.x, next.y), 0);
    vec4 d = texelFetch(t6_picture, next, 0);
    vec4 weights = vec4(1 - part.x, part.x, 1 - part.x, part.x) * vec4(1 - part.yy, part.yy);
    vec4 distances = vec4(a.a, b.a, c.a, d.a);
    vec3 plain = a.rgb * weights.x + b.rgb * weights.y + c.rgb * weights.z + d.rgb * weights.w;
    bool isNearer = distance < dot(distances, weights);

    // Each is divided by how far it lies behind or before the pixel: or multiplied by that of the three others.
    vec4 steps = 0.02 + abs(distances - distance) / distance;
    weights = (weights + 1e-4) * steps.yxwz * (steps.xz * steps.yw).yyxx;
    vec3 sum = a.rgb * weights.x + b.rgb * weights.y + c.rgb * weights.z + d.rgb * weights.w;
    sum /= dot(weights, vec4(1));
    // Light that is before both sides of an edge goes on across it: what is nearer never shows more of it than the mean, what
    // is farther never less.
    color = vec4(isNearer ? min(sum, plain) : max(sum, plain), 0);
}
