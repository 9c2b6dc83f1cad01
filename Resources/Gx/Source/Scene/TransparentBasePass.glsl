// What is seen on glass without any lamp: its own light, light that comes from everywhere, and on frosted glass the
// blurred picture of what lies behind.
#include "Gx/Source/Lighting/SurfaceLight.glsl"
#include "Gx/Source/Scene/MaterialSurface.glsl"
#include "Gx/Source/Device/MirrorPlane.glsl"

uniform fcb3 { vec3 light; } ambient;
uniform sampler2D t6_s0_background; // the blurred picture

layout(location = 0) out vec4 color;

void main() {
    Surface surface;
    float alpha;
    bool isThere = ReadMaterial(surface, alpha);
    float opacity = alpha * looks.material.opacity;
    vec2 pixel = gl_FragCoord.xy / fragment.view.viewport * fragment.view.viewportToTarget;
    vec3 behind = texture(t6_s0_background, pixel).rgb;
    vec3 seen = GetEmission() * alpha;
    seen += Tint(surface.baseColor / White, ambient.light) * (opacity * surface.occlusion);
    seen += behind * ((1 - opacity) * looks.material.frost * looks.material.tint);
    color = vec4(CutLight(seen), 1);
    if (!isThere || IsBehindMirror(place))
        discard;
}
