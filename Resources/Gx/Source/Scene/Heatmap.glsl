// Measures lux on the side of a plane that the eye sees. An alpha of 0 marks the plane.
#include "Gx/Source/Lighting/SurfaceLight.glsl"

layout(location = 0) in vec3 place;
layout(location = 0) out vec4 color;

Surface GetPlane(vec3 toEye) {
    Surface surface;
    surface.normal = normalize(cross(dFdx(place), dFdy(place)));
    if (dot(surface.normal, toEye) < 0)
        surface.normal = -surface.normal;
    return surface;
}

vec3 Measure(Surface surface, vec3 toLight, vec3 light) { return light * max(dot(surface.normal, toLight), 0); }
