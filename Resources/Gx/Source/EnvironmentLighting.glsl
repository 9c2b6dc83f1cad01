// Light from a panorama. Nothing where nothing was drawn, so that the background stays.
#include "Gx/Source/SurfaceLight.glsl"

uniform fcb3 {
    float strength;
    float levels; // of the specular map
    layout(offset = 16) mat3 rotation; // row by row
} panorama;
uniform samplerCube t10_s0_environment; // as it is
uniform samplerCube t11_s0_diffuse;     // seen by matt surfaces
uniform samplerCube t12_s0_specular;    // by glossy ones, a level for each roughness
uniform sampler2D t13_s0_mirroredPart;  // how much of it is mirrored

layout(location = 0) out vec4 color;

// Polished surfaces mirror the panorama itself: the specular map is too coarse for them.
vec3 GetMirrored(vec3 direction, float roughness) {
    vec3 soft = textureLod(t12_s0_specular, direction, roughness * (panorama.levels - 1)).rgb;
    return mix(textureLod(t10_s0_environment, direction, 0).rgb, soft, min(roughness * 10, 1));
}

void main() {
    Surface surface;
    if (!ReadSurface(surface))
        discard;
    vec3 toEye = GetDirectionToEye(ReadPlace());
    float nv = clamp(dot(surface.normal, toEye), 0, 1);
    vec3 mattLight = textureLod(t11_s0_diffuse, surface.normal * panorama.rotation, 0).rgb;
    vec3 glossyLight = GetMirrored(reflect(-toEye, surface.normal) * panorama.rotation, surface.roughness);
    vec2 part = textureLod(t13_s0_mirroredPart, vec2(nv, surface.roughness), 0).rg;
    vec3 seen = mattLight * surface.baseColor * (1 - surface.metallic) + Fluoresce(surface, mattLight) +
                glossyLight * (GetMirroredPart(surface) * part.x + part.y);
    color = vec4(CutLight(seen * surface.occlusion * panorama.strength), 1);
}
