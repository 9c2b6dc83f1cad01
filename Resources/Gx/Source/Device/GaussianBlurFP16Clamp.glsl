// A blur that one broken texel can't spread over the picture.
#include "Gx/Source/Device/Taps.glsl"

layout(location = 0) out vec4 color;

const float Largest = 65504; // of half floats

void main() {
    vec3 sum = vec3(0);
    int i = 0;
    do {
        vec3 value = GetTap(i).rgb;
        sum += mix(clamp(value, 0, Largest), vec3(0), isnan(value)) * blur.taps[i].weight;
    } while (++i < blur.count);
    color = vec4(sum, 1);
}
