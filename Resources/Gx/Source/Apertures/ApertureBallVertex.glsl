// A lamp that is a glowing ball, of radius 1. No buffers.
#include "Gx/Source/Device/View.glsl"

uniform vcb0 { View view; } vertex;
uniform vcb1 { mat4 matrix; } model;
uniform vcb6 { uvec4 data; } draw; // slot

layout(location = 0) out vec3 place;
layout(location = 1) flat out ivec4 lamp; // slot, no cell

const int Columns = 24;
const int Rows = 12;

// The tiles are flat: their middles lie up to 1.7 % of the radius behind the surface of the ball's body, and would be
// hidden by it. They are brought nearer by that, but not made larger.
float GetShift(float radius) {
    mat4 projection = vertex.view.projection;
    float depth = -(vertex.view.view * model.matrix[3]).z;
    float w = projection[2][3] == 0 ? 1 : max(depth - radius, radius / 2);
    return 0.02 * radius * (projection[2][2] * projection[3][3] - projection[3][2] * projection[2][3]) / (w * w);
}

void main() {
    const vec2 corners[] = vec2[](vec2(0, 0), vec2(1, 0), vec2(1, 1), vec2(1, 1), vec2(0, 1), vec2(0, 0));
    int tile = gl_VertexID / 6;
    vec2 turn = (vec2(tile % Columns, tile / Columns) + corners[gl_VertexID % 6]) * 3.14159265 / vec2(Columns / 2, Rows);
    vec3 point = vec3(sin(turn.y) * cos(turn.x), cos(turn.y), sin(turn.y) * sin(turn.x));
    place = (model.matrix * vec4(point, 1)).xyz;
    lamp = ivec4(draw.data.x, -1, 0, 0);
    gl_Position = vertex.view.projection * (vertex.view.view * vec4(place, 1));
    gl_Position.z += GetShift(model.matrix[0][0]) * gl_Position.w;
}
