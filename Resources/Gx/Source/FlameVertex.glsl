// Small pictures that face the eye, in the world already.
#include "Gx/Source/View.glsl"

uniform vcb0 { View view; } vertex;

layout(location = 0) in vec3 position;
layout(location = 5) in vec2 coordinate;
layout(location = 6) in vec4 tint;
layout(location = 0) out vec3 place;
layout(location = 1) out vec2 texCoord;
layout(location = 2) out float opacity;

void main() {
    place = position;
    texCoord = vec2(coordinate.x, 1 - coordinate.y); // the first row of a picture is its top
    opacity = tint.a;
    gl_Position = vertex.view.projection * (vertex.view.view * vec4(position, 1));
}
