// A square in the picture of a beam, from a strip without buffers. The model matrix places it; the picture reaches from
// -1 to 1, with y up.
uniform vcb1 { mat4 matrix; } model;

layout(location = 0) out vec2 place; // in the square, from -1 to 1

void main() {
    place = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2 - 1;
    gl_Position = model.matrix * vec4(place, 0, 1);
}
