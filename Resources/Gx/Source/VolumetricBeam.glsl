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
    float shift = GetShift();
    int samples = air.haze.beamSamples;
    vec3 behind = vec3(0);
    vec3 before = vec3(0);
    LightRange range = GetTileLights(gl_FragCoord.xy / fragment.view.viewport);
    for (; range.first < range.end && whole.first < whole.end; ++range.first) {
        BeamLight beam = beams.lights[GetLight(range.first)];
        ViewRay ray = whole;
        CutRayByBeam(beam, ray);
        if (ray.first >= ray.end)
            continue;

        // The samples are evenly spread over the angle under which the apex sees them. So each counts the same, near
        // the lamp and far from it.
        float middle = dot(beam.apex - ray.eye, ray.direction);
        vec3 toRay = ray.eye + ray.direction * middle - beam.apex;
        float gap = max(length(toRay), 1e-3);
        float firstAngle = atan((ray.first - middle) / gap);
        float angle = atan((ray.end - middle) / gap) - firstAngle;
        float fadeIn = length(beam.apex - ray.eye) / 3;
        vec3 lit = vec3(0);
        vec3 litBefore = vec3(0);
        for (int i = steps.x; i < min(steps.x + steps.y, samples); ++i) {
            float turn = firstAngle + angle * (float(i) + shift) / float(samples);
            float way = middle + gap * tan(turn);
            vec3 point = ray.eye + ray.direction * way;
            float distance = length(point - beam.apex);
            float width = distance * tan(beam.halfAngle) * 2;
            float across = max(0.5 * angle / float(samples) * distance, way * ray.pixel) / width;
            vec3 light = GetBeamIntensity(beam, point, Footprint(vec2(0), across), 1);
            light *= GetScattering(-sin(turn)) * GetDensity(point) * smoothstep(0, fadeIn, way);
            light *= GetLitPart(t26_s0, beam, point);
            if (way < ray.pane)
                litBefore += light;
            else
                lit += light;
        }
        float part = angle / (gap * float(samples));
        behind += lit * part;
        before += litBefore * part;
    }
#ifdef TRANSP
    color = vec4(CutLight(behind), 1);
    colorBeforePane = vec4(CutLight(before), 1);
#else
    color = vec4(CutLight(before + behind), 1);
#endif
}
