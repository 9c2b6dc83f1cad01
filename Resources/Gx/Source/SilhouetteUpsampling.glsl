// Enlarges a picture to one with finer silhouettes: of the four nearest texels those count that lie on the pixel's own
// surface.
uniform fcb3 { vec2 ratio, size; } source; // its texels for each pixel; of the part that is used
uniform sampler2D t6_picture;              // alpha: how near, which is 1 - depth
uniform sampler2D t7_silhouetteDepth;

layout(location = 0) out vec4 color;

void main() {
    float here = 1 - texelFetch(t7_silhouetteDepth, ivec2(gl_FragCoord.xy), 0).r;
    vec2 place = clamp(gl_FragCoord.xy * source.ratio - 0.5, vec2(0), source.size - 1.001);
    vec2 part = fract(place);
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
