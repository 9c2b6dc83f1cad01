// Shows the used part of a texture on the whole target.
uniform fcb3 { vec2 scale, last; } part;
uniform sampler2D t6_s0_picture;

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

void main() {
    color = texture(t6_s0_picture, min(texCoord * part.scale, part.last));
}
