// Joins 64 cells whose luminance was measured.
uniform sampler2D t6_luminance;

float JoinCells(ivec2 first, ivec2 size) {
    float sum = 0;
    int i = 0;
    do {
        float value = texelFetch(t6_luminance, first + ivec2(i % size.x, i / size.x), 0).r;
        sum += value * value;
    } while (++i < size.x * size.y);
    return sqrt(sum / float(size.x * size.y));
}
