// Nothing but a place.
#include "Gx/Source/Scene/Transform.glsl"

layout(location = 0) in vec3 position;

void main() { gl_Position = Transform(position); }
