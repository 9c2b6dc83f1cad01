#include "Gx/Source/Scene/GBufferBody.glsl"

uniform vcb1 { mat4 matrix; } model;

void main() {
    PlaceBody(model.matrix);
}
