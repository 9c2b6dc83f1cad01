// Lines of any width: six vertices each, which are two triangles on the screen. Every vertex knows its own end of the
// line and the other one.
#include "Gx/Source/Scene/Transform.glsl"

layout(location = 0) in vec3 position;
layout(location = 1) in vec3 otherPosition;
#ifdef USE_JOINTS_0
#include "Gx/Source/Scene/Joints.glsl"

layout(location = 7) in uvec4 joints;
layout(location = 8) in vec4 weights;
layout(location = 9) in uvec4 otherJoints;
layout(location = 10) in vec4 otherWeights;

vec3 GetEnd() { return Bend(position, joints, weights); }
vec3 GetOtherEnd() { return Bend(otherPosition, otherJoints, otherWeights); }
#else
vec3 GetEnd() { return position; }
vec3 GetOtherEnd() { return otherPosition; }
#endif

uniform vcb4 { float width; } line; // pixels

// The side of the line on which each vertex lies, seen along its own direction: the ends look at each other.
const float Sides[6] = float[](1, -1, 1, 1, -1, 1);

// Moves an end that lies behind the border to it. Distances are negative behind it.
vec4 Cut(vec4 end, vec4 other, float distance, float otherDistance) {
    return distance < 0 && otherDistance > 0 ? mix(end, other, distance / (distance - otherDistance)) : end;
}

void main() {
    vec4 wholeEnd = Transform(GetEnd());
    vec4 wholeOther = Transform(GetOtherEnd());
    // At the near plane. Beyond the eye a point would appear on the opposite side of the picture.
    vec4 end = Cut(wholeEnd, wholeOther, wholeEnd.z, wholeOther.z);
    vec4 other = Cut(wholeOther, wholeEnd, wholeOther.z, wholeEnd.z);
    if (end.w <= 0 || other.w <= 0) {
        gl_Position = vec4(0, 0, -1, 1); // nothing of it is in front of the eye
        return;
    }
    vec2 pixels = vertex.view.viewport * 0.5;
    vec2 along = (other.xy / other.w - end.xy / end.w) * pixels;
    float size = length(along);
    along = size > 0 ? along / size : vec2(1, 0);
    vec2 across = vec2(-along.y, along.x) * Sides[gl_VertexID % 6];
    // Half the width beyond the end, too, so that corners close.
    vec2 offset = (across - along) * max(line.width, 1) * 0.5;
    gl_Position = vec4(end.xy + offset / pixels * end.w, end.zw);
}
