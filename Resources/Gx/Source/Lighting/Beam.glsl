// The light that a lamp sends to a point, on surfaces, in haze and on glass alike. With it comes BeamLights.glsl: the
// lamps themselves.
#include "Gx/Source/Device/BeamLights.glsl"

// What a look-up covers of a beam's picture, which has the side 1.
struct Footprint {
    vec2 along;   // the longer side
    float across; // how long the shorter one is
};

// Of a piece of a surface with these two sides.
Footprint GetFootprint(BeamLight beam, vec3 point, vec3 a, vec3 b) {
    vec4 projected = beam.toPicture * vec4(point, 1);
    vec2 place = projected.xy / projected.w;
    vec4 toA = beam.toPicture * vec4(a, 0);
    vec4 toB = beam.toPicture * vec4(b, 0);
    vec2 sideA = (toA.xy - place * toA.w) / projected.w;
    vec2 sideB = (toB.xy - place * toB.w) / projected.w;
    vec2 along = dot(sideA, sideA) > dot(sideB, sideB) ? sideA : sideB;
    float area = abs(sideA.x * sideB.y - sideA.y * sideB.x);
    return Footprint(along, area / max(length(along), 1e-9));
}

// False for most points that the lamp doesn't light.
bool IsNearBeam(BeamLight beam, vec3 point) {
    vec4 projected = beam.toPicture * vec4(point, 1);
    return all(lessThan(abs(projected.xy - 0.5 * projected.w), vec2(0.55 * projected.w)));
}

// What barn doors let through, which close from the top, the left, the bottom and the right, and turn together.
float GetFraming(BeamLight beam, vec2 place) {
    vec2 p = mat2(beam.framingTurn.x, -beam.framingTurn.y, beam.framingTurn.yx) * (place * 2 - 1);
    vec4 open = smoothstep(0, 1, beam.blades + vec4(p.yx, -p.yx));
    return open.x * open.y * open.z * open.w;
}

#ifdef USE_SINGLE_MASKED_APERTURE

// Texels of level -1 are half as wide as the whole picture. Those beyond this level would blur the edge of the beam.
const float Coarsest = -5;

// All rays come from the apex, through the picture of what stands in the gate.
vec3 GetShape(BeamLight beam, vec2 place, vec3 point, float level) {
    float profile = beam.isUneven != 0 ? 1 : textureLod(t2_s0_profiles, vec3(place, beam.slot), level + 7).r;
    vec3 look = vec3(place, beam.picture);
    return textureLod(t1_s5_pictures, look, min(level, Coarsest) + float(beam.pictureLevels)).rgb * (profile * profile);
}

vec3 GetShape(BeamLight beam, vec2 place, vec3 point, Footprint footprint, int mostLooks) {
    float size = length(footprint.along);
    float looks = clamp(ceil(size / max(footprint.across, 1e-6)), 1, float(mostLooks));
    float level = log2(max(max(footprint.across, size / looks), 1e-6));
    vec3 sum = vec3(0);
    float i = 0.5;
    do
        sum += GetShape(beam, place + footprint.along * (i / looks - 0.5), point, level);
    while (++i < looks);
    return sum / looks;
}

#else

// Of a cone that begins at an opening, half as wide as `opening`. `place` is the point as seen from the middle of the
// opening, `radius` says how wide the cone has become there; all in metres.
float GetCone(BeamLight beam, vec2 place, vec2 opening, float radius, float slope) {
    vec2 reach = radius + opening;
    vec2 p = place / reach;
    if (any(greaterThan(abs(p), vec2(1))))
        return 0;
    float profile = textureLod(t2_s0_profiles, vec3(p * 0.5 + 0.5, beam.slot), 0).r;
    return profile * profile / (reach.x * reach.y * (1 + dot(p, p) * slope * slope));
}

// Each opening sends the same cone from its own place. From afar they are one, in the mean of their colours.
vec3 GetShape(BeamLight beam, vec2 place, vec3 point, float level) {
    vec3 way = point - beam.lensCentre;
    float depth = dot(way, beam.direction);
    vec2 foot = vec2(dot(way, beam.side), dot(way, beam.up));
    float slope = tan(beam.halfAngle);
    vec3 sum = vec3(0);
#ifdef USE_VORTEX
    float halfAngle = beam.halfAngle / beam.angleFactor;
    slope = tan(halfAngle);
    bool isFar = false;
#elif defined(USE_ANY_APERTURE)
    const bool isFar = true;
#else
    bool isFar = beam.cellCount < 2 || depth * slope > 2 * beam.extent;
#endif
    if (isFar) {
        sum = vec3(GetCone(beam, foot, beam.openingSize / 2, depth * slope, slope));
    } else {
        for (uint i = 0; i < beam.cellCount; ++i) {
            vec4 cell = texelFetch(t3_cells, int(beam.firstCell + i));
            vec4 color = texelFetch(t4_cellColors, int(beam.firstCell + i));
            vec2 fromCell = foot - (cell.xy - 0.5) * beam.extent;
#ifdef USE_VORTEX
            fromCell.x -= depth * tan(color.a * (beam.halfAngle - halfAngle));
#endif
            sum += color.rgb * GetCone(beam, fromCell, cell.zw * (beam.extent / 2), depth * slope, slope);
        }
        sum /= float(beam.cellCount);
    }
    vec3 fromApex = point - beam.apex;
    return sum * (slope * slope * dot(fromApex, fromApex));
}

vec3 GetShape(BeamLight beam, vec2 place, vec3 point, Footprint footprint, int mostLooks) {
    return GetShape(beam, place, point, 0);
}

#endif

vec3 FrameLight(BeamLight beam, vec2 place, vec3 light) {
#ifdef USE_FRAMING
    light *= GetFraming(beam, place);
#endif
    return light;
}

// In candela, as if it all came from the apex. Divided by the square of that distance, it is the illuminance (lux) of a
// surface that faces the lamp. The beam's picture is looked at a few times at most.
vec3 GetBeamIntensity(BeamLight beam, vec3 point, Footprint footprint, int mostLooks) {
    if (dot(point - beam.lensCentre, beam.direction) <= 0)
        return vec3(0);
    vec4 projected = beam.toPicture * vec4(point, 1);
    vec2 place = projected.xy / projected.w;
    return FrameLight(beam, place, beam.light * GetShape(beam, place, point, footprint, mostLooks));
}

// The same at a known place of its picture, with a single look at one level.
vec3 GetBeamIntensity(BeamLight beam, vec2 place, vec3 point, float level) {
    return FrameLight(beam, place, beam.light * GetShape(beam, place, point, level));
}
