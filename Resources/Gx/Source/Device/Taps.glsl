// The texels that a blur adds up. Fragment parameters A, as SetGaussianBlurParameters writes them:
struct Tap {
    float offset; // texels
    float weight;
};
uniform fcb3 {
    int count;
    int layer; // of the source, with LAYERED
    ivec2 last; // texel that counts; beyond it, the light goes on as at the edge
    vec2 texel; // from one texel to the next, in texture coordinates
    Tap taps[63];
} blur;

#ifdef LAYERED
uniform sampler2DArray t6_s0_source;
vec4 ReadSource(ivec2 texel) { return texelFetch(t6_s0_source, ivec3(texel, blur.layer), 0); }
#else
uniform sampler2D t6_s0_source;
vec4 ReadSource(ivec2 texel) { return texelFetch(t6_s0_source, texel, 0); }
#endif

// Without a filter: software renderers would read four texels for it.
vec4 GetTap(int index) {
    ivec2 direction = ivec2(greaterThan(blur.texel, vec2(0)));
    ivec2 texel = ivec2(gl_FragCoord.xy) + direction * int(blur.taps[index].offset);
    return ReadSource(clamp(texel, ivec2(0), blur.last));
}
