// How much of a lamp's light gets past everything that stands in it: all (1) to nothing (0). The shadow maps are drawn
// by RenderVSM.glsl and RenderMSM32.glsl.
#include "Gx/Source/Device/LightRecords.glsl"

const float Bias = 0.02; // Nothing throws a shadow on what is so close behind it.
// Haze asks for points that are so much farther away. Else light shines through thin walls into the haze before them.
const float HazeMargin = 0.03;

// From the mean and the variance of what the lamp sees there (Chebyshev's inequality), for a point so far behind the
// mean. What is nearly in shadow counts as in shadow: else light shines through where two things stand behind each other.
float GetLitPart(float variance, float behind) {
    return behind <= 0 ? 1 : smoothstep(0.2, 1.0, variance / (variance + behind * behind));
}

#ifdef USE_VSM

float GetLitPart(vec4 moments, float distance, float farDistance) {
    float variance = max(moments.g - moments.r * moments.r, 1e-7 * moments.g);
    return GetLitPart(variance, (distance - Bias) / farDistance - moments.r);
}

#else

// The smallest part of what the lamp sees there that can be nearer than a depth, when all that is known are the moments.
float GetShadowPart(vec4 m, float depth) {
    float variance = max(m.y - m.x * m.x, 1e-14);
    float skew = m.z - m.x * m.y;
    float determinant = max((m.w - m.y * m.y) * variance - skew * skew, 1e-14);

    // Three depths explain the moments: the one asked for, and the roots of c.x + c.y z + c.z z^2.
    vec3 c = vec3(1, depth - m.x, depth * depth - m.y);
    c.z -= skew / variance * c.y;
    c.y /= variance;
    c.z *= variance / determinant;
    c.y -= skew / variance * c.z;
    c.x -= dot(c.yz, m.xy);
    float middle = -0.5 * c.y / c.z;
    float reach = sqrt(max(middle * middle - c.x / c.z, 0));
    float near = middle - reach;
    float far = middle + reach;

    if (far < depth)
        return clamp(1 - (near * far - m.x * (near + far) + m.y) / ((depth - near) * (depth - far)), 0, 1);
    if (near < depth)
        return clamp((depth * far - m.x * (depth + far) + m.y) / ((far - near) * (depth - near)), 0, 1);
    return 0;
}

float GetLitPart(vec4 moments, float distance, float farDistance) {
    float open = moments.w / 1e16; // the part where the lamp looks into the distance
    if (open > 1e-6) {
        // Beside the distance, the moments of what is near have nearly drowned: two of them while it is a small part.
        float depth = (moments.x - 1e4 * open) / max(1 - open, 1e-4);
        float hidden = clamp((distance - depth) / 0.05, 0, 1);
        if (open < 0.001)
            hidden = 1 - GetLitPart(max(moments.y - 1e8 * open - depth * depth, 1e-4), distance - Bias - depth);
        return 1 - (1 - open) * hidden;
    }
    distance = max(distance, Bias);
    float square = distance * distance;
    vec4 m = moments / vec4(distance, square, square * distance, square * square);
    float depth = 1 - Bias / distance;

    // Where all that it sees is nearly as far, as on a floor, the higher moments are mostly rounding errors. In between,
    // either may let light through where shadows cross: the darker one counts for most of the way.
    float variance = max(m.y - m.x * m.x, 1e-7);
    float shallow = variance < 0.0025 ? GetLitPart(variance, depth - m.x) : 0;
    if (variance <= 0.0004)
        return shallow;
    float deep = 1 - GetShadowPart(mix(m, vec4(0.5), 3e-6), depth);
    return mix(shallow, deep, deep < shallow ? smoothstep(0.0004, 0.0006, variance) : smoothstep(0.0012, 0.0025, variance));
}

#endif

// With the place in the picture of the beam, and the distance from its apex. Not for lasers.
float GetLitPart(sampler2DArray maps, BeamLight beam, vec2 place, float distance) {
    return GetLitPart(textureLod(maps, vec3(place, beam.slot), 0), distance, beam.farDistance);
}

float GetLitPart(sampler2DArray maps, BeamLight beam, vec3 place) {
    vec4 p = beam.toShadowMap * vec4(place, 1);
    vec4 moments = textureLod(maps, vec3(p.xy / p.w, beam.slot), 0);
    return GetLitPart(moments, length(place - beam.apex), beam.farDistance);
}

// The same on a surface. The map is blurred, and so it knows of a slanted surface only roughly how far away it is. From a
// little above, the surface throws no shadow on itself, which is seen near its edges.
float GetLitPart(sampler2DArray maps, BeamLight beam, vec3 place, vec3 normal) {
    float texel = 2 * sqrt(1 / (beam.halfAngleCosine * beam.halfAngleCosine) - 1) / float(textureSize(maps, 0).x);
    float slant = length(cross(normal, beam.apex - place));
    return GetLitPart(maps, beam, place + normal * (1.5 * texel * slant));
}

float GetLitPart(samplerCubeArray maps, OmniLight light, vec3 place) {
    vec3 ray = place - light.position;
    return GetLitPart(textureLod(maps, vec4(ray, light.slot), 0), length(ray), light.range);
}
