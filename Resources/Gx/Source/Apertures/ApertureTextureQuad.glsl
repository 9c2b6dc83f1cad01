// A square in the picture of a beam, as ApertureQuad.glsl has it, with a part of another picture.
uniform vcb1 { mat4 matrix; } model;
uniform vcb3 { mat4 matrix; } part; // from -1 and 1 to texture coordinates

layout(location = 0) out vec2 texCoord;

void main() {
    vec4 place = vec4(vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2 - 1, 0, 1);
    texCoord = (part.matrix * place).xy;
    gl_Position = model.matrix * place;
}
