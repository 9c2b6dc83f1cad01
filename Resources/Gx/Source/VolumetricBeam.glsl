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

// The part of the ray that lies in the beam.
void CutRayByBeam(BeamLight beam, inout ViewRay ray) {
    CutRay(ray, vec4(beam.direction, -dot(beam.direction, beam.lensCentre)));
    if (beam.isCone == 0) {
        for (int i = 0; i < 4; ++i)
            CutRay(ray, beam.planes[i]);
        return;
    }
    // Inside, the angle to the axis is smaller than half the cone's.
    vec3 fromApex = ray.eye - beam.apex;
    float c2 = beam.halfAngleCosine * beam.halfAngleCosine;
    float rayAlong = dot(ray.direction, beam.direction);
    float eyeAlong = dot(fromApex, beam.direction);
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
        BeamLight beam = beams.lights[GetLight(range.first)];
        ViewRay ray = whole;
        CutRayByBeam(beam, ray);
        if (ray.first >= ray.end)
            continue;

        Samples samples = PlaceSamples(ray, beam.apex, air.haze.beamSamples, steps);
        float slope = 2 * tan(beam.halfAngle);
        vec3 start = (beam.toPicture * vec4(ray.eye, 1)).xyw;
        vec3 step = (beam.toPicture * vec4(ray.direction, 0)).xyw;
        Sample at;
        while (TakeSample(samples, at)) {
            vec3 point = ray.eye + ray.direction * at.way;
            vec3 place = start + step * at.way;
            // Texels half as wide as a step, but not narrower than the pixel.
            float across = max(0.5 * samples.angle, at.way * ray.pixel / at.distance) / slope;
            vec3 light = GetBeamIntensity(beam, place.xy / place.z, point, Footprint(vec2(0), across), 1);
            light *= GetScattering(at.cosine) * GetLitPart(t26_s0, beam, point);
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
