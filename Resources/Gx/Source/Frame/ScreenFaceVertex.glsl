// The face of a screen.
#include "Gx/Source/Device/View.glsl"

uniform vcb0 { View view; } vertex;

#ifdef BEYOND
layout(location = 2) in vec3 position; // with all pixels that it covers a part of
#else
layout(location = 0) in vec3 position;
#endif
layout(location = 5) in vec2 coordinate;

layout(location = 0) out vec2 face; // from 0 to 1, and a little beyond

void main() {
    face = coordinate;
    gl_Position = vertex.view.projection * (vertex.view.view * vec4(position, 1));
}
