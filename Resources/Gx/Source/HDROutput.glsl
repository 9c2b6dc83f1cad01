// The light as it is, for pictures that can hold it.
#include "Gx/Source/SameTexel.glsl"

uniform sampler2D t6;

layout(location = 0) out vec4 color;

void main() {
    color = vec4(texelFetch(t6, GetSameTexel(textureSize(t6, 0)), 0).rgb, 1);
}
