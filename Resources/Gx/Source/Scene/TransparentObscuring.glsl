// What glass leaves of the picture behind it. Frosted glass shows a blurred one instead.
#include "Gx/Source/Device/FragmentView.glsl"
#include "Gx/Source/Scene/MaterialSurface.glsl"
#include "Gx/Source/Device/MirrorPlane.glsl"

layout(location = 0) out vec4 color;

void main() {
    Surface surface;
    float alpha;
    if (!ReadMaterial(surface, alpha) || IsBehindMirror(place))
        discard;
    color = vec4((1 - alpha * looks.material.opacity) * (1 - looks.material.frost) * looks.material.tint, 1);
}
