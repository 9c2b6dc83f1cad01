// Objects that are nothing but a picture.
#include "Gx/Source/Scene/Transform.glsl"

layout(location = 0) in vec3 position;
layout(location = 5) in vec2 coordinate;
layout(location = 0) out vec2 texCoord;

void main() {
    texCoord = vec2(coordinate.x, 1 - coordinate.y); // the first row of a picture is its top
    gl_Position = Transform(position);
}
