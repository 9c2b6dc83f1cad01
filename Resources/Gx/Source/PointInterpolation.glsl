// Copies texels as they are.
#include "Gx/Source/SameTexel.glsl"

uniform sampler2D t6;

layout(location = 0) out vec4 color;

void main() {
    color = texelFetch(t6, GetSameTexel(textureSize(t6, 0)), 0);
}
