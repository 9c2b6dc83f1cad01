// The points of a body. A mesh with joints may have been bent.
layout(location = 0) in vec3 position;

#ifdef USE_JOINTS_0
#include "Gx/Source/Scene/Joints.glsl"

layout(location = 7) in uvec4 joints;
layout(location = 8) in vec4 weights;

vec3 GetBodyPoint() { return Bend(position, joints, weights); }
#else
vec3 GetBodyPoint() { return position; }
#endif
