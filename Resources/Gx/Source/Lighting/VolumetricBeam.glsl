// Beams in haze.
#include "Gx/Source/Lighting/Haze.glsl"
#include "Gx/Source/Lighting/Beam.glsl"
#include "Gx/Source/Lighting/Shadow.glsl"

#ifdef REFLECTION
uniform fcb5 { vec4 plane; } mirror;
#endif

layout(location = 0) flat in ivec2 steps;
layout(location = 0) out vec4 color;
#ifdef TRANSP
layout(location = 1) out vec4 colorBeforePane;
#endif

// The part of the ray that lies in a beam. Most rays pass it, so nothing is read that isn't needed for that.
void CutRayByBeam(int i, inout ViewRay ray) {
    vec3 axis = beams.lights[i].direction;
    CutRay(ray, vec4(axis, -dot(axis, beams.lights[i].lensCentre)));
    // Not a loop of a known length: software renderers would go through all of it for cones, too.
    int sides = beams.lights[i].isCone == 0 ? 4 : 1;
    int side = 0;
    ViewRay cut = ray;
    do
        CutRay(cut, beams.lights[i].planes[side]);
    while (++side < sides);
    if (sides == 4) {
        ray = cut;
        return;
    }
    // Inside, the angle to the axis is smaller than half the cone's. Ways are counted from where the ray passes the apex:
    // from an eye that is far away they would be too coarse.
    vec3 fromApex = ray.eye - beams.lights[i].apex;
    float passing = -dot(fromApex, ray.direction);
    fromApex += ray.direction * passing;
    float c2 = beams.lights[i].halfAngleCosine * beams.lights[i].halfAngleCosine;
    float rayAlong = dot(ray.direction, axis);
    float passingAlong = dot(fromApex, axis);
    float a = rayAlong * rayAlong - c2;
    float b = rayAlong * passingAlong;
    float c = passingAlong * passingAlong - c2 * dot(fromApex, fromApex);
    float root = b * b - a * c;
    if (root < 0) {
        ray.end = a < 0 ? -1 : ray.end; // past the cone
        return;
    }
    float sum = b < 0 ? sqrt(root) - b : -sqrt(root) - b;
    float one = passing + sum / a;
    float other = passing + c / sum;
    if (a < 0 || rayAlong > 0)
        ray.first = max(ray.first, a < 0 ? min(one, other) : max(one, other));
    if (a < 0 || rayAlong <= 0)
        ray.end = min(ray.end, a < 0 ? max(one, other) : min(one, other));
}

// Goes on to the next beam that the ray crosses. False when there is none.
bool FindBeam(inout LightRange range, ViewRay whole, out int beam, out ViewRay ray) {
    do {
        if (range.first >= range.end)
            return false;
        beam = GetLight(range.first++);
        ray = whole;
        CutRayByBeam(beam, ray);
    } while (ray.first >= ray.end);
    return true;
}

// The light of the beam that reaches the eye. Its picture is finer than haze and shadows: each sample looks at it twice,
// a quarter of a step before and behind.
void AddBeam(inout Scattered scattered, BeamLight beam, ViewRay ray) {
    Samples samples = PlaceSamples(ray, beam.apex, 2 * beam.halfAngle, air.haze.beamSamples,
                                   (air.haze.leastSamples + 1) / 2, steps);
    float slope = 2 * sqrt(1 / (beam.halfAngleCosine * beam.halfAngleCosine) - 1);
    vec3 start = (beam.toPicture * vec4(ray.eye, 1)).xyw;
    vec3 step = (beam.toPicture * vec4(ray.direction, 0)).xyw;
    vec2 quarter = vec2(cos(samples.angle / 4), sin(samples.angle / 4));
    do {
        vec2 now = samples.now;
        Sample at = TakeSample(samples);
        // Texels half as wide as the way between two looks, but not narrower than the pixel.
        float across = max(0.25 * samples.angle, at.way * ray.width / at.distance) / slope;
        float level = ChooseLevel(samples, log2(across));
        vec3 light = vec3(0);
        for (int side = -1; side <= 1; side += 2) {
            vec2 turned = now * quarter.x + vec2(-now.y, now.x) * (quarter.y * float(side));
            float way = samples.middle + samples.gap * turned.y / turned.x;
            vec3 projected = start + step * way;
            vec3 point = ray.eye + ray.direction * way;
            light += GetBeamIntensity(beam, projected.xy / projected.z, point, level);
        }
        vec3 projected = start + step * at.way;
        light *= 0.5 * GetScattering(at.cosine);
        light *= GetLitPart(t26_s0_shadowMaps, beam, projected.xy / projected.z, at.distance + HazeMargin);
        AddLight(scattered, ray, samples, at.way, light);
    } while (samples.next < samples.end);
}

void main() {
    ViewRay whole = GetViewRay();
#ifdef REFLECTION
    CutRay(whole, mirror.plane);
#endif
    Scattered scattered = Scattered(vec3(0), vec3(0));
    LightRange range = GetTileLights((vec2(whole.pixel) + 0.5) / vec2(air.haze.picture.size));
    if (whole.first >= whole.end)
        range.end = range.first;
    int beam;
    ViewRay ray;
    while (FindBeam(range, whole, beam, ray))
        AddBeam(scattered, beams.lights[beam], ray);
#ifdef TRANSP
    color = vec4(CutLight(scattered.behind), whole.depth);
    colorBeforePane = vec4(CutLight(scattered.before), whole.depth);
#else
    color = vec4(CutLight(scattered.behind + scattered.before), whole.depth);
#endif
}
