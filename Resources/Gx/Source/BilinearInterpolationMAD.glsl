// Copies a texture smoothly, multiplies it and adds to it.
uniform fcb3 { vec4 factor, addend; } change;
uniform sampler2D t6_s0;

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

void main() {
    color = texture(t6_s0, texCoord) * change.factor + change.addend;
}
