// Depth in half the size: that of one texel in four.
#include "Gx/Source/Frame/SameTexel.glsl"

uniform sampler2D t6_depth;

void main() {
    gl_FragDepth = texelFetch(t6_depth, GetSameTexel(textureSize(t6_depth, 0)), 0).r;
}
