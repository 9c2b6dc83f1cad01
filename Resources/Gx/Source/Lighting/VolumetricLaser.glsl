// Sheets and rays of a laser in haze.
#include "Gx/Source/Lighting/Haze.glsl"
#include "Gx/Source/Device/BeamLights.glsl"
#include "Gx/Source/Lighting/Shadow.glsl"

#ifdef REFLECTION
uniform fcb5 { vec4 plane; } mirror;
#endif

layout(location = 0) in vec3 place;
layout(location = 1) in vec4 beam; // its colour; then 0 for rays, 1 for sheets, 2 for those with soft edges
layout(location = 2) flat in int slot;
layout(location = 3) flat in vec3 side;
layout(location = 4) in vec3 pixel;
layout(location = 5) flat in vec3 edges[2];
layout(location = 0) out vec4 color;
#ifdef TRANSP
layout(location = 1) out vec4 colorBeforePane;
#endif

// Lasers stand out more than their few lumen would. This one puts 5,000 in a circle of 30 degrees beside a lamp of
// 12,000 at 10 degrees.
const float Emphasis = 1.2e-3;

// Which part of the pixel the sheet covers. Even one that is seen right from its edge is a little wide.
float GetCoverage() {
    if (beam.a < 1.5)
        return 1;
    vec3 middle = vec3(pixel.xy / pixel.z, 1);
    vec2 inside = clamp(vec2(dot(edges[0], middle), dot(edges[1], middle)) + 0.55, 0, 1);
    return inside.x + inside.y - 1;
}

void main() {
    ivec2 texel = ivec2(gl_FragCoord.xy);
    uint light = texelFetch(t25_lightOfSlot, slot).r;
    float coverage = GetCoverage();
    if (light == NoLight || coverage <= 0 || gl_FragCoord.z > texelFetch(t6_depth, texel, 0).r)
        discard;
#ifdef REFLECTION
    if (dot(mirror.plane, vec4(place, 1)) < 0)
        discard;
#endif
    BeamLight laser = beams.lights[light];
    vec3 toEye = GetDirectionToEye(place);
    vec3 way = place - laser.apex;
    float distance = length(way);

    // A sheet that is seen from its edge flares up.
    float slant = beam.a > 0 ? max(abs(dot(normalize(side), toEye)), 0.05) : 1;
    vec3 seen = beam.rgb * laser.light * (Emphasis * coverage / (distance * slant));
    seen *= GetScattering(dot(way / distance, toEye)) * GetDensity(place) *
            GetLitPart(t26_s0_shadowMaps, laser, place + way * (HazeMargin / distance));
#ifdef TRANSP
    bool isBeforePane = gl_FragCoord.z < texelFetch(t8_paneDepth, texel, 0).r;
    color = isBeforePane ? vec4(0) : vec4(CutLight(seen), 1);
    colorBeforePane = isBeforePane ? vec4(CutLight(seen), 1) : vec4(0);
#else
    color = vec4(CutLight(seen), 1);
#endif
}
