// Where the nearest pane stands. Light before it is not seen through it.
#include "Gx/Source/FragmentView.glsl"
#include "Gx/Source/MaterialSurface.glsl"
#include "Gx/Source/MirrorPlane.glsl"

void main() {
    bool isHole = looks.material.hasBaseColorTexture != 0 && texture(t15_s7_baseColor, texCoord).a < 0.5;
    if (isHole || IsBehindMirror(place))
        discard;
}
