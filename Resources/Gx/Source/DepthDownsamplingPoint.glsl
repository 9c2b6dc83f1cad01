// Depth in half the size: that of one texel in four.
#include "Gx/Source/SameTexel.glsl"

uniform sampler2D t6;

void main() {
    gl_FragDepth = texelFetch(t6, GetSameTexel(textureSize(t6, 0)), 0).r;
}
