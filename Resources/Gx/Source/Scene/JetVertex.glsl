// Small pictures that face the eye, in the world already.
#include "Gx/Source/Device/View.glsl"

uniform vcb0 { View view; } vertex;
uniform sampler2D vt6_lights; // the light on each of them

layout(location = 0) in vec3 position;
layout(location = 5) in vec2 coordinate;
layout(location = 6) in vec4 tint;
layout(location = 0) out vec3 place;
layout(location = 1) out vec2 texCoord;
layout(location = 2) out float opacity;
layout(location = 3) out vec3 light;

void main() {
    int particle = gl_VertexID / 6;
    int width = max(textureSize(vt6_lights, 0).x, 1);
    place = position;
    texCoord = vec2(coordinate.x, 1 - coordinate.y); // the first row of a picture is its top
    opacity = tint.a;
    light = texelFetch(vt6_lights, ivec2(particle % width, particle / width), 0).rgb;
    gl_Position = vertex.view.projection * (vertex.view.view * vec4(position, 1));
}
