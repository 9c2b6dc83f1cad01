// The face of an LED panel. Its texture coordinates are metres from the lower left corner.
#include "Gx/Source/Transform.glsl"

layout(location = 0) in vec3 position;
layout(location = 5) in vec2 coordinate;

layout(location = 0) out vec2 face;

void main() {
    face = coordinate;
    gl_Position = Transform(position);
}
