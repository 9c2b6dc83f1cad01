// A plane whose light is measured.
#include "Gx/Source/Scene/Transform.glsl"

layout(location = 0) in vec3 position;

layout(location = 0) out vec3 place; // in the world

void main() {
    place = (model.matrix * vec4(position, 1)).xyz;
    gl_Position = Transform(position);
}
