// Where the nearest pane stands. Light before it is not seen through it.
#include "Gx/Source/Device/FragmentView.glsl"
#include "Gx/Source/Scene/MaterialSurface.glsl"
#include "Gx/Source/Device/MirrorPlane.glsl"

void main() {
    bool isHole = looks.material.hasBaseColorTexture != 0 && texture(t15_s7_baseColor, texCoord).a < 0.5;
    if (isHole || IsBehindMirror(place))
        discard;
}
