// Distances from the plane through the eye, in metres, out of texels of the depth buffer.
#include "Gx/Source/View.glsl"

uniform fcb0 { View view; } fragment;

float GetDistance(float depth) {
    mat4 toView = fragment.view.inverseProjection;
    return -(toView[2].z * depth + toView[3].z) / (toView[2].w * depth + toView[3].w);
}

// How far one lies behind the other, for the nearer one as 1.
float GetStep(float a, float b) {
    return abs(a - b) / max(min(a, b), 1e-3);
}
