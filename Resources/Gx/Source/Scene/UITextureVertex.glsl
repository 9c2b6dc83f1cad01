// Text and pictures.
#include "Gx/Source/Scene/Transform.glsl"

layout(location = 0) in vec3 position;
layout(location = 5) in vec2 texCoord;

layout(location = 0) out vec2 outTexCoord;

void main() {
    gl_Position = Transform(position);
    outTexCoord = texCoord;
}
