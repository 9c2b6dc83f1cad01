// The light of lamps on surfaces.
#include "Gx/Source/Lighting/SurfaceLight.glsl"
#include "Gx/Source/Lighting/Beam.glsl"
#include "Gx/Source/Lighting/Shadow.glsl"

uniform fcb3 { int mostLooks; } quality;

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

void main() {
    Surface surface;
    if (!ReadSurface(surface))
        discard;
    vec3 place = ReadPlace();
    vec3 toEye = GetDirectionToEye(place);
    vec3 across, down;
    GetPixelSides(surface, place, toEye, across, down);
    vec3 shadowPlace = MoveBeforeSurface(place, toEye);

    vec3 seen = vec3(0);
    LightRange range = GetClusterLights(gl_FragCoord.xy / fragment.view.viewport, GetDepth(place));
    for (; range.first < range.end; ++range.first) {
        int i = GetLight(range.first);
        vec3 toLight = beams.lights[i].apex - place;
        if (dot(surface.normal, toLight) <= 0 || !IsNearBeam(beams.lights[i], place))
            continue;
        Footprint footprint = GetFootprint(beams.lights[i], place, across, down);
        vec3 light = GetBeamIntensity(beams.lights[i], place, footprint, quality.mostLooks);
        if (light == vec3(0))
            continue;
        light *= GetLitPart(t26_s0_shadowMaps, beams.lights[i], shadowPlace, surface.normal) / dot(toLight, toLight);
        seen += ReflectLight(surface, toEye, normalize(toLight), light);
    }
    color = vec4(CutLight(seen), 1);
}
