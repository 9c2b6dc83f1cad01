// Soft light of the room, in haze. It comes from all around, so haze sends as much of it into each direction.
#include "Gx/Source/Haze.glsl"
#include "Gx/Source/FillLight.glsl"

layout(location = 0) in vec3 eye;
layout(location = 1) in vec3 end;
layout(location = 0) out vec4 color;
#ifdef TRANSP
layout(location = 1) out vec4 colorBeforePane;
#endif

void main() {
    const float Scattering = 0.3 / (4 * 3.14159265);
    ViewRay ray = GetViewRay(eye, end);
    int count = ray.first < ray.end ? air.haze.fillSamples : 0;
    float stride = (ray.end - ray.first) / float(air.haze.fillSamples);
    float shift = GetShift();
    Scattered scattered = Scattered(vec3(0), vec3(0));
    for (int i = 0; i < count; ++i) {
        float way = ray.first + stride * (float(i) + shift);
        vec3 point = ray.eye + ray.direction * way;
        vec3 lux = vec3(0);
        for (int j = 0; j < fill.count; ++j) {
            vec3 toPlace = fill.centres[j].xyz - point;
            lux += GetFillLight(j) * 20 / (dot(toPlace, toPlace) + 5);
        }
        vec3 light = lux * (GetDensity(point) * stride * Scattering);
        if (way < ray.pane)
            scattered.before += light;
        else
            scattered.behind += light;
    }
#ifdef TRANSP
    color = vec4(CutLight(scattered.behind), 1);
    colorBeforePane = vec4(CutLight(scattered.before), 1);
#else
    color = vec4(CutLight(scattered.behind + scattered.before), 1);
#endif
}
