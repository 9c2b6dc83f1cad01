// Soft light on surfaces, from a few places and from everywhere. Metals get it like everything else, or else a truss would
// be black.
#include "Gx/Source/Lighting/SurfaceLight.glsl"
#include "Gx/Source/Lighting/FillLight.glsl"

uniform sampler2D t10_s0_occlusion; // occlusion, in half the size

layout(location = 0) in vec2 texCoord;
layout(location = 1) flat in vec3 pictureLights[16];
layout(location = 0) out vec4 color;

void main() {
    Surface surface;
    if (!ReadSurface(surface))
        discard;
    vec3 place = ReadPlace();
    vec3 lux = vec3(0);
    for (int i = 0; i < fill.count; ++i) {
        vec3 way = fill.centres[i].xyz - place;
        float distance2 = max(dot(way, way), 1e-6);
        float distance = sqrt(distance2);
        float front = clamp(dot(fill.fronts[i], vec4(place, 1)), 0, distance);
        // (0.2 + 0.8 cos) / (distance^2 + 5), and less at a flat angle to an LED wall
        float part = (0.2 * distance + 0.8 * max(dot(surface.normal, way), 0)) * front / (distance2 * (distance2 + 5));
        lux += (fill.lights[i].rgb + pictureLights[i]) * part;
    }
    lux = lux * (100 * fill.strength) + fill.ambient;
    vec3 seen = (Tint(surface.baseColor, lux) + Fluoresce(surface, lux)) / Pi;
    color = vec4(CutLight(seen * surface.occlusion * texture(t10_s0_occlusion, texCoord).r), 1);
}
