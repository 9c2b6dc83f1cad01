// Copies texels as they are.
#include "Gx/Source/Frame/SameTexel.glsl"

uniform sampler2D t6_picture;

layout(location = 0) out vec4 color;

void main() {
    color = texelFetch(t6_picture, GetSameTexel(textureSize(t6_picture, 0)), 0);
}
