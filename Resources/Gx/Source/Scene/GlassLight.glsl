// What glass makes of the light of a lamp. Gauze and screens show it on both sides.
#include "Gx/Source/Lighting/SurfaceLight.glsl"
#include "Gx/Source/Scene/MaterialSurface.glsl"
#include "Gx/Source/Device/MirrorPlane.glsl"

struct Glass {
    Surface surface;
    vec3 paint; // what the light that comes through brings along
    float alpha; // of the picture on it: clear parts have no gloss either
};

// False where the picture on it has a hole, and behind a mirror.
bool ReadGlass(out Glass glass) {
    bool isThere = ReadMaterial(glass.surface, glass.alpha);
    vec3 color = glass.surface.baseColor / White;
    glass.surface.baseColor = color * looks.material.opacity;
    glass.paint = color * looks.material.backprojection;
    return isThere && !IsBehindMirror(place);
}

bool IsLit(Glass glass, vec3 toLight) {
    return dot(glass.surface.normal, toLight) > 0 || looks.material.backprojection > 0;
}

// Where to ask for shadows. The far side of a screen must not stand in that of its near one.
vec3 GetPlaceBefore(vec3 toLight) { return place + normalize(toLight) * 0.1; }

vec3 LightGlass(Glass glass, vec3 toEye, vec3 toLight, vec3 illuminance) {
    float side = dot(glass.surface.normal, toLight);
    return glass.alpha * (side > 0 ? ReflectLight(glass.surface, toEye, toLight, illuminance)
                                   : Tint(glass.paint, illuminance) * (-side / Pi));
}
