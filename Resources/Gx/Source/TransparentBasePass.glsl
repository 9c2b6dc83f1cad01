// What is seen on glass without any lamp: its own light, light that comes from everywhere, and on frosted glass the
// blurred picture of what lies behind.
#include "Gx/Source/SurfaceLight.glsl"
#include "Gx/Source/MaterialSurface.glsl"

uniform fcb3 {
    vec3 ambient;
    layout(offset = 16) vec2 usedPart; // of the targets
} base;
uniform sampler2D t6_s0; // the blurred picture

layout(location = 0) out vec4 color;

void main() {
    Surface surface;
    float opacity;
    if (!ReadMaterial(surface, opacity))
        discard;
    vec3 behind = texture(t6_s0, gl_FragCoord.xy / fragment.view.viewport * base.usedPart).rgb;
    vec3 seen = GetEmission() + base.ambient * surface.baseColor / White * (opacity * surface.occlusion);
    seen += behind * ((1 - opacity) * looks.material.frost * looks.material.tint);
    color = vec4(CutLight(seen), 1);
}
