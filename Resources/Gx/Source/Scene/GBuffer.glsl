// The surface of a body, and with OUTPUT_COLOR the light that it emits.
#include "Gx/Source/Device/FragmentView.glsl"
#include "Gx/Source/Scene/MaterialSurface.glsl"
#include "Gx/Source/Device/MirrorPlane.glsl"

layout(location = 0) out vec3 target0;
layout(location = 1) out vec3 target1;
layout(location = 2) out vec4 target2;
layout(location = 3) out vec3 target3;

void main() {
    Surface surface;
    float alpha;
    bool isThere = ReadMaterial(surface, alpha);
    PackSurface(surface, target0, target1, target2);
#ifdef OUTPUT_COLOR
    target3 = GetEmission();
#else
    target3 = vec3(0);
#endif
    if (!isThere || IsBehindMirror(place))
        discard;
}
