// What the programs for labels, icons, lines and widgets share: colour, and what the target expects.
//
// Fragment parameters A, as SetColorParameters writes them:
uniform fcb3 {
    vec3 color; // in linear light
    float alpha;
    int outputMode;
    int colorMode;
} draft;

// The colour as the target wants it.
vec4 Output(vec3 color, float alpha) {
    const mat3 rec2020 = mat3(0.627404, 0.069097, 0.016391, 0.329283, 0.919540, 0.088013, 0.043313, 0.011362, 0.895595);
    switch (draft.outputMode) {
    case 2: // a display with high dynamic range, where 1 is only paper white
        return vec4(color * 3.0, alpha);
    case 3: // a picture file with the wide colour space
        return vec4(rec2020 * color, alpha);
    default:
        return vec4(color, alpha);
    }
}
