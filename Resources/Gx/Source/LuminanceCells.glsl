// Joins 4 x 4 cells whose luminance was measured.
uniform sampler2D t6;

float JoinCells() {
    ivec2 first = ivec2(gl_FragCoord.xy) * 4;
    float sum = 0;
    for (int y = 0; y < 4; ++y)
        for (int x = 0; x < 4; ++x) {
            float value = texelFetch(t6, first + ivec2(x, y), 0).r;
            sum += value * value;
        }
    return sqrt(sum / 16);
}
