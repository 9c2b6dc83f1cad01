// Enlarges a picture to one with finer silhouettes: of the four nearest texels those count that lie on the pixel's own
// surface.
uniform fcb3 { vec2 ratio, size; } source; // its texels for each pixel; of the part that is used
uniform sampler2D t6_picture;              // alpha: how near, which is 1 - depth
uniform sampler2D t7_silhouetteDepth;

layout(location = 0) out vec4 color;

float GetNearness(ivec2 offset) {
    ivec2 pixel = clamp(ivec2(gl_FragCoord.xy) + offset, ivec2(0), ivec2(source.size / source.ratio - 0.5));
    return 1 - texelFetch(t7_silhouetteDepth, pixel, 0).r;
}

// Where two faces meet, a pixel lies on the one that goes on straight. 1: it's that of the pixels before, -1: that of the
// next ones, 0: they have the same.
float FindSide(float here, ivec2 next) {
    float before = abs(here - 2 * GetNearness(-next) + GetNearness(-2 * next));
    float after = abs(here - 2 * GetNearness(next) + GetNearness(2 * next));
    return (after - before) / (before + after + 3e-3 * here + 1e-7);
}

void main() {
    float here = GetNearness(ivec2(0));
    vec2 place = clamp(gl_FragCoord.xy * source.ratio - 0.5, vec2(0), source.size - 1.001);
    vec2 part = fract(place);
    vec2 side = vec2(FindSide(here, ivec2(1, 0)), FindSide(here, ivec2(0, 1)));
    part = mix(part, vec2(lessThan(side, vec2(0))), abs(side));
    ivec2 first = ivec2(place);
    ivec2 next = first + 1;
    vec4 a = texelFetch(t6_picture, first, 0);
    vec4 b = texelFetch(t6_picture, ivec2(next.x, first.y), 0);
    vec4 c = texelFetch(t6_picture, ivec2(first.x, next.y), 0);
    vec4 d = texelFetch(t6_picture, next, 0);
    vec4 weights = vec4(1 - part.x, part.x, 1 - part.x, part.x) * vec4(1 - part.yy, part.yy) + 1e-4;

    // The nearer texels and the farther ones, each with their mean. The pixel's depth says how much of it each covers.
    // On a plane, where depth is linear, that is what their weights say anyway.
    vec4 near = vec4(a.a, b.a, c.a, d.a);
    float middle = (max(max(a.a, b.a), max(c.a, d.a)) + min(min(a.a, b.a), min(c.a, d.a))) / 2;
    vec4 before = weights * vec4(greaterThan(near, vec4(middle)));
    vec4 behind = weights - before;
    float share = dot(before, vec4(1)); // none where all texels are equally far
    before /= max(share, 1e-4);
    behind /= dot(behind, vec4(1));
    float farthest = dot(near, behind);
    float limit = 1e-3 * here + 1e-7;
    float covered = (here - farthest + share * limit) / (dot(near, before) - farthest + limit);
    weights = mix(behind, before, share > 0 ? clamp(covered, 0, 1) : 0);
    color.rgb = a.rgb * weights.x + b.rgb * weights.y + c.rgb * weights.z + d.rgb * weights.w;
    color.a = dot(color.rgb, vec3(0.2126, 0.7152, 0.0722)); // for those who smooth edges
}
