// Distances from the plane through the eye, in metres, out of texels of the depth buffer.
#include "Gx/Source/Device/FragmentView.glsl"

float GetDistance(float depth) {
    mat4 toView = fragment.view.inverseProjection;
    return -(toView[2].z * depth + toView[3].z) / (toView[2].w * depth + toView[3].w);
}
