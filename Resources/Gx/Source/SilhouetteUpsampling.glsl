// Enlarges a picture to one with finer silhouettes: of the four nearest texels those count that lie on the pixel's own
// surface.
uniform fcb3 { vec2 ratio, size; } source; // its texels for each pixel; of the part that is used
uniform sampler2D t6_picture;              // alpha: how near, which is 1 - depth
uniform sampler2D t7_s0_silhouetteDepth;

layout(location = 0) out vec4 color;

// The depths of this pixel lie where it meets its neighbours. Their mean says how much of it each side of a silhouette
// covers, and the weights below mix the colours accordingly: so silhouettes have no steps.
float GetMeanDepth() {
    return textureLod(t7_s0_silhouetteDepth, floor(gl_FragCoord.xy) / vec2(textureSize(t7_s0_silhouetteDepth, 0)), 0).r;
}

void main() {
    float here = 1 - GetMeanDepth();
    vec2 place = clamp(gl_FragCoord.xy * source.ratio - 0.5, vec2(0), source.size - 1.001);
    vec2 part = fract(place);
    ivec2 first = ivec2(place);
    ivec2 next = first + 1;
    vec4 a = texelFetch(t6_picture, first, 0);
    vec4 b = texelFetch(t6_picture, ivec2(next.x, first.y), 0);
    vec4 c = texelFetch(t6_picture, ivec2(first.x, next.y), 0);
    vec4 d = texelFetch(t6_picture, next, 0);
    vec4 weights = vec4(1 - part.x, part.x, 1 - part.x, part.x) * vec4(1 - part.yy, part.yy);

    // Depth is linear on a plane. Where the texels' mean is that of the pixel, all of them lie on its surface, however
    // much it slants.
    vec4 near = vec4(a.a, b.a, c.a, d.a);
    vec4 differences = min(abs(near - here), 20 * abs(dot(near, weights) - here));
    weights /= differences + 3e-4 * here + 1e-7;
    vec3 sum = a.rgb * weights.x + b.rgb * weights.y + c.rgb * weights.z + d.rgb * weights.w;
    color = vec4(sum / dot(weights, vec4(1)), 1);
}
