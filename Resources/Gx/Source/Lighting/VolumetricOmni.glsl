// Lamps that shine to all sides, in haze.
#include "Gx/Source/Lighting/Haze.glsl"
#include "Gx/Source/Device/MirrorPlane.glsl"
#include "Gx/Source/Lighting/Omni.glsl"
#include "Gx/Source/Lighting/Shadow.glsl"

layout(location = 0) flat in ivec2 steps;
layout(location = 0) out vec4 color;
#ifdef TRANSP
layout(location = 1) out vec4 colorBeforePane;
#endif

void AddLamp(inout Scattered scattered, OmniLight lamp, ViewRay ray) {
    float middle = dot(lamp.position - ray.eye, ray.direction);
    vec3 toRay = ray.eye + ray.direction * middle - lamp.position;
    float inside = lamp.range * lamp.range - dot(toRay, toRay);
    if (inside <= 0)
        return;
    ray.first = max(ray.first, middle - sqrt(inside));
    ray.end = min(ray.end, middle + sqrt(inside));
    if (ray.first >= ray.end)
        return;

    Samples samples = PlaceSamples(ray, lamp.position, 3.14159265, air.haze.omniSamples, air.haze.leastSamples, steps);
    do {
        Sample at = TakeSample(samples);
        vec3 point = ray.eye + ray.direction * at.way;
        Arrival arrival = GetOmniLight(lamp, point);
        vec3 light = arrival.light * (at.distance * at.distance);
        light *= GetLitPart(t26_s0_shadowMaps, lamp, point - arrival.toLight * HazeMargin);
        AddLight(scattered, ray, samples, at.way, light * GetScattering(dot(arrival.toLight, ray.direction)));
    } while (samples.next < samples.end);
}

void main() {
    ViewRay ray = GetViewRay();
    CutRay(ray, mirror.plane);
    Scattered scattered = Scattered(vec3(0), vec3(0));
    LightRange range = GetTileLights((vec2(ray.pixel) + 0.5) / vec2(air.haze.picture.size));
    if (range.first < range.end && ray.first < ray.end) {
        do
            AddLamp(scattered, omnis.lights[GetLight(range.first)], ray);
        while (++range.first < range.end);
    }
#ifdef TRANSP
    color = vec4(CutLight(scattered.behind), ray.depth);
    colorBeforePane = vec4(CutLight(scattered.before), ray.depth);
#else
    color = vec4(CutLight(scattered.behind + scattered.before), ray.depth);
#endif
}
