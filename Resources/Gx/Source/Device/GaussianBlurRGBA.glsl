// A blur of all four channels, for a layer of a texture.
#define LAYERED
#include "Gx/Source/Device/Taps.glsl"

layout(location = 0) out vec4 color;

void main() {
    color = vec4(0);
    int i = 0;
    do
        color += GetTap(i) * blur.taps[i].weight;
    while (++i < blur.count);
}
