// For pictures with finer silhouettes than their light: the four texels of the light around a pixel.
uniform fcb3 { vec2 ratio, size; } source; // its texels for each pixel; of the part that is used
uniform sampler2D t6_picture;              // alpha: how near, which is 1 - depth; negative on the faces of screens
uniform sampler2D t7_silhouetteDepth;

struct Texels {
    mat4 colors;
    bvec4 isScreen;
    vec4 weights; // of the colours between them
    vec4 own;     // 1: it lies in the pixel's own plane
};

// `move` goes to the place in the picture that counts. The pixel's surface gets nearer by `slope` from one to the next.
Texels ReadTexels(vec2 move, float here, vec2 slope) {
    vec2 place = clamp((gl_FragCoord.xy + move) * source.ratio - 0.5, vec2(0), source.size - 1.001);
    vec2 part = fract(place);
    ivec2 first = ivec2(place);
    ivec2 next = first + 1;
    Texels texels;
    texels.colors = mat4(texelFetch(t6_picture, first, 0), texelFetch(t6_picture, ivec2(next.x, first.y), 0),
                         texelFetch(t6_picture, ivec2(first.x, next.y), 0), texelFetch(t6_picture, next, 0));
    texels.weights = vec4(1 - part.x, part.x, 1 - part.x, part.x) * vec4(1 - part.yy, part.yy) + 1e-3;

    // Depth is linear on a plane.
    vec2 before = ((vec2(first) + 0.5) / source.ratio - gl_FragCoord.xy) * slope;
    vec2 after = before + slope / source.ratio;
    vec4 expected = here + vec4(before.x, after.x, before.x, after.x) + vec4(before.yy, after.yy);
    vec4 near = transpose(texels.colors)[3];
    vec4 off = (abs(near) - expected) / (2e-3 * here + 1e-7);
    texels.own = 1 / (1 + off * off);
    texels.isScreen = lessThan(near, vec4(0));
    return texels;
}

float GetBrightness(vec3 codes) { return dot(codes, vec3(0.2126, 0.7152, 0.0722)); }
