// Nothing but a place.
#include "Gx/Source/Transform.glsl"

layout(location = 0) in vec3 position;

void main() { gl_Position = Transform(position); }
