// The square around the opening of a lamp, as ApertureQuad.glsl has it. All that changes evenly over the picture is
// worked out at its corners: on a processor, each number less for a fragment counts.
uniform vcb1 { mat4 matrix; } model;
uniform vcb3 {
    mat4 toTexture; // of a gobo, from the picture
    vec4 blades[4]; // how much less light there is to the right and up, and how much in the middle
} gate;

layout(location = 0) out vec2 place; // in the square, from -1 to 1
layout(location = 1) out vec2 inPicture;
layout(location = 2) out vec2 texCoord;
layout(location = 3) out vec4 besideBlades; // how much light there is; over 1 and under 0 where no edge is near

void main() {
    place = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2 - 1;
    gl_Position = model.matrix * vec4(place, 0, 1);
    inPicture = gl_Position.xy;
    texCoord = (gate.toTexture * vec4(inPicture, 0, 1)).xy;
    for (int i = 0; i < 4; ++i)
        besideBlades[i] = gate.blades[i].z - dot(gate.blades[i].xy, inPicture);
}
