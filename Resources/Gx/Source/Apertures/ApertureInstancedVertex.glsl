#include "Gx/Source/Apertures/ApertureCell.glsl"

layout(location = 11) in mat4 matrix;
uniform usamplerBuffer vt22_instances;

void main() {
    uvec4 data;
    for (int i = 0; i < 4; ++i)
        data[i] = texelFetch(vt22_instances, gl_InstanceID * 4 + i).r;
    PlaceOpening(matrix, data);
}
