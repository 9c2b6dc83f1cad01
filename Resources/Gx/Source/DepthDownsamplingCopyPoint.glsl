// Depth in half the size, and a copy for those who read it while it is tested.
#include "Gx/Source/SameTexel.glsl"

uniform sampler2D t6;

layout(location = 0) out float copy;

void main() {
    copy = texelFetch(t6, GetSameTexel(textureSize(t6, 0)), 0).r;
    gl_FragDepth = copy;
}
