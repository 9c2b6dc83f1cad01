#include "Gx/Source/Scene/ShadowMapBody.glsl"

layout(location = 11) in mat4 matrix;
uniform usamplerBuffer vt22_instances;

void main() {
    PlaceCaster(matrix, int(texelFetch(vt22_instances, gl_InstanceID).r));
}
