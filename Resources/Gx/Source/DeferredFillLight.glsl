// Fill light on surfaces. Metals get it like everything else, as they do with ambient light.
#include "Gx/Source/SurfaceLight.glsl"
#include "Gx/Source/FillLight.glsl"

uniform sampler2D t10_s0; // occlusion, in half the size

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

void main() {
    Surface surface;
    if (!ReadSurface(surface))
        discard;
    vec3 place = ReadPlace();
    vec3 lux = vec3(0);
    for (int i = 0; i < fill.count; ++i) {
        vec3 way = fill.centres[i].xyz - place;
        float distance2 = dot(way, way);
        float facing = max(dot(surface.normal, way * inversesqrt(max(distance2, 1e-6))), 0);
        lux += GetFillLight(i) * (0.2 + 0.8 * facing) / (distance2 + 5);
    }
    lux *= 100;
    vec3 seen = (lux * surface.baseColor + Fluoresce(surface, lux)) / Pi;
    color = vec4(CutLight(seen * surface.occlusion * texture(t10_s0, texCoord).r), 1);
}
