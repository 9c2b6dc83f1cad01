// Light that surfaces in the planes of mirrors send on.
#include "Gx/Source/Lighting/SurfaceLight.glsl"
#ifdef USE_PANORAMA
#include "Gx/Source/Lighting/Panorama.glsl"
#endif

uniform fcb3 { vec4 planes[16]; } mirrors;
uniform sampler2D t10_reflections; // what the nearest mirror shows; see MirrorPicture.glsl for alpha

layout(location = 0) out vec4 color; // alpha: the part of the soft light whose place it takes

const float Tolerance = 0.02; // metres from the plane

void main() {
    vec4 picture = texelFetch(t10_reflections, ivec2(gl_FragCoord.xy), 0);
    Surface surface;
    if (picture.a < 0.5 || !ReadSurface(surface))
        discard;
    vec3 place = ReadPlace();
    vec4 plane = mirrors.planes[int(picture.a) - 1];
    if (abs(dot(plane, vec4(place, 1))) > Tolerance || dot(surface.normal, plane.xyz) < 0.7)
        discard;
    vec3 toEye = GetDirectionToEye(place);
    float slant = pow(1 - clamp(dot(surface.normal, toEye), 0, 1), 5);
    vec3 mirrored = mix(GetMirroredPart(surface), vec3(1), slant);
    float polish = (1 - surface.roughness) * (1 - surface.roughness);
    color = vec4(CutLight(Tint(mirrored, picture.rgb) * polish), surface.metallic * polish);
#ifdef USE_PANORAMA
    // Bodies in the mirror hide the panorama, whose light is there already.
    if (fract(picture.a) > 0)
        color.rgb -= CutLight(MirrorPanorama(surface, toEye)) * polish;
#endif
}
