// Beams in haze.
#include "Gx/Source/Haze.glsl"
#include "Gx/Source/Beam.glsl"
#include "Gx/Source/Shadow.glsl"

#ifdef REFLECTION
uniform fcb5 { vec4 plane; } mirror;
#endif

layout(location = 0) in vec3 eye;
layout(location = 1) in vec3 end;
layout(location = 2) flat in ivec2 steps;
layout(location = 0) out vec4 color;
#ifdef TRANSP
layout(location = 1) out vec4 colorBeforePane;
#endif

// The part of the ray that lies in a beam. Most rays pass it, so nothing is read that isn't needed for that.
void CutRayByBeam(int i, inout ViewRay ray) {
    vec3 axis = beams.lights[i].direction;
    CutRay(ray, vec4(axis, -dot(axis, beams.lights[i].lensCentre)));
    if (beams.lights[i].isCone == 0) {
        for (int side = 0; side < 4; ++side)
            CutRay(ray, beams.lights[i].planes[side]);
        return;
    }
    // Inside, the angle to the axis is smaller than half the cone's.
    vec3 fromApex = ray.eye - beams.lights[i].apex;
    float c2 = beams.lights[i].halfAngleCosine * beams.lights[i].halfAngleCosine;
    float rayAlong = dot(ray.direction, axis);
    float eyeAlong = dot(fromApex, axis);
    float a = rayAlong * rayAlong - c2;
    float b = rayAlong * eyeAlong - c2 * dot(ray.direction, fromApex);
    float c = eyeAlong * eyeAlong - c2 * dot(fromApex, fromApex);
    float root = b * b - a * c;
    if (root < 0) {
        ray.end = a < 0 ? -1 : ray.end; // past the cone
        return;
    }
    float sum = b < 0 ? sqrt(root) - b : -sqrt(root) - b;
    float one = sum / a;
    float other = c / sum;
    if (a < 0 || rayAlong > 0)
        ray.first = max(ray.first, a < 0 ? min(one, other) : max(one, other));
    if (a < 0 || rayAlong <= 0)
        ray.end = min(ray.end, a < 0 ? max(one, other) : min(one, other));
}

void main() {
    ViewRay whole = GetViewRay(eye, end);
#ifdef REFLECTION
    CutRay(whole, mirror.plane);
#endif
    Scattered scattered = Scattered(vec3(0), vec3(0));
    LightRange range = GetTileLights(gl_FragCoord.xy / fragment.view.viewport);
    for (; range.first < range.end && whole.first < whole.end; ++range.first) {
        int i = GetLight(range.first);
        ViewRay ray = whole;
        CutRayByBeam(i, ray);
        if (ray.first >= ray.end)
            continue;

        BeamLight beam = beams.lights[i];
        Samples samples = PlaceSamples(ray, beam.apex, 2 * beam.halfAngle, air.haze.beamSamples, steps);
        float slope = 2 * tan(beam.halfAngle);
        vec3 start = (beam.toPicture * vec4(ray.eye, 1)).xyw;
        vec3 step = (beam.toPicture * vec4(ray.direction, 0)).xyw;
        Sample at;
        while (TakeSample(samples, at)) {
            vec3 projected = start + step * at.way;
            vec2 place = projected.xy / projected.z;
            // Texels half as wide as a step, but not narrower than the pixel.
            float across = max(0.5 * samples.angle, at.way * ray.pixel / at.distance) / slope;
            vec3 point = ray.eye + ray.direction * at.way;
            vec3 light = GetBeamIntensity(beam, place, point, Footprint(vec2(0), across), 1);
            light *= GetScattering(at.cosine) * GetLitPart(t26_s0, beam, place, at.distance);
            AddLight(scattered, ray, samples, at.way, light);
        }
    }
#ifdef TRANSP
    color = vec4(CutLight(scattered.behind), 1);
    colorBeforePane = vec4(CutLight(scattered.before), 1);
#else
    color = vec4(CutLight(scattered.behind + scattered.before), 1);
#endif
}
