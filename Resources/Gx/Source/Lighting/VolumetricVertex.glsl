// The whole picture.
uniform vcb6 { ivec2 steps; } part; // of the samples along a ray: the first, and how many

layout(location = 0) flat out ivec2 steps;

void main() {
    steps = part.steps;
    gl_Position = vec4(gl_VertexID == 1 ? 3 : -1, gl_VertexID == 2 ? -3 : 1, 0, 1);
}
