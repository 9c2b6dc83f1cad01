#include "Gx/Source/Scene/ShadowMapBody.glsl"

uniform vcb1 { mat4 matrix; } model;
uniform vcb6 { int view; } draw;

void main() {
    PlaceCaster(model.matrix, draw.view);
}
