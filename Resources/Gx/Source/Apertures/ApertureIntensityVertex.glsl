// A square over the whole target, from a strip without buffers.
layout(location = 0) out vec2 texCoord;

uniform vcb3 { mat4 matrix; } turn;

void main() {
    vec2 place = vec2(gl_VertexID & 1, gl_VertexID >> 1);
    texCoord = (turn.matrix * vec4(place, 0, 1)).xy;
    gl_Position = vec4(place.x * 2 - 1, 1 - place.y * 2, 0, 1);
}
