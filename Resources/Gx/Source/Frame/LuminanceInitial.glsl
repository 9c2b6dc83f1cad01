// How bright the cells of a picture are: the root of the mean square, in which dark surroundings hardly count. The largest
// channel counts as well, or else a blue stage would be burnt out.
#include "Gx/Source/Device/Light.glsl"

uniform fcb3 { uvec2 size; } picture;
uniform sampler2D t6_picture;

layout(location = 0) out float luminance;

const uint Cells = 64; // in each direction
const uint Rows = 8;   // Eight of them lie side by side: processors share pictures by their width.
const float Largest = 1000; // a lens that looks at the camera

void main() {
    uvec2 cell = uvec2(gl_FragCoord.xy);
    cell = uvec2(cell.x % Cells, cell.y + cell.x / Cells * Rows);
    uvec2 first = cell * picture.size / Cells;
    uvec2 end = (cell + 1) * picture.size / Cells;
    float sum = 0;
    for (uint y = first.y; y < end.y; ++y)
        for (uint x = first.x; x < end.x; ++x) {
            vec3 light = CutLight(texelFetch(t6_picture, ivec2(x, y), 0).rgb);
            float value = min((GetLuminance(light) + max(light.r, max(light.g, light.b))) / 2, Largest);
            sum += value * value;
        }
    // Every pixel counts, and all count the same, or a moving spot would make the picture pump. Cells differ by a row or a
    // column.
    luminance = sqrt(sum * float(Cells * Cells) / float(picture.size.x * picture.size.y));
}
