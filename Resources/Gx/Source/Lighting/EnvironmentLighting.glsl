// Light from a panorama. Nothing where nothing was drawn, so that the background stays.
#include "Gx/Source/Lighting/SurfaceLight.glsl"
#include "Gx/Source/Lighting/Panorama.glsl"

uniform samplerCube t10_s0_diffuse; // seen by matt surfaces

layout(location = 0) out vec4 color;

void main() {
    Surface surface;
    if (!ReadSurface(surface))
        discard;
    vec3 mattLight = textureLod(t10_s0_diffuse, surface.normal * panorama.rotation, 0).rgb;
    vec3 seen = Tint(surface.baseColor, mattLight) * (1 - surface.metallic) + Fluoresce(surface, mattLight);
    seen *= surface.occlusion * panorama.strength;
    color = vec4(CutLight(seen + MirrorPanorama(surface, GetDirectionToEye(ReadPlace()))), 1);
}
