// A tube that glows: a cylinder along x from -0.5 to 0.5, which is cut into the cells of the lamp. No buffers.
#include "Gx/Source/Device/View.glsl"

uniform vcb0 { View view; } vertex;
uniform vcb1 { mat4 matrix; } model;
uniform vcb6 { uvec4 data; } draw; // slot, first cell, cells, area of the tube

layout(location = 0) out vec3 place;
layout(location = 1) flat out ivec4 lamp; // slot, cell, none, area

const int Sides = 10;

void main() {
    const vec2 corners[] = vec2[](vec2(0, 0), vec2(1, 0), vec2(1, 1), vec2(1, 1), vec2(0, 1), vec2(0, 0));
    int cell = gl_VertexID / (6 * Sides);
    vec2 corner = corners[gl_VertexID % 6];
    float turn = (float(gl_VertexID / 6 % Sides) + corner.y) * 6.2831853 / float(Sides);
    vec3 point = vec3((float(cell) + corner.x) / float(draw.data.z) - 0.5, cos(turn), sin(turn));
    place = (model.matrix * vec4(point, 1)).xyz;
    lamp = ivec4(draw.data.x, int(draw.data.y) + cell, 0, draw.data.w);
    gl_Position = vertex.view.projection * (vertex.view.view * vec4(place, 1));
}
