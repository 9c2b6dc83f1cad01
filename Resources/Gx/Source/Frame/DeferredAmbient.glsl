// Light that comes from everywhere. Metals get it like everything else, or else a truss would be black.
#include "Gx/Source/Lighting/SurfaceLight.glsl"

uniform fcb3 { vec3 light; } ambient;
uniform sampler2D t10_s0_occlusion; // occlusion, in half the size

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

void main() {
    Surface surface;
    if (!ReadSurface(surface))
        discard;
    vec3 seen = Tint(surface.baseColor, ambient.light) + Fluoresce(surface, ambient.light);
    color = vec4(CutLight(seen * surface.occlusion * texture(t10_s0_occlusion, texCoord).r), 1);
}
