// The whole picture, with the rays that it is seen by.
#include "Gx/Source/View.glsl"

uniform vcb0 { View view; } vertex;
uniform vcb6 { ivec2 steps; } part; // of the samples along a ray: the first, and how many

layout(location = 0) out vec3 eye;
layout(location = 1) out vec3 end;
layout(location = 2) flat out ivec2 steps;

void main() {
    vec2 position = vec2(gl_VertexID == 1 ? 3 : -1, gl_VertexID == 2 ? -3 : 1);
    bool isPerspective = vertex.view.projection[2][3] != 0;
    vec4 near = vertex.view.inverseViewProjection * vec4(position, 0, 1);
    vec4 far = vertex.view.inverseViewProjection * vec4(position, 1, 1);
    eye = isPerspective ? vertex.view.camera : near.xyz / near.w;
    end = far.xyz / far.w;
    steps = part.steps;
    gl_Position = vec4(position, 0, 1);
}
