#include "Gx/Source/ShadowMapBody.glsl"

layout(location = 11) in mat4 matrix;
uniform usamplerBuffer vt22;

void main() {
    PlaceCaster(matrix, int(texelFetch(vt22, gl_InstanceID).r));
}
