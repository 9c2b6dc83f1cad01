// One direction of a blur: the weighted sum of texels in a row or a column.
#include "Gx/Source/Taps.glsl"

layout(location = 0) out vec4 color;

void main() {
    vec3 sum = vec3(0);
    for (int i = 0; i < blur.count; ++i)
        sum += GetTap(i).rgb * blur.taps[i].weight;
    color = vec4(sum, 1);
}
