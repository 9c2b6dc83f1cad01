// Thin dashed lines.
#include "Gx/Source/Scene/Transform.glsl"

layout(location = 0) in vec3 position;

layout(location = 0) flat out vec2 start; // of the line, in pixels: that of its first vertex

void main() {
    gl_Position = Transform(position);
    start = (gl_Position.xy / gl_Position.w * vec2(0.5, -0.5) + 0.5) * vertex.view.viewport;
}
