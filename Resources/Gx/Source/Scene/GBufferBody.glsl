// A body on its way into the G-buffer. Each program has the body's matrix from somewhere else.
#include "Gx/Source/Device/View.glsl"
#include "Gx/Source/Scene/Material.glsl"
#include "Gx/Source/Scene/Body.glsl"

uniform vcb0 { View view; } vertex;
uniform vcb2 { Material material; } looks;

invariant gl_Position; // See Transform.glsl.

layout(location = 2) in vec3 normal;
layout(location = 0) out vec3 place;
layout(location = 1) out vec3 surfaceNormal;
layout(location = 2) out vec2 texCoord;
#ifdef USE_TANGENT_SPACE
layout(location = 3) in vec3 tangent;
layout(location = 4) in vec3 bitangent;
layout(location = 3) out vec3 surfaceTangent;
layout(location = 4) out vec3 surfaceBitangent;
#endif
#ifdef USE_TEX_COORD_0
layout(location = 5) in vec2 coordinate;
#endif

void PlaceBody(mat4 model) {
    mat3 turn = mat3(model);
#ifdef USE_JOINTS_0
    turn *= mat3(GetJointMatrix(joints, weights, 1));
#endif
    surfaceNormal = turn * normal;
#ifdef USE_TANGENT_SPACE
    surfaceTangent = turn * tangent;
    surfaceBitangent = turn * bitangent;
#endif
#ifdef USE_TEX_COORD_0
    texCoord = (looks.material.matrix * vec4(coordinate, 0, 1)).xy;
#else
    texCoord = (looks.material.matrix * vec4(position, 1)).xy; // pictures bend with the body
#endif
    place = (model * vec4(GetBodyPoint(), 1)).xyz;
    gl_Position = vertex.view.projection * (vertex.view.view * vec4(place, 1));
}
