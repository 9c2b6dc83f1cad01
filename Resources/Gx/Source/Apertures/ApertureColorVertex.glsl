// Lines of a laser in its picture.
uniform vcb1 { mat4 matrix; } model;

layout(location = 0) in vec2 position;
layout(location = 6) in vec4 color;

layout(location = 0) out vec4 outColor;

void main() {
    outColor = color;
    gl_Position = model.matrix * vec4(position, 0, 1);
}
