#include "Gx/Source/Scene/GBufferBody.glsl"

layout(location = 11) in mat4 matrix;

void main() {
    PlaceBody(matrix);
}
