// Everything that can be picked.
#include "Gx/Source/Scene/Transform.glsl"

layout(location = 0) in vec3 position;
#ifdef USE_JOINTS_0
#include "Gx/Source/Scene/Joints.glsl"

layout(location = 7) in uvec4 joints;
layout(location = 8) in vec4 weights;
#endif

void main() {
#ifdef USE_JOINTS_0
    gl_Position = Transform(Bend(position, joints, weights));
#else
    gl_Position = Transform(position);
#endif
}
