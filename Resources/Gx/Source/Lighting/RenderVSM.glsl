// What a lamp sees, for Shadow.glsl: the distance as a part of the farthest one, and its square.
#include "Gx/Source/Device/FragmentView.glsl"

layout(location = 0) in vec3 place;
layout(location = 0) out vec4 moments;

void main() {
    float depth = length(place) / fragment.view.far;
    moments = vec4(depth, depth * depth, 0, 1);
}
