// Soft light of the room, in haze. It comes from all around, so haze sends as much of it into each direction.
#include "Gx/Source/Lighting/Haze.glsl"
#include "Gx/Source/Device/MirrorPlane.glsl"
#include "Gx/Source/Lighting/FillLight.glsl"

uniform sampler2D t11_pictureLights; // by place: the light of lamps with a picture

layout(location = 0) out vec4 color;
#ifdef TRANSP
layout(location = 1) out vec4 colorBeforePane;
#endif

// What reaches the eye from a part of the ray. The light is so even that the mean of the haze does.
vec3 GatherLight(ViewRay ray, float first, float end) {
    const float Scattering = 20 * HazeStrength / (4 * 3.14159265);
    if (first >= end)
        return vec3(0);
    float density = 0;
    float shift = GetShift(ray);
    for (int i = 0; i < air.haze.fillSamples; ++i) {
        float way = mix(first, end, (float(i) + shift) / float(air.haze.fillSamples));
        density += GetDensity(ray.eye + ray.direction * way);
    }
    vec3 light = vec3(0);
    for (int i = 0; i < fill.count; ++i) {
        // The integral of 1 / (distance^2 + 5).
        vec3 toPlace = fill.centres[i].xyz - ray.eye;
        float middle = dot(toPlace, ray.direction);
        float gap = sqrt(max(dot(toPlace, toPlace) - middle * middle, 0) + 5);
        vec3 strength = fill.lights[i].rgb + texelFetch(t11_pictureLights, ivec2(i, 0), 0).rgb;
        // An LED wall lights nothing behind it. Of the part of the ray that gets most of the light, the end that is
        // farther in front counts.
        vec2 ends = clamp(middle + vec2(-gap, gap), first, end);
        vec2 ahead = dot(fill.fronts[i], vec4(ray.eye, 1)) + dot(fill.fronts[i].xyz, ray.direction) * ends;
        float front = clamp(max(ahead.x, ahead.y), 0, gap);
        light += strength * ((atan((end - middle) / gap) - atan((first - middle) / gap)) * front / (gap * gap));
    }
    return CutLight(light * (fill.strength * density / float(air.haze.fillSamples) * Scattering));
}

void main() {
    ViewRay ray = GetViewRay();
    CutRay(ray, mirror.plane);
#ifdef TRANSP
    color = vec4(GatherLight(ray, max(ray.first, ray.pane), ray.end), ray.depth);
    colorBeforePane = vec4(GatherLight(ray, ray.first, min(ray.end, ray.pane)), ray.depth);
#else
    color = vec4(GatherLight(ray, ray.first, ray.end), ray.depth);
#endif
}
