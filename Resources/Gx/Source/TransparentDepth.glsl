// Where the nearest pane stands. Light before it is not seen through it.
#include "Gx/Source/View.glsl"

uniform fcb0 { View view; } fragment;

#include "Gx/Source/MaterialSurface.glsl"

void main() {
    if (looks.material.hasBaseColorTexture != 0 && texture(t15_s7_baseColor, texCoord).a < 0.5)
        discard;
}
