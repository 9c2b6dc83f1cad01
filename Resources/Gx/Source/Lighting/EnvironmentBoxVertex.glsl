// A box around the eye, behind everything.
#include "Gx/Source/Device/View.glsl"

uniform vcb0 { View view; } vertex;
uniform vcb3 { mat3 rotation; } panorama; // row by row

layout(location = 0) in vec3 position;
layout(location = 0) out vec3 direction;

void main() {
    direction = position * panorama.rotation;
    gl_Position = (vertex.view.projection * vec4(mat3(vertex.view.view) * position, 1)).xyww;
}
