// The face of an LED panel. Its texture coordinates are metres from the lower left corner.
#include "Gx/Source/Scene/Transform.glsl"

layout(location = 0) in vec3 position;
layout(location = 5) in vec2 coordinate;

layout(location = 0) out vec2 face;
layout(location = 1) out vec3 place;

void main() {
    face = coordinate;
    place = (model.matrix * vec4(position, 1)).xyz;
    gl_Position = Transform(position);
}
