// Draws each particle of a jet into a texel of its own: the light on it is the same all over.
uniform vcb3 { ivec2 size; } target; // in texels

layout(location = 0) in vec3 position;
layout(location = 5) in vec2 coordinate;
layout(location = 0) out vec3 place; // the middle of the particle, in the middle of the texel

void main() {
    int particle = gl_VertexID / 6;
    vec2 corner = vec2(particle % target.size.x, particle / target.size.x) + coordinate;
    place = position;
    gl_Position = vec4(corner / vec2(target.size) * vec2(2, -2) + vec2(-1, 1), 0, 1);
}
