#include "Gx/Source/View.glsl"

uniform vcb0 { View view; } vertex;
uniform vcb6 { int slot; } laser;

layout(location = 0) in vec3 position;
layout(location = 6) in vec4 color;

layout(location = 0) out vec3 place;
layout(location = 1) out vec4 beam;
layout(location = 2) flat out int slot;

void main() {
    place = position;
    beam = color;
    slot = laser.slot;
    gl_Position = vertex.view.projection * (vertex.view.view * vec4(position, 1));
}
