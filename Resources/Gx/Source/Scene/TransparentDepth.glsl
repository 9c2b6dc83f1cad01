// Where the nearest pane stands. Light before it is not seen through it. A lamp sees what throws its shadow.
#include "Gx/Source/Device/FragmentView.glsl"
#include "Gx/Source/Scene/MaterialSurface.glsl"
#include "Gx/Source/Device/MirrorPlane.glsl"

void main() {
    float least = looks.material.alphaCutoff < 1 ? looks.material.alphaCutoff : 0.5;
    bool isHole = looks.material.hasBaseColorTexture != 0 && texture(t15_s7_baseColor, texCoord).a < least;
    if (isHole || IsBehindMirror(place))
        discard;
}
