// What glass leaves of the picture behind it. Frosted glass shows a blurred one instead.
#include "Gx/Source/Device/FragmentView.glsl"
#include "Gx/Source/Scene/MaterialSurface.glsl"
#include "Gx/Source/Device/MirrorPlane.glsl"

layout(location = 0) out vec4 color;

void main() {
    Surface surface;
    float opacity;
    if (!ReadMaterial(surface, opacity) || IsBehindMirror(place))
        discard;
    color = vec4((1 - opacity) * (1 - looks.material.frost) * looks.material.tint, 1);
}
