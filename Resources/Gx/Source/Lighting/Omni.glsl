// The light of lamps that shine to all sides, at any point: on surfaces, in haze and on glass alike. With it comes
// OmniLights.glsl: the lamps themselves.
#include "Gx/Source/Device/OmniLights.glsl"

// Where light comes from, and how much of it: lux on a surface that faces it.
struct Arrival {
    vec3 toLight;
    vec3 light;
};

float FadeOut(OmniLight lamp, vec3 way) { return 1 - smoothstep(lamp.range / 2, lamp.range, length(way)); }

#ifdef OMNI_PIXEL_TUBE

// Into how much of its full light a point of a tube or of a panel looks.
float GetShare(OmniLight lamp, vec3 fromLamp) {
    if (lamp.arc == 0)
        return pow(0.5 + 0.5 * dot(fromLamp, lamp.front), 1.4);
    const float fullTurn = 6.2831853;
    if (lamp.arc >= fullTurn)
        return 1;
    vec3 aside = fromLamp - lamp.axis * dot(fromLamp, lamp.axis);
    float angle = acos(clamp(dot(aside, lamp.front) / max(length(aside), 1e-4), -1, 1));
    return 1 - smoothstep(0.8, 1.2, 2 * angle / lamp.arc);
}

// What the lamp itself shows to an eye in this direction, in candela per square metre.
vec3 GetGlow(OmniLight lamp, vec3 toEye, float area) {
    return lamp.light * (lamp.radius * lamp.radius * GetShare(lamp, toEye) / area);
}

// The mean of points along the tube, each in the colour of the cell that is there.
Arrival GetOmniLight(OmniLight lamp, vec3 point) {
    int count = int(clamp(lamp.cellCount, 1u, 16u));
    vec3 light = vec3(0);
    vec3 toLight = vec3(0);
    for (int i = 0; i < count; ++i) {
        float along = (float(i) + 0.5) / float(count);
        vec3 way = lamp.position + lamp.axis * ((along - 0.5) * lamp.tubeLength) - point;
        float square = max(dot(way, way), lamp.radius * lamp.radius);
        vec3 color = texelFetch(t4_cellColors, int(lamp.firstCell) + int(along * float(lamp.cellCount))).rgb;
        vec3 part = color * GetShare(lamp, -normalize(way)) / square;
        light += part;
        toLight += normalize(way) * (part.r + part.g + part.b);
    }
    light *= lamp.light * (lamp.radius * lamp.radius * FadeOut(lamp, lamp.position - point) / float(count));
    return Arrival(toLight / max(length(toLight), 1e-9), light);
}

#else

Arrival GetOmniLight(OmniLight lamp, vec3 point) {
    vec3 way = lamp.position - point;
    float square = max(dot(way, way), lamp.radius * lamp.radius);
    return Arrival(normalize(way), lamp.light * (lamp.radius * lamp.radius / square * FadeOut(lamp, way)));
}

#endif
