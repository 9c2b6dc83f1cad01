// Copies a texture, smoothly when the sizes differ.
uniform sampler2D t6_s0_picture;

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

void main() {
    color = texture(t6_s0_picture, texCoord);
}
